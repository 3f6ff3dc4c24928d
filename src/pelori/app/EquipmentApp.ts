/*
 * Ties the equipment displays to their surroundings: the window's events, the bus, the station's
 * announcements and the global functions that hosts and context menus call. Navigation and session
 * work are handed on to two helpers, so most methods here merely pass calls along, and the class
 * itself decides when those helpers act. A navigation command comes in over the bus and goes to
 * the navigation helper; when its view is there, a second message comes back, which updates the
 * histories and refreshes the session. State is saved before a view is cleared, both at shutdown
 * and on entering degraded mode, because a cleared view has nothing left to save.
 */
import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import {
  NavigateToEquipmentTrendCommand,
  NavigateToParameterViewCommand,
} from '#pelori/commands/navigationCommands.ts';
import { type InvokedCommand, publishCommand } from '#pelori/commands/publishCommand.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { PAGE_BUS } from '#pelori/data/EquipmentPlugin.ts';
import { GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { log } from '#pelori/page/log.ts';
import type { PageUrl, QueryValues } from '#pelori/page/PageUrl.ts';
import type { InputContext } from '#pelori/page/ViewContext.ts';
import { ComposerViewModel } from '#pelori/views/ComposerViewModel.ts';
import type { ComposerViewModelState, EquipmentState } from '#pelori/views/StateManager.ts';
import { AppBase } from './AppBase.ts';
import { type CompletedNavigation, EquipmentNavigation } from './EquipmentNavigation.ts';
import { SessionSupervision } from './SessionSupervision.ts';
import { serveElements } from './serveElements.ts';

/**
 * The least time between two session refreshes that clicks cause. Refreshes after a navigation
 * don't count towards it.
 */
const CLICK_REFRESH_INTERVAL_MS = 2000;

/** What the page offers to its hosts, its child documents and the station's context menus. */
interface PageGlobals {
  invokeCommand(command: InvokedCommand): void;
  navigateToParameterViewCommand(): void;
  navigateToEquipmentTrend(): void;
  currentEquippoint?: string;
  currentEquippointTitle?: string;
  currentParam?: string;
  currentParamViewName?: string;
  currentCommand?: { parentContext?: NavigationContext | null };
}

/**
 * The global object itself under a wider type, so whatever is assigned to it becomes a global that
 * other scripts can call or change.
 */
const page = globalThis as unknown as PageGlobals & Record<string, unknown>;

/** The application of the equipment displays, in the station, a browser or a mobile app. */
export class EquipmentApp extends AppBase<ComposerViewModel> {
  private readonly navigation: EquipmentNavigation;
  private readonly session = new SessionSupervision();

  constructor() {
    // The fields of this class are set after super returns. A hook called from the base
    // constructor would find navigation and session still undefined.
    super(new ComposerViewModel());
    this.navigation = new EquipmentNavigation(this.rootViewModel);
  }

  protected override processUrlParameters(uri: PageUrl, query: QueryValues): void {
    this.navigation.processUrlParameters(uri, query);
  }

  protected override afterDomReady(): void {
    this.enableDetectConsoleDegraded();
    serveElements();
    const { userAgent } = navigator;
    document.body.classList.toggle('device-ios', /iPhone|iPad/.test(userAgent));
    document.body.classList.toggle('device-android', userAgent.includes('Android'));
    // The globals are in place before the bindings are applied, so elements that look for them
    // while they are being bound find them.
    page[PAGE_BUS] = bus;
    page.invokeCommand = (command) => this._invokeCommand(command);
    window.onpopstate = () => this._onPopState();
    ko.applyBindings(this.rootViewModel);

    window.addEventListener('resize', () => bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED));
    // Heard before any element hears it: the buttons of the alarm list keep their clicks to themselves.
    window.addEventListener(
      'click',
      this._throttle(() => this._doRefreshSession(), CLICK_REFRESH_INTERVAL_MS),
      true,
    );
    document.addEventListener(Constants.EVENT_NVQ_BEFORE_NAVIGATE, (event) =>
      this._onStationBeforeNavigate(event as CustomEvent),
    );
    // Messages on this topic report that a display has arrived, while the command topic further
    // down asks for one.
    bus.subscribe(Constants.TOPIC_ONNAVIGATE, (message) => this._onNavigate(message as CompletedNavigation));
    this.offerContextMenuCommands();
    bus.subscribe(
      Constants.TOPIC_COMMAND_NAVIGATEINTERNAL,
      ({ command: { context, options, parentContext, state } }) =>
        this._navigateInternal(context, options, parentContext, state),
    );
    this.session.attach();
    // Called directly and not through the throttle, so a click right after the start still
    // refreshes the session.
    this._doRefreshSession();
  }

  protected override startup(): void {
    if (!EquipmentAppOptions.hideHeaderDropdownsPlugin) EquipmentListProvider.getAssetModel();
    if (EquipmentAppOptions.pageReadyPlugin) {
      EquipmentAppOptions.getPlugin<{ pageReady?(): void }>()?.pageReady?.();
    }
    // An option that isn't set counts as yes; just an explicit false leaves the first view to the
    // host.
    if (!this.rootViewModel.isInDegradedMode() && EquipmentAppOptions.loadInitialView !== false) {
      this._loadView();
    }
  }

  protected override shutdown(): void {
    this.session.dispose();
    // In degraded mode the state was saved on entering and the view has been cleared since, so
    // there is nothing new to save.
    if (!this.rootViewModel.isInDegradedMode()) this._saveState();
    // The view is given back while the providers still work; after they are uninitialised the
    // server couldn't be told.
    this.rootViewModel.clearView();
    ServerDataProvider.uninitialise?.();
    GenericDataProvider.uninitialise();
  }

  protected override degradedModeChanged(isInDegradedMode: boolean): void {
    super.degradedModeChanged(isInDegradedMode);
    const change = isInDegradedMode ? 'Entering' : 'Exiting';
    log.info`EquipmentApp::degradedModeChanged | ${change} Telvane degraded mode`;
    if (isInDegradedMode) {
      // Has to come before the view is cleared, since saving does nothing once no display is
      // there. The state lies under the current storage key, where loading finds it again when the
      // mode ends.
      this._saveState();
      this.rootViewModel.clearView();
    } else {
      this._loadView();
    }
  }

  private _loadView(): void {
    this.navigation.loadView();
  }

  /**
   * True when there was saved state to show; otherwise the caller has to navigate by itself.
   */
  _restoreState(): boolean {
    return this.navigation.restoreState();
  }

  _restoreStateObject(state: EquipmentState, key: string | null): void {
    this.navigation.restoreStateObject(state, key);
  }

  private _saveState(): void {
    this.navigation.saveState();
  }

  _doSaveState(composerVMState: ComposerViewModelState | null): void {
    this.navigation.doSaveState(composerVMState);
  }

  private _invokeCommand(command: InvokedCommand | null): void {
    this.navigation.invokeCommand(command);
  }

  private _navigateInternal(
    context: InputContext | null,
    options?: object | null,
    navigationContext?: NavigationContext | null,
    previousViewState?: object | null,
  ): void {
    this.navigation.navigateInternal(context, options, navigationContext, previousViewState);
  }

  private _onNavigate(message: CompletedNavigation): void {
    this.navigation.onNavigate(message);
    // Arriving at a display counts as activity, also when no click led there, as with the
    // browser's Back.
    this._doRefreshSession();
  }

  private _onStationBeforeNavigate(event: CustomEvent): void {
    // Before the page has started it has nothing of its own to show: the station loads what it goes to.
    if (this._isInitialised) this.navigation.onStationBeforeNavigate(event);
  }

  private _onPopState(): void {
    this.navigation.onPopState();
  }

  private _doRefreshSession(): Promise<void> {
    return this.session.refresh();
  }

  _doCheckSession(): Promise<void> {
    return this.session.check();
  }

  _doLogout(): void {
    this.session.logout();
  }

  _doSessionExpired(): void {
    this.session.logout();
  }

  /** Calls that come during the delay are dropped, not postponed. */
  private _throttle(func: () => void, delay: number): () => void {
    let isWaiting = false;
    return () => {
      if (isWaiting) return;
      // Set before the function runs, as is the timer, so an exception in the function can't leave
      // the throttle blocked. With a delay of 2000, calls at 0, 500 and 2100 ms run the first and
      // the third.
      isWaiting = true;
      setTimeout(() => {
        isWaiting = false;
      }, delay);
      func();
    };
  }

  /** The station's context menus act on the point that the operator pressed last. */
  private offerContextMenuCommands(): void {
    bus.subscribe(Constants.EVENT_CURRENT_EQUIPPOINT_CHANGED, (message) => {
      // A message may name just some of the values, and those it leaves out or gives as null keep
      // their last value. A message with just the point P2 after one with P1 and PV leaves P2 with
      // PV. An empty string does replace the old value.
      page.currentEquippoint = message.equippoint ?? page.currentEquippoint;
      page.currentEquippointTitle = message.equippointtitle ?? page.currentEquippointTitle;
      page.currentParam = message.param ?? page.currentParam;
      page.currentParamViewName = message.paramViewName ?? page.currentParamViewName;
      page.currentCommand = message.command ?? page.currentCommand;
    });
    page.navigateToParameterViewCommand = () => {
      // Built anew at each call from the globals as they are then, so it follows the latest press
      // and not the one at registration.
      const command = new NavigateToParameterViewCommand();
      command.initialise(
        page.currentEquippoint ?? '',
        page.currentParam,
        undefined,
        page.currentParamViewName,
        page.currentCommand?.parentContext,
      );
      publishCommand({ command });
    };
    page.navigateToEquipmentTrend = () => {
      const command = new NavigateToEquipmentTrendCommand();
      // Takes no parameter, unlike the command above: a remembered one doesn't influence the
      // trend. If no point has been pressed yet, the point is an empty string.
      command.initialise(page.currentEquippoint ?? '', page.currentCommand?.parentContext);
      publishCommand({ command });
    };
  }
}
