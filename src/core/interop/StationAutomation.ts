import {
  type DirectDataSource,
  type HostDictionary,
  type StationApplication,
  type StationHost,
  sorvikEnvironmentExists,
  stationHost,
} from './StationHost.ts';
import { StationServices } from './StationServices.ts';

function station(): StationHost | undefined {
  return sorvikEnvironmentExists() ? stationHost() : undefined;
}

function application(): StationApplication | undefined {
  return sorvikEnvironmentExists() ? StationServices.getApplication() : undefined;
}

/**
 * What the displays ask of the operator station. Outside it every operation that stands here gives a quiet value;
 * inside it a failure of the host reaches the caller.
 */
export class StationAutomation extends StationServices {
  /** The status field that holds the server connection state. */
  static readonly APPSTATUS_FIELD_SERVER_BIT = 5;
  static readonly APPSTATUS_FIELD_CONSOLE_BIT = 6;
  static readonly APPSTATUS_CONSOLE_STATE_MASK = 0x70;
  static readonly CONSOLE_STATUS_SERVER_OK = 0;
  static readonly CONSOLE_STATUS_SERVER_LOST = 1;
  static readonly CONSOLE_STATUS_SERVER_SYN = 2;

  /** The full path of a file in the station's search paths; empty when there is none. */
  static findFile(relativeFilePath: string): string | null {
    return station()?.FindFile(relativeFilePath) ?? null;
  }

  static operatorSecurityLevel(): number {
    const host = station();
    return host ? host.SecurityLevel : 0;
  }

  static getClusterServerName(): string | null {
    return station()?.status.ClusterServerName ?? null;
  }

  static getLocaleShortDateFormat(): string | null {
    return station()?.LocaleShortDateFormat ?? null;
  }

  static getLocaleShortTimeFormat(): string | null {
    return station()?.LocaleShortTimeFormat ?? null;
  }

  static executeOperatorCommand(command: string): unknown {
    return application()?.ExecuteOperatorCommand(command);
  }

  /** An empty text clears the zone; null leaves it alone. */
  static showMessageZoneText(message: string | null): string | null | undefined {
    const target = application();
    if (!target) return undefined;
    if (message != null) target.MessageZoneText = message;
    return message;
  }

  static showTemporaryMessageZoneText(message: string | null): string | null | undefined {
    const target = application();
    if (!target) return undefined;
    if (message != null) target.TemporaryMessageZoneText = message;
    return message;
  }

  static updateDisplayState(
    url: string,
    displayTitle: string,
    alarmGroup: unknown,
    pushToHistory: boolean,
  ): unknown {
    return station()?.UpdateDisplayState(url, displayTitle, alarmGroup, pushToHistory);
  }

  static getAppStatusFieldState(bit: number): number | null {
    return station()?.status.FieldState(bit) ?? null;
  }

  /** Whether the station is attached to a console. */
  static isTelvane(): boolean {
    return station()?.status.IsTelvane ?? false;
  }

  /** Whether the station has lost its server. */
  static inConsoleDegradedMode(): boolean {
    const state = StationAutomation.getAppStatusFieldState(StationAutomation.APPSTATUS_FIELD_SERVER_BIT);
    return state === StationAutomation.CONSOLE_STATUS_SERVER_LOST;
  }

  static getSimpleDataSource(): DirectDataSource | null {
    return station()?.parent.SimpleDataSource ?? null;
  }

  /** The station's text for an id of its common string table; empty when it has no translation. */
  static translateString(str: number | string): string | null {
    return station()?.TranslateString(str) ?? null;
  }

  /** JSON text. */
  static getDisplayLinkGroups(): string | null {
    return station()?.parent.TouchPanel?.DisplayLinks?.DisplayLinkGroups ?? null;
  }

  /** JSON text of the link whose display the operator touch panel shows. */
  static getDisplayLinkDefinitionForOtpDisplay(): string | null {
    return station()?.parent.TouchPanel?.DisplayLinks?.GetDisplayLinkDefinitionForOtpDisplay() ?? null;
  }

  static getOperatorId(): string | null {
    return station()?.parent.RuntimeStatus.OperatorID ?? null;
  }

  /** Whether the station takes the first address to lie in the second. */
  static UrlAinUrlB(urlA: string, urlB: string): boolean | null {
    return station()?.HTMLHelpers.UrlAinUrlB(urlA, urlB, true, 0) ?? null;
  }

  /** Shows another page. */
  static currentPage(url: string): string | null {
    const host = station();
    if (!host) return null;
    host.CurrentPage = url;
    return url;
  }

  static getStationDictionary(): HostDictionary | null {
    return station()?.parent.Dictionary ?? null;
  }

  static requestTask(
    lrn: unknown,
    param1: unknown,
    param2: unknown,
    param3: unknown,
    param4: unknown,
    path: unknown,
  ): unknown {
    return application()?.RequestTask(lrn, param1, param2, param3, param4, path);
  }

  /** The element receives "OnCalloutResponse" when the operator has answered. */
  static showCallout(element: Element, message: string, type: number, timeout: number): unknown {
    return application()?.showCallout(element, message, type, timeout);
  }

  /** The operator's answer to the last callout. */
  static calloutResponse(): string | undefined {
    return application()?.calloutresponse;
  }

  static createTab(url: string, title: string, alarmGroup: unknown): unknown {
    return station()?.parent.CreateTab(url, title, alarmGroup);
  }

  static showLocationDialog(type: unknown): unknown {
    return station()?.Dictionary?.Item('LocationDialog')?.value?.show(type);
  }

  static getPointBrowserDialog(): unknown {
    return station()?.Dictionary?.Item('BrowserDialog')?.value;
  }

  static invokeMessages(
    selectFirstMessage: boolean,
    filterNames: unknown,
    filterValues: unknown,
    clearPersistedFilters = true,
    target = 0,
  ): unknown {
    return application()?.InvokeMessages(
      selectFirstMessage,
      filterNames,
      filterValues,
      clearPersistedFilters,
      target,
    );
  }

  static invokeProcedureExplorer(sourceTagname: string, invokeType = 0): unknown {
    return application()?.InvokeProcedureExplorer(sourceTagname, invokeType);
  }
}
