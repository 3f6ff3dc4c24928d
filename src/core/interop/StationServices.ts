import {
  type DisplayDataRepository,
  type HostDictionary,
  type StationApplication,
  type StationFrameworkServices,
  type StationLogger,
  type StationSilverlightServices,
  stationHost,
} from './StationHost.ts';

/**
 * The station's application, framework services and services objects. Nothing here tests for the station: what goes
 * through a missing object raises, except where a quiet value is given.
 */
export class StationServices {
  static getApplication(): StationApplication {
    const host = stationHost();
    return (host.application ?? host.Application) as StationApplication;
  }

  static getSilverlightServices(): StationSilverlightServices {
    return stationHost().SilverlightServices as StationSilverlightServices;
  }

  static getFrameworkServices(): StationFrameworkServices | undefined {
    return stationHost().FrameworkServices;
  }

  static getDictionary(): HostDictionary {
    return StationServices.getApplication().Dictionary;
  }

  static getWindowMode(): unknown {
    return StationServices.getApplication().WindowMode;
  }

  static getShellObject(): unknown {
    return StationServices.getApplication().CreateWhitelistedObject('WScript.Shell', 1);
  }

  static getFileSystemObject(): unknown {
    return StationServices.getApplication().CreateWhitelistedObject('Scripting.FileSystemObject', 1);
  }

  static getLogger(appGuid: string): StationLogger {
    return StationServices.getSilverlightServices().GetLogger(appGuid);
  }

  static getTransactionID(): number {
    return StationServices.getSilverlightServices().TransactionID;
  }

  static startLogTimer(): void {
    StationServices.getSilverlightServices().StartLogTimer();
  }

  /** Milliseconds since `startLogTimer`. */
  static stopLogTimer(): number {
    return StationServices.getSilverlightServices().StopLogTimer();
  }

  /** Tells the station's operator; a page outside the station has nobody to tell. */
  static raiseError(message: string): void {
    stationHost()?.SilverlightServices?.RaiseError(message);
  }

  static getFrameworkSetting(key: string): string | number | null {
    return StationServices.getFrameworkServices()?.GetFrameworkSetting(key) ?? null;
  }

  /** The reply reaches the callback later, as one line. */
  static requestElectronicSignature(request: unknown, callback?: ((reply: string) => void) | null): unknown {
    const services: StationSilverlightServices | undefined = StationServices.getSilverlightServices();
    if (services == null) return null;
    return services.RequestElectronicSignature(request, {
      OnElectronicSignatureReply(reply) {
        if (typeof callback === 'function') callback(reply.replace(/[\r\n]/g, ''));
      },
    });
  }

  static canPerformInternalNavigation(_url?: string): boolean {
    return StationServices.getFrameworkServices()?.CanPerformInternalNavigation() ?? true;
  }

  static getClipboardCustomDataJSON(): string {
    return StationServices.getFrameworkServices()?.GetClipboardCustomDataJSON() ?? '';
  }

  static getDisplayDataRepository(): DisplayDataRepository {
    const page = globalThis as { DisplayDataRepository?: DisplayDataRepository };
    if (page.DisplayDataRepository == null) throw new Error('The page has no DisplayDataRepository');
    return page.DisplayDataRepository;
  }
}
