import type { StationHost, StationLogger } from '#core/interop/StationHost.ts';
import { ApplicationDouble } from './ApplicationDouble.ts';
import { DataSourceDouble } from './DataSourceDouble.ts';
import { HostDictionaryDouble } from './HostDictionaryDouble.ts';
import { type HostCall, recordHost } from './HostRecorder.ts';
import { RelayDouble } from './RelayDouble.ts';

/**
 * The operator station as a page sees it. Once it is installed, everything a page asks is in `calls`; a test changes what
 * the station answers through the plain objects below, or by replacing members of `host`.
 */
export class StationDouble {
  readonly calls: HostCall[] = [];
  readonly applicationDictionary = new HostDictionaryDouble();
  readonly stationDictionary = new HostDictionaryDouble();
  readonly dataSource = new DataSourceDouble();
  /** The road of the station's libraries to the server. */
  readonly relay = new RelayDouble();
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
  /** The station's log service; what a page asks of it is in `calls` under "log". */
  readonly log: StationLogger = {
    MessagePassesFilter: (_, level) => level <= this.logFilter,
    MessagePassesFilter2: (_, __, level) => level <= this.logFilter,
    LogMessage: () => {},
    LogMessageFunctional: () => {},
  };
  readonly host: StationHost;

  private pageLog = this.log;
  private readonly previous = Object.getOwnPropertyDescriptor(globalThis, 'external');

  constructor() {
    const dialog = { show: () => true };
    this.host = {
      application: new ApplicationDouble(this.applicationDictionary),
      status: {
        ClusterServerName: 'SERVERA',
        IsTelvane: false,
        FieldState: (bit) => this.statusFields[bit] ?? 0,
      },
      parent: {
        SimpleDataSource: this.dataSource,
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
        GetLogger: () => this.pageLog,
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
    this.pageLog = recordHost(this.log, this.calls, 'log.');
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
}
