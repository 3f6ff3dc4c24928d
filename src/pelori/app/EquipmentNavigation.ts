import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { DomUtils } from '#core/utils/DomUtils.ts';
import { CommandConfig } from '#pelori/commands/CommandConfig.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { NavigationProvider } from '#pelori/commands/NavigationProvider.ts';
import { type InvokedCommand, mayInvoke, publishCommand } from '#pelori/commands/publishCommand.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { decodeText, PageUrl, parseQuery, type QueryValues } from '#pelori/page/PageUrl.ts';
import type { NavigationRecord } from '#pelori/page/PostboxMessages.ts';
import { StrUtils } from '#pelori/page/StrUtils.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import type { ComposerViewModel } from '#pelori/views/ComposerViewModel.ts';
import {
  type ComposerViewModelState,
  type DeferredNavigation,
  type EquipmentState,
  type SavedDisplay,
  StateManager,
} from '#pelori/views/StateManager.ts';

export interface CompletedNavigation extends NavigationRecord {
  viewContext: ViewContext;
  /** The display that was left, when the navigation starts a history entry. */
  composerVMState: ComposerViewModelState | null;
}

const EQUIPMENT_PAGE = 'sysEquipment';

/**
 * Carries navigations out, in this page or through the station, and keeps the histories of browser and station in step
 * with what is shown.
 *
 * In the station, each history entry has a key, which stands in the address of its display:
 *
 *     going on    Pump 1 ──▶ Pump 2   the state of Pump 1 is saved under its key, and Pump 2 gets a new one
 *     Back        Pump 1 ◀── Pump 2   the station announces the address of Pump 1; if there is a state under its key,
 *                                     this page shows it again, else the station loads the page anew
 */
export class EquipmentNavigation {
  /** What is shown, or what the page's address asks for. */
  private _context: InputContext | null = null;
  /** The station's history entry that the page is restoring, and the navigation that does so. */
  private restoring: { key: string | null; navigation?: number } | null = null;

  /** The title of what is shown. The page may have that of a display which is on its way back. */
  private title = document.title;

  constructor(private readonly composer: ComposerViewModel) {
    composer.feedback.isWaiting.subscribe((isWaiting) => {
      if (!isWaiting) document.title = this.title;
    });
  }

  processUrlParameters(uri: PageUrl, query: QueryValues): void {
    const point =
      query.get(Constants.URL_PARAM_EQUIP_POINT) || query.get(Constants.URL_PARAM_POINT) || pointOfPath(uri);
    const view = query.get(Constants.URL_PARAM_VIEW);
    this._context = NavigationProvider.shownContext ?? {
      point: StrUtils.isNullOrWhitespace(point) ? point : decodeText(point as string),
      ...(view != null && { view: decodeText(view) }),
    };
    StateManager.storageKey = query.get(Constants.URL_PARAM_STORAGE_KEY) ?? StateManager.storageKey;
    const pushAssets = query.get('assetsinhistory');
    if (pushAssets != null) this.composer.pushAssetsToHistory = ConvUtil.toBool(pushAssets, true);
  }

  loadView(): void {
    if (!this.restoreState()) this.composer.navigateTo(this._context);
  }

  restoreState(): boolean {
    const key = StateManager.storageKey;
    // At this level it is in the log of every station.
    log.error`EquipmentApp::_restoreState | Retrieve state for key ${key}`;
    const state = StateManager.retrieveState(key);
    if (state) this.restoreStateObject(state, key);
    return state != null;
  }

  restoreStateObject(state: EquipmentState, key: string | null): void {
    if (isDeferredNavigation(state)) {
      const { context, options, navigationContext, previousViewState } = state;
      this.composer._doNavigateTo(context, options, navigationContext, previousViewState);
    } else {
      this.composer.restoreState(state.composerViewModel);
    }
    if (state.metaData?.persistent === false) StateManager.forgetState(key);
  }

  saveState(): void {
    if (this.composer.hasNavigated()) this.doSaveState(this.composer.getState());
  }

  doSaveState(composerVMState: ComposerViewModelState | null | undefined): void {
    if (!composerVMState) return;
    const state: SavedDisplay = { documentTitle: this.title, composerViewModel: composerVMState };
    StateManager.saveState(StateManager.storageKey, state);
  }

  /** Carries out a command of a document inside the page, which may leave out the security level. */
  invokeCommand(command: InvokedCommand | null | undefined): void {
    if (!command?.action) return;
    log.info`EquipmentApp::_invokeCommand | Received command: ${command}`;
    if (ko.unwrap(command.securityLevel) != null && !mayInvoke(command)) return;
    bus.publish(command.action, { command });
  }

