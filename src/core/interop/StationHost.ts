// biome-ignore-all lint/suspicious/noExplicitAny: the station's values are variants; whoever reads one knows its type

/** An OLE Automation array of variants; its lowest index is the host's choice. */
export interface SafeArray {
  lbound(dimension: number): number;
  ubound(dimension: number): number;
  getItem(index: number): any;
}

export interface HostDictionaryEntry {
  Name: string;
  Value: any;
}

/** A dictionary that the station keeps for its pages. Asking for an entry that it lacks raises. */
export interface HostDictionary {
  readonly Count: number;
  /** The entry of a name, or the entry at a position counted from 1. */
  Item(key: string | number): HostDictionaryEntry;
  Add(key: string, value: any, persist?: boolean): void;
  Remove(key: string): void;
}

export interface StationLogger {
  MessagePassesFilter(paranoidGroup: number, level: number): boolean;
  MessagePassesFilter2(paranoidGroup: number, group: number, level: number): boolean;
  LogMessage(paranoidGroup: number, level: number, source: string, text: string): void;
  LogMessageFunctional(
    paranoidGroup: number,
    group: number,
    level: number,
    source: string,
    text: string,
  ): void;
}

export interface StationApplication {
  Dictionary: HostDictionary;
  WindowMode: any;
  ColorTheme: number;
  IsOnTouchPanel: any;
  /** 0 operator station, 1 plain browser, 2 display builder, 3 another station type. */
  environment?: number | null;
  MessageZoneText: string;
  TemporaryMessageZoneText: string;
  calloutresponse: any;
  /** The address of the display that the station shows. */
  currentpage: string;
  ExecuteOperatorCommand(command: string): any;
  RequestTask(lrn: any, param1: any, param2: any, param3: any, param4: any, path: any): any;
  showCallout(element: any, message: string, type: number, timeout: number): any;
  InvokeMessages(
    selectFirst: boolean,
    filterNames: any,
    filterValues: any,
    clearFilters: boolean,
    target: number,
  ): any;
  InvokeProcedureExplorer(sourceTagname: string, invokeType: number): any;
  CreateWhitelistedObject(programId: string, flag: number): any;
}

export interface DirectDataSource {
  StationNumber?: number;
  Register(callback: any): number | null;
  UnRegister(cookie: number | null): any;
  Subscribe(cookie: number | null, subscription: string): number;
  SubscribeList(cookie: number | null, subscriptions: SafeArray): SafeArray;
  Unsubscribe(cookie: number | null, id: number): any;
  UnsubscribeList(cookie: number | null, ids: SafeArray): any;
}

export interface StationParentWindow {
  SimpleDataSource: DirectDataSource;
  Dictionary: HostDictionary;
  TouchPanel?: {
    DisplayLinks?: { DisplayLinkGroups: string; GetDisplayLinkDefinitionForOtpDisplay(): string };
  };
  RuntimeStatus: { OperatorID: any };
  CreateTab(url: string, title: string, alarmGroup: any): any;
}

export interface StationFrameworkServices {
  /** Where the scripts of the station's own displays lie; their pages read it before any script is loaded. */
  ScriptBasePath?: string;
  GetFrameworkSetting(key: string): any;
  CanPerformInternalNavigation(): boolean;
  GetClipboardCustomDataJSON(): string;
}

export interface StationSilverlightServices {
  TransactionID: number;
  GetLogger(appGuid: string): StationLogger;
  StartLogTimer(): void;
  StopLogTimer(): number;
  RaiseError(message: string): void;
  RequestElectronicSignature(request: any, handler: { OnElectronicSignatureReply(reply: string): void }): any;
  /** Names the receiver of the server's messages; each comes as an array of bytes. */
  registerRecv(receive: (message: SafeArray) => void): void;
  /** Relays the bytes of a message to the server; its replies carry the returned number. */
  send(message: SafeArray): number;
}

/** The parameters with which a station page was called up. */
export interface DisplayDataRepository {
  GetValue(name: string): any;
}

/** The object that the operator station offers to each of its pages. */
export interface StationHost {
  application?: StationApplication | null;
  Application?: StationApplication | null;
  status: { ClusterServerName: string; IsTelvane: boolean; FieldState(bit: number): number };
  parent: StationParentWindow;
  Dictionary?: { Item(key: string): { value: any } | undefined };
  HTMLHelpers: { UrlAinUrlB(urlA: string, urlB: string, flag: boolean, options: number): boolean };
  FrameworkServices?: StationFrameworkServices;
  SilverlightServices?: StationSilverlightServices;
  SecurityLevel: number;
  LocaleShortDateFormat: string;
  LocaleShortTimeFormat: string;
  CurrentPage: string;
  FindFile(relativeFilePath: string): string;
  TranslateString(id: number | string): string;
  UpdateDisplayState(url: string, title: string, alarmGroup: any, pushToHistory: boolean): any;
}

/** The page's external host object. A plain browser has one as well, without the station's members. */
export function stationHost(): StationHost {
  return (globalThis as { external?: unknown }).external as StationHost;
}

/** Whether the page runs inside the operator station. */
export function sorvikEnvironmentExists(): boolean {
  const host = stationHost();
  return (host?.application ?? host?.Application) != null;
}

/** What the page runs in, as `environment` numbers it; null where there is no host, or where it fails to say. */
export function hostEnvironment(): number | null {
  try {
    return stationHost()?.application?.environment ?? null;
  } catch (error) {
    // The page's loggers are chosen by this very answer.
    globalThis.console?.error(`hostEnvironment | ${error}`);
    return null;
  }
}
