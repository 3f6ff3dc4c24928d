import type { StationHost, StationLogger } from '#core/interop/StationHost.ts';
import { LogLevel } from '#core/logging/LogLevel.ts';
import { updateAlarms } from '#hosts/station/alarmGroups.ts';
import { displayLinks } from '#hosts/station/displayLinks.ts';
import { RelayDouble } from '#hosts/station/RelayDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { EQUIPMENT_PAGE, fileOf, isDisplayIn, resolveDisplay } from './addresses.ts';
import { createApplication } from './createApplication.ts';
import { override } from './override.ts';
import { pickPoint } from './pickPoint.ts';
import type { Station } from './Station.ts';
import type { StationWindow } from './StationWindow.ts';

export interface PageHost {
  /** The page's host object. */
  external: StationHost;
  /** Pushes the alarms of the groups that the page subscribes to. */
  updateAlarms(): void;
}

const links = [displayLinks.SystemLink, ...displayLinks.AssetLinks].flatMap(
  ({ DisplayLinks }) => DisplayLinks,
);

/** The station's log, which lets warnings and errors through. */
const consoleLog: StationLogger = {
  MessagePassesFilter: (_, level) => level <= LogLevel.warn,
  MessagePassesFilter2: (_, __, level) => level <= LogLevel.warn,
  LogMessage: (_, level, __, text) => writeLog(level, text),
  LogMessageFunctional: (_, __, level, ___, text) => writeLog(level, text),
};

function writeLog(level: number, text: string): void {
  console[level <= LogLevel.error ? 'error' : 'warn'](text);
}

/** What the station offers to a page in one of its windows. Where it has nothing of its own, the double answers. */
export function createPageHost(station: Station, window: StationWindow): PageHost {
  const { host, dataSource } = new StationDouble();
  const relay = new RelayDouble(({ topic, payload, reqno }) => {
    if (!payload) return;
    station.server.send(topic, payload, true).subscribe({
      next: (reply) => relay.reply(reply, reqno),
      error: (error) => station.tell(String(error)),
    });
  });

  override(host, {
    application: createApplication(station, window),
    Dictionary: { Item: () => ({ value: { show: () => pickPoint(station, window, 'assets') } }) },
    HTMLHelpers: { UrlAinUrlB: (one, other) => isDisplayIn(resolveDisplay(one), resolveDisplay(other)) },
    FindFile: (path) => (path === EQUIPMENT_PAGE ? resolveDisplay(path).pathname : ''),
    TranslateString: (id) => station.texts[id] ?? '',
    UpdateDisplayState(url, title, _alarmGroup, pushToHistory) {
      window.tellDisplay(new URL(url), title, pushToHistory);
    },
    get SecurityLevel() {
      return station.operator.level;
    },
    get CurrentPage() {
      return station.current?.url?.href ?? '';
    },
    set CurrentPage(name) {
      station.show(name);
    },
  });
  override(host.parent, {
    Dictionary: station.stationDictionary,
    RuntimeStatus: {
      get OperatorID() {
        return station.operator.id;
      },
    },
    TouchPanel: {
      DisplayLinks: {
        DisplayLinkGroups: JSON.stringify(displayLinks),
        GetDisplayLinkDefinitionForOtpDisplay: () => JSON.stringify(describeCurrent(station)),
      },
    },
    CreateTab: (url) => station.openTab(resolveDisplay(url)),
  });
  override(host.FrameworkServices as object, { CanPerformInternalNavigation: () => !station.isUnderLoad });
  override(host.SilverlightServices as object, {
    GetLogger: () => consoleLog,
    RaiseError: (text: string) => console.error(text),
    registerRecv: relay.registerRecv,
    send: relay.send,
  });
  return { external: host, updateAlarms: () => updateAlarms(dataSource) };
}

/** The display that the operator looks at, as a link would name it. */
function describeCurrent(station: Station): object {
  const link = links.find(({ Url }) => station.isShowing(Url));
  if (link || !station.current?.url) return link ?? {};
  const { title, url } = station.current;
  // Its page hasn't told yet what it shows.
  if (title === fileOf(url)) return {};
  const query = new URLSearchParams();
  for (const name of ['kyvequippoint', 'view']) {
    const value = url.searchParams.get(name);
    if (value) query.set(name, value);
  }
  return { Title: title, Url: `${EQUIPMENT_PAGE}?${query}`, AlarmGroup: '' };
}