  navigateInternal(
    context: InputContext | null,
    options?: object | null,
    navigationContext?: NavigationContext | null,
    previousViewState?: object | null,
  ): void {
    const type = navigationContext?.type;
    const isFromHomeLink = type === Constants.NAV_CONTEXT_HOME_LINK;
    const mayLeavePage =
      previousViewState != null || isFromHomeLink || type === Constants.NAV_CONTEXT_NAVIGATION_LIST;
    if (!mayLeavePage || canStayInPage()) {
      this.composer.navigateTo(context, options, navigationContext, previousViewState);
      return;
    }
    this.deferNavigation({
      metaData: { type: Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, persistent: false },
      context: this.composer.createRequest(context, navigationContext),
      options,
      navigationContext,
      previousViewState:
        previousViewState ?? (isFromHomeLink ? undefined : this.composer.getState().viewState),
    });
  }

  onNavigate({ context, viewContext, title, pushState, composerVMState }: CompletedNavigation): void {
    log.info`App::_onNavigate | context: ${context}, pushState: ${pushState}`;
    this._context = context;
    const { restoring } = this;
    this.restoring = null;
    // The station has already moved in its history, even if the operator didn't wait for what lies there.
    if (restoring) StateManager.storageKey = restoring.key;
    const isNewEntry = pushState && restoring?.navigation !== this.composer.latestNavigation;
    if (isNewEntry) {
      // The title and the key are still those of the display that is left.
      if (!restoring) this.doSaveState(composerVMState);
      StateManager.storageKey = generateKey();
      // A mobile app shows views without saying what it asked for.
      NavigationProvider.onIntervalNavigation(context ?? {});
    }
    // The first display of a window has no key yet, and is to be found again, too.
    StateManager.storageKey ??= generateKey();
    StateManager.updateDisplayState(StateManager.storageKey, context, viewContext, title, isNewEntry);
    NavigationProvider.shownContext = context;
    this.title = title;
    document.title = title;
  }

  /** Takes over when the station goes to a display that this page can restore; else the station loads it anew. */
  onStationBeforeNavigate(event: CustomEvent<string | null>): void {
    const url = event.detail;
    if (!url) {
      log.error`App::_onStationBeforeNavigate | Does not contain a URL`;
      return;
    }
    log.loop`App::_onStationBeforeNavigate | URL: ${url}`;
    const destination = new PageUrl(url.replaceAll('\\', '/'));
    if (!isSamePage(destination, new PageUrl(DomUtils.getUrl()))) return;
    const key = parseQuery(destination.queryText.toLowerCase()).get(Constants.URL_PARAM_STORAGE_KEY) ?? null;
    const state = StateManager.retrieveState(key);
    if (!state) return;
    log.info`App::_onStationBeforeNavigate | Handling navigation internally: ${url}`;
    event.preventDefault();
    this.saveState();
    const restoring: NonNullable<typeof this.restoring> = { key };
    this.restoring = restoring;
    if ('documentTitle' in state && state.documentTitle) document.title = state.documentTitle;
    // The station waits for the event's end, and takes no calls before.
    setTimeout(() => {
      this.restoreStateObject(state, key);
      restoring.navigation = this.composer.latestNavigation;
    });
  }

  onPopState(): void {
    const uri = new PageUrl(DomUtils.getUrl().toLowerCase());
    this.processUrlParameters(uri, uri.query);
    this.composer.navigateTo(this._context, undefined, { type: Constants.NAV_CONTEXT_BROWSER });
  }

  /** Leaves the navigation to the page that the station opens for it. */
  private deferNavigation(navigation: DeferredNavigation): void {
    const key = generateKey();
    log.info`EquipmentApp::_navigateInternal | Saving state to key ${key} | ${navigation}`;
    StateManager.saveState(key, navigation);
    const command = new CommandConfig();
    command.action = Constants.TOPIC_COMMAND_NAVIGATEEXTERNAL;
    command.url = `${EQUIPMENT_PAGE}?${Constants.URL_PARAM_STORAGE_KEY}=${key}`;
    publishCommand({ command });
  }
}

/** The segment after the last "point", or nothing. */
function pointOfPath({ segments }: PageUrl): string | undefined {
  const position = segments.findLastIndex((segment) => segment.toLowerCase() === Constants.URL_SEGMENT_POINT);
  return position < 0 ? undefined : (segments[position + 1] ?? '');
}

function isDeferredNavigation(state: EquipmentState): state is DeferredNavigation {
  return state.metaData?.type === Constants.TOPIC_COMMAND_NAVIGATEINTERNAL;
}

function canStayInPage(): boolean {
  return askStation(
    'CanPerformInternalNavigation',
    (station) => station.canPerformInternalNavigation(),
    true,
  );
}

/**
 * Two equipment pages may be open at once; the station tells them apart by the id that it gives each load. It gets its
 * addresses back in lower case.
 */
function isSamePage(destination: PageUrl, page: PageUrl): boolean {
  const loadId = ({ queryText }: PageUrl) => parseQuery(queryText.toLowerCase()).get('kyvpageloadid') ?? null;
  return (
    destination.fileName.toLowerCase() === page.fileName.toLowerCase() && loadId(destination) === loadId(page)
  );
}

function generateKey(): string {
  return StrUtils.generateUUID().toLowerCase();
}
