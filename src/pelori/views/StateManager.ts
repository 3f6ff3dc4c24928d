import { askStation } from '#core/interop/askStation.ts';
import { ComUtils } from '#core/interop/ComUtils.ts';
import { CoreStateManager } from '#core/interop/StateManager.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import { DomUtils } from '#core/utils/DomUtils.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { PageAddress } from '#pelori/page/PageAddress.ts';
import { decodeText, encodeName, PageUrl } from '#pelori/page/PageUrl.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import type { ViewState } from './ViewState.ts';

export interface ComposerViewModelState {
  context: InputContext | null;
  viewContext: ViewContext | null;
  /** What the view itself wants to find again. */
  viewState?: ViewState | null;
}

interface StateMetaData {
  type?: string;
  /** False asks whoever uses the record to remove it. */
  persistent?: boolean;
}

export interface SavedDisplay {
  metaData?: StateMetaData;
  documentTitle: string;
  composerViewModel: ComposerViewModelState;
}

/** A navigation that another page is to carry out. */
export interface DeferredNavigation {
  metaData: StateMetaData & { type: typeof Constants.TOPIC_COMMAND_NAVIGATEINTERNAL };
  context: InputContext | null;
  options?: object | null;
  navigationContext?: NavigationContext | null;
  previousViewState?: object | null;
}

export type EquipmentState = (SavedDisplay | DeferredNavigation) & { stateType?: string };

const RETRY_MS = 1000;

/**
 * Keeps the states of the displays in the operator station, each under the key of its entry in the station's history.
 * The station drops a state with its entry. Outside the station nothing is kept or found.
 */
export class StateManager {
  /** Key of the display that is shown now. */
  static storageKey: string | null = null;
  /** The address of a display that the station has refused to add to its history. */
  private static refusedEntry: string | null = null;
  private static retry: ReturnType<typeof setTimeout> | undefined;

  static retrieveState(storageKey: string | null | undefined): EquipmentState | null {
    if (!storageKey || !sorvikEnvironmentExists()) return null;
    const text = CoreStateManager.getInstance().getState(storageKey);
    if (!text) return null;
    log.debug`StateManager::retrieveState | Key: ${storageKey} | State: ${text}`;
    try {
      const state = JSON.parse(text) as EquipmentState | null;
      return state?.stateType === Constants.EQUIPMENT_STATE ? state : null;
    } catch (error) {
      log.error`StateManager::retrieveState | Key: ${storageKey} | Error: (${error}) | State: ${text}`;
      return null;
    }
  }

  /** Stamps the object itself, too. */
  static saveState(storageKey: string | null | undefined, stateObj: EquipmentState | null): void {
    if (!storageKey || !stateObj || !sorvikEnvironmentExists()) return;
    try {
      stateObj.stateType = Constants.EQUIPMENT_STATE;
      const text = JSON.stringify(stateObj);
      log.debug`StateManager::saveState | Key: ${storageKey} | State: ${text}`;
      store(storageKey, text);
    } catch (error) {
      log.error`StateManager::saveState | Key: ${storageKey} | Error: (${error})`;
    }
  }

  static forgetState(storageKey: string | null | undefined): void {
    if (storageKey && sorvikEnvironmentExists()) CoreStateManager.getInstance().forgetState(storageKey);
  }

  /** Tells the station what is shown and under which address it finds it again; pushing adds an entry to its history. */
  static updateDisplayState(
    storageKey: string | null | undefined,
    context: InputContext | null | undefined,
    viewContext: ViewContext | null | undefined,
    title: string,
    pushToHistory: boolean,
  ): void {
    const url = displayUrl(DomUtils.getUrl(), storageKey, context, viewContext);
    const isEquipment =
      viewContext?.pointType === Constants.POINT_TYPE_EQUIPMENT &&
      viewContext.visualization !== Constants.POINT_VISUALIZATION_SUMMARY;
    const alarmGroup = (isEquipment && viewContext.pointName) || '';
    log.debug`StateManager::updateDisplayState | Push state: ${pushToHistory} | Title: ${title} | AlarmGroup ${alarmGroup} | URL: ${url} | context ${context} | viewContext ${viewContext}`;
    PageAddress.told = sorvikEnvironmentExists() ? url : null;
    const isNewEntry = pushToHistory || StateManager.refusedEntry === url;
    const tellStation = () => {
      const isTold = askStation('UpdateDisplayState', (station) => {
        station.updateDisplayState(url, title, alarmGroup, isNewEntry);
        return true;
      });
      StateManager.refusedEntry = isTold || !isNewEntry ? null : url;
      // Otherwise the station would go on naming the display before.
      if (!isTold) StateManager.retry = setTimeout(tellStation, RETRY_MS);
    };
    clearTimeout(StateManager.retry);
    tellStation();
  }
}

/** A station that is in a call of its own, such as the event of a navigation, takes the state once that is over. */
function store(storageKey: string, text: string): void {
  try {
    CoreStateManager.getInstance().saveState(storageKey, text);
  } catch (error) {
    const { number } = error as { number?: number };
    if (number !== ComUtils.HResults.rpc_e_cantcallout_ininputsynccall) throw error;
    setTimeout(() => {
      try {
        CoreStateManager.getInstance().saveState(storageKey, text);
      } catch (error) {
        log.error`StateManager::saveState | Key: ${storageKey} | Error: (${error})`;
      }
    });
  }
}

/** The page's address in lower case, with the parameters that lead to a display; their values keep their case. */
export function displayUrl(
  pageUrl: string,
  storageKey: string | null | undefined,
  context: InputContext | null | undefined,
  viewContext: ViewContext | null | undefined,
): string {
  const isTopLevel = context?.point === Constants.POINT_TOPLEVEL_ASSET;
  const point = (!isTopLevel && context?.point) || viewContext?.pointName;
  const view = context?.view || viewContext?.viewName;
  let url = new PageUrl(pageUrl.toLowerCase());
  if (storageKey) url = withName(url, Constants.URL_PARAM_STORAGE_KEY, storageKey);
  if (!point) url = url.withParameter(Constants.URL_PARAM_POINT, null);
  url = withName(url, Constants.URL_PARAM_EQUIP_POINT, point);
  return withName(url, Constants.URL_PARAM_VIEW, view).toString();
}

function withName(url: PageUrl, parameter: string, name: string | null | undefined): PageUrl {
  if (!name) return url.withParameter(parameter, null);
  const current = url.query.get(parameter);
  return current != null && decodeText(current) === name
    ? url
    : url.withParameter(parameter, encodeName(name));
}
