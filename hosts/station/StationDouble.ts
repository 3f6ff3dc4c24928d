import type { DirectDataSource, StationHost, StationLogger } from '#core/interop/StationHost.ts';
import { HostDictionaryDouble } from './HostDictionaryDouble.ts';
import { type HostCall, recordHost } from './HostRecorder.ts';
import { RelayDouble } from './RelayDouble.ts';
import { safeArray, safeArrayItems } from './SafeArrayDouble.ts';

interface DataSourceCallback {
  UpdateList(objectIds: unknown, properties: unknown, values: unknown): unknown;
}

/**
 * The operator station as a page sees it. Everything a page asks is in `calls`; a test changes what the station
 * answers through the plain objects below, or by replacing members of `host`.
 */
export class StationDouble {
  readonly calls: HostCall[] = [];
  readonly applicationDictionary = new HostDictionaryDouble();
  readonly stationDictionary = new HostDictionaryDouble();
  /** Translations by string id. */
  readonly strings: Record<string, string> = {};
  /** Framework settings by key. */
  readonly settings: Record<string, unknown> = {};
  /** Full paths of the station's files by relative path. */
  readonly files: Record<string, string> = {};
  /** Status fields by number; field 5 is 1 while the station has lost its server. */
  readonly statusFields: Record<number, number> = {};
  /** The highest level that the station's log configuration lets through. */
  logFilter = 100;
  /** The lowest index of the safe arrays that the station hands out. */
  lowestIndex = 0;
  /** The points that the page subscribes to with the direct data source, by object id. */
  readonly subscriptions = new Map<number, string>();
  /** The callback that the page registered with the direct data source. */
  dataCallback: DataSourceCallback | undefined;
  /** The station's log service; what a page asks of it is in `calls` under "log". */
  readonly log: StationLogger = {
    MessagePassesFilter: (_, level) => level <= this.logFilter,
    MessagePassesFilter2: (_, __, level) => level <= this.logFilter,
    LogMessage: () => {},
    LogMessageFunctional: () => {},
  };
  /** The road of the station's libraries to the server. */
  readonly relay = new RelayDouble();
  readonly host: StationHost;

  private readonly previous = Object.getOwnPropertyDescriptor(globalThis, 'external');
  private lastObjectId = 0;

  constructor() {
    const dialog = { show: () => true };
    this.host = {
      application: {
        Dictionary: this.applicationDictionary,
        environment: 0,
        WindowMode: 0,
        ColorTheme: 1,
        IsOnTouchPanel: false,
        MessageZoneText: '',
        TemporaryMessageZoneText: '',
        calloutresponse: 'Y',
        currentpage: '',
        ExecuteOperatorCommand: () => true,
        RequestTask: () => true,
        showCallout: () => true,
        InvokeMessages: () => true,
        InvokeProcedureExplorer: () => true,
        CreateWhitelistedObject: (programId) =>
          programId === 'Scripting.Dictionary' ? scriptingDictionary() : { programId },
      },
      status: {
        ClusterServerName: 'SERVERA',
        IsTelvane: false,
        FieldState: (bit) => this.statusFields[bit] ?? 0,
      },
      parent: {
        SimpleDataSource: this.dataSource(),
        Dictionary: this.stationDictionary,
        TouchPanel: {
          DisplayLinks: { DisplayLinkGroups: '[]', GetDisplayLinkDefinitionForOtpDisplay: () => '{}' },
        },
        RuntimeStatus: { OperatorID: 'operator' },
        CreateTab: () => true,
      },
      Dictionary: { Item: () => ({ value: dialog }) },
      HTMLHelpers: { UrlAinUrlB: (urlA, urlB) => urlB.toLowerCase().includes(urlA.toLowerCase()) },
      FrameworkServices: {
        ScriptBasePath: '/station/sorvik-pelori/dist',
        GetFrameworkSetting: (key) => this.settings[key] ?? null,
        CanPerformInternalNavigation: () => true,
        GetClipboardCustomDataJSON: () => '{}',
      },
      SilverlightServices: {
        TransactionID: 255,
        GetLogger: () => recordHost(this.log, this.calls, 'log.'),
        StartLogTimer: () => {},
        StopLogTimer: () => 15,
        RaiseError: () => {},
        RequestElectronicSignature: () => true,
        registerRecv: this.relay.registerRecv,
        send: this.relay.send,
      },
      SecurityLevel: 6,
      LocaleShortDateFormat: 'M/d/yyyy',
      LocaleShortTimeFormat: 'h:mm tt',
      CurrentPage: '',
      FindFile: (path) => this.files[path] ?? '',
      TranslateString: (id) => this.strings[id] ?? '',
      UpdateDisplayState: () => true,
    };
  }

  /** Puts the station in the page's place for its host; do it before the page's scripts run. */
  install(): this {
    Object.defineProperty(globalThis, 'external', {
      value: recordHost(this.host, this.calls),
      configurable: true,
      writable: true,
    });
    return this;
  }

  remove(): void {
    if (this.previous) Object.defineProperty(globalThis, 'external', this.previous);
    else Reflect.deleteProperty(globalThis, 'external');
  }

  /** The arguments of each call of a member, for example "application.ExecuteOperatorCommand". */
  argumentsOf(member: string): unknown[][] {
    return this.calls.flatMap((call) => (call.member === member && call.args ? [call.args] : []));
  }

  /** Pushes values to the registered page: one [object id, property id, value] for each change. */
  updateData(
    changes: [objectId: number, propertyId: number, value: unknown][],
    lowest = this.lowestIndex,
  ): void {
    const column = (index: number) =>
      safeArray(
        changes.map((change) => change[index]),
        lowest,
      );
    this.dataCallback?.UpdateList(column(0), column(1), column(2));
  }

  private dataSource(): DirectDataSource {
    return {
      StationNumber: 1,
      Register: (callback) => {
        this.dataCallback = callback;
        return 1;
      },
      UnRegister: () => {
        this.dataCallback = undefined;
      },
      Subscribe: (_, subscription) => this.subscribe(subscription),
      SubscribeList: (_, subscriptions) =>
        safeArray(
          safeArrayItems(subscriptions).map((subscription) => this.subscribe(String(subscription))),
          this.lowestIndex,
        ),
      Unsubscribe: (_, id) => this.subscriptions.delete(id),
      UnsubscribeList: (_, ids) => {
        for (const id of safeArrayItems(ids)) this.subscriptions.delete(Number(id));
        return true;
      },
    };
  }

  /** The subscription names its point in its third part, before the parameter. */
  private subscribe(subscription: string): number {
    this.subscriptions.set(++this.lastObjectId, subscription.split(';')[2]?.split(',')[0] ?? '');
    return this.lastObjectId;
  }
}

function scriptingDictionary() {
  const items = new Map<unknown, unknown>();
  return {
    Add: (key: unknown, value: unknown) => void items.set(key, value),
    Items: () => safeArray([...items.values()]),
  };
}
