import { LumeoService } from '#services/services/LumeoService.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { type Logger, LoggerProvider } from '#services/utils/LoggerUtils.ts';
import { SorvikLumeoProxy } from './SorvikLumeoProxy.ts';

/**
 * A library over the station's connection; it needs no session of its own. A variant adds its services in
 * `createServices` and disposes them around `dispose`: before it, where they still have something to send.
 */
export class SorvikCorvaneServicesBase {
  readonly isReady = true;

  private proxy: SorvikLumeoProxy | undefined;
  private lumeoService: LumeoService | undefined;

  getRequirements(): string[] {
    return [];
  }

  /** Without a logger the library writes no log. */
  register(logger: Logger | null, _options?: unknown): void {
    LoggerProvider.register(logger);
    this.proxy = new SorvikLumeoProxy();
    this.lumeoService = new LumeoService(this.proxy);
    this.createServices(this.lumeoService);
  }

  dispose(): void {
    this.proxy?.dispose();
    this.lumeoService?.dispose();
    this.proxy = this.lumeoService = undefined;
  }

  /** Called once by `register`. */
  protected createServices(_bus: MessageBus): void {}
}
