import ko from 'knockout';
import { CoreStateManager } from '#core/interop/StateManager.ts';
import { sorvikEnvironmentExists } from '#core/interop/StationHost.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { ComposerViewModelSelector } from '#pelori/content/ComposerViewModelSelector.ts';
import { readView } from '#pelori/data/readView.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import { ViewDefinitionProvider } from '#pelori/data/ViewDefinitionProvider.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { log } from '#pelori/page/log.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { OnNavigateMessage } from '#pelori/page/PostboxMessages.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import { AssetView } from './AssetView.ts';
import { EquipmentView } from './EquipmentView.ts';
import { GlobalViewModels } from './GlobalViewModels.ts';
import { NavigationFeedback } from './NavigationFeedback.ts';
import { RootViewModel } from './RootViewModel.ts';
import type { ComposerViewModelState } from './StateManager.ts';
import type { ViewBase } from './ViewBase.ts';
import type { ViewState } from './ViewState.ts';
import { ViewUtils } from './ViewUtils.ts';

interface MobileHost {
  tryNavigateInternal?(
    context: string,
    options: string,
    navigationContext: string,
    previousViewState: unknown,
  ): unknown;
}

/** A view that a host shows by itself. */
interface ViewDefinitionMessage {
  viewId: string;
  viewDef: ViewDefinitionRecord | null;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.TOPIC_VIEW_DEFINITION]: ViewDefinitionMessage;
  }
}

/**
 * Turns navigations into what the page shows. Of several replies, only the one to the newest request is shown.
 *
 *     navigateTo ──▶ server ──▶ processViewDefinition ──▶ AssetView or EquipmentView: header and sections
 *                                                    └──▶ OnNavigateMessage: title, address and history
 *
 * A view stays for the next point of its kind, so that tables, scroll positions and filters can go on.
 */
export class ComposerViewModel extends RootViewModel {
  override readonly consoleDegradedErrorMsg = StringTable.translateString('consoledegraded');
  /** Every change of point starts a history entry, not only one from or to an equipment. */
  pushAssetsToHistory = false;
  /** Names the server's view; null while none is held. */
  viewId: string | null = null;
  /** What the navigation to the view asked for. */
  context: InputContext | null = null;
  viewContext: ViewContext | null = null;
  /** Id of the template that draws the view's content; null while there is none. */
  readonly mainContentTemplate = ko.observable<string | null>(null);
  view: ViewBase | null = null;
  /** A style class of the view's name, for style sheets that tell views apart. */
  readonly viewClass = ko.observable('');
  /** False in a host that chooses each view itself. */
  readonly isFirstViewDue = EquipmentAppOptions.loadInitialView !== false;
  readonly globalViewModels = GlobalViewModels.getInstance();
  readonly feedback = new NavigationFeedback();

  private readonly _latestSequenceNumber = new NumberedSequence();
  /** Views on the server that came too late to be shown, or without a definition. */
  private unshownViewIds: (string | null)[] = [];

  constructor() {
    super();
    ComposerViewModelSelector.register();
    bus.subscribe(Constants.EVENT_SELECTION_CHANGED, ({ caller, selectedItem }) => {
      if (caller === this.globalViewModels.treeViewModel) this.navigateTo({ point: selectedItem });
    });
    bus.subscribe(Constants.TOPIC_VIEW_DEFINITION, ({ viewId, viewDef }) => {
      log.info`ComposerViewModel | Received view definition ${viewId}`;
      this.processViewDefinition(this._latestSequenceNumber.getNext(), viewId, viewDef);
    });
  }

  /** Tells one navigation from another. */
  get latestNavigation(): number {
    return this._latestSequenceNumber.getCurrent();
  }

  /**
   * A mobile app may take the navigation over.
   * @param previousViewState what the view finds again
   */
  navigateTo(
    context?: InputContext | null,
    options?: object | null,
    navigationContext?: NavigationContext | null,
    previousViewState?: ViewState | null,
  ): void {
    const text = (record?: object | null) => JSON.stringify(record ?? null);
    const isTaken =
      EquipmentAppOptions.internalNavigatePlugin &&
      EquipmentAppOptions.getPlugin<MobileHost>()?.tryNavigateInternal?.(
        text(context),
        text(options),
        text(navigationContext),
        previousViewState,
      );
    if (isTaken !== true) this._doNavigateTo(context, options, navigationContext, previousViewState);
    else log.info`ComposerViewModel::navigateTo | The host navigates`;
  }

  _doNavigateTo(
    context?: InputContext | null,
    options?: object | null,
    navigationContext?: NavigationContext | null,
    previousViewState?: ViewState | null,
  ): void {
    const request = this.createRequest(context, navigationContext);
    log.info`ComposerViewModel::_doNavigateTo | Requesting view for ${request}`;
    this.feedback.begin(request, () => {
      // What is shown stays, and the operator decides.
      if (!this.hasNavigated()) this._doNavigateTo(context, options, navigationContext, previousViewState);
    });
    const sequenceNo = this._latestSequenceNumber.getNext();
    ViewDefinitionProvider.getViewDefinition({
      context: request,
      viewOptions: options,
      onCompleteCb: (viewId, viewDefinition) =>
        this.processViewDefinition(
          sequenceNo,
          viewId,
          viewDefinition,
          request,
          navigationContext,
          previousViewState,
        ),
    });
    // A mobile app answers no request: what it hasn't taken over, it doesn't show.
    if (ServerDataProvider.proxy().publishesUpdates) this.feedback.end();
  }

  /** What the server is asked for, with what the view on display adds to it. */
  createRequest(context?: InputContext | null, navigationContext?: NavigationContext | null): InputContext {
    // The record belongs to a link, which must not remember what is filled in here.
    const request: InputContext = { ...context };
    // A server or a saved state may name things by numbers.
    for (const name of ['point', 'view'] as const) {
      if (name in request) request[name] = ConvUtil.toString(request[name], undefined);
    }
    request.point = this.globalViewModels.pinPane.presentNameOf(
      request.point || EquipmentAppOptions.defaultContext,
    );
    this.view?.onNavigate(navigationContext, request);
    return request;
  }

  /** @param inputContext what was asked for; a host's own view has none */
  processViewDefinition(
    sequenceNo: number,
    viewId: string | null,
    definition: ViewDefinitionRecord | null,
    inputContext?: InputContext,
    navigationContext?: NavigationContext | null,
    previousViewState?: ViewState | null,
  ): void {
    const viewDefinition = readView(definition);
    const latest = this._latestSequenceNumber.getCurrent();
    const isOvertaken = NumberedSequence.compareWrapped(sequenceNo, latest) < 0;
    if (!viewDefinition) {
      log.error`ComposerViewModel::processViewDefinition | view definition for context ${inputContext} is null`;
      if (viewId) this.unshownViewIds.push(viewId);
      const reason = viewId === null ? 'cannotConnectToServerHelp' : 'noSuchDisplay';
      if (!isOvertaken) this.feedback.fail(inputContext?.point, reason);
      return;
    }
    if (isOvertaken) {
      log.info`ComposerViewModel::_doNavigateTo | Discarding viewdef seq ${sequenceNo}, latest is ${latest} ${inputContext}`;
      this.unshownViewIds.push(viewId);
      return;
    }
    const viewContext = createViewContext(viewDefinition.viewContext, inputContext);
    const { pointName, pointLabel, viewName, viewLabel } = viewContext;
    const pushState =
      this.hasNavigated() && this._shouldPushState(this.viewContext, viewContext, navigationContext);
    const title = ViewUtils.formatDocumentTitle(pointName, pointLabel, viewLabel);
    const savedState = pushState ? this.getState() : null;

    const ViewType = this._getViewType(viewContext.pointType);
    const isKept = this.view instanceof ViewType;
    const view = isKept && this.view ? this.view : new ViewType();
    // Comes before anything is cleared: the previous view must still be able to tell its state.
    if (!isKept && this.view) view.initialiseFromPreviousView(this.viewContext, this.view, navigationContext);

    this.releaseViews(viewId);
    this._savePinPaneVisibility();
    this.viewId = viewId;
    this.context = inputContext ?? null;
    this.viewContext = viewContext;
    this.viewClass(viewName ? Constants.CLASS_VIEW_PREFIX + viewName.toLowerCase() : '');
    this._clearView(view, navigationContext);
    const fill = (state?: ViewState | null) =>
      this.fill(view, () =>
        view.processViewDefinition(viewContext, viewDefinition, navigationContext, state),
      );
    // When it fails, the saved state may be what can't be read. An empty one replaces what the view has taken from it.
    const isFilled = fill(previousViewState) || (previousViewState != null && fill({}));
    const isDrawn = this.fill(view, () => this._setView(view));
    // The next view must be drawn anew.
    if (!isDrawn) this.mainContentTemplate(null);
    new OnNavigateMessage(inputContext as InputContext, viewContext, title, pushState, savedState).post();
    if (isFilled && isDrawn) this.feedback.complete();
    else this.feedback.fail(title, 'unreadableDisplay');
  }

  /** A view that fails halfway must not leave the sections of the one before under its own name. */
  private fill(view: ViewBase, process: () => void): boolean {
    try {
      process();
      return true;
    } catch (error) {
      PeloriFunctionalLogger.exception(error, 'ComposerViewModel::processViewDefinition');
      view.mainContent?.clearView();
      return false;
    }
  }

  /** Gives the server's view up. The next navigation starts no history entry. */
  clearView(): void {
    this.feedback.end();
    this.view?.clearView();
    this._savePinPaneVisibility();
    this.releaseViews(null);
    this.viewId = null;
  }

  getState(): ComposerViewModelState {
    const { context, viewContext, view } = this;
    return { context, viewContext, ...(view && { viewState: view.getState() }) };
  }

  restoreState(state: ComposerViewModelState | null): void {
    this._doNavigateTo(state?.context, null, null, state?.viewState);
  }

  hasNavigated(): boolean {
    return this.viewId != null;
  }

  private _getViewType(pointType: string | null | undefined): typeof AssetView | typeof EquipmentView {
    return pointType === Constants.POINT_TYPE_EQUIPMENT ? EquipmentView : AssetView;
  }

  private _clearView(nextView: ViewBase, navigationContext?: NavigationContext | null): void {
    const isFromHomeLink = navigationContext?.type === Constants.NAV_CONTEXT_HOME_LINK;
    if (isFromHomeLink) this.globalViewModels.pinPane.clearView();
    if (this.view !== nextView) {
      this.view?.clearView();
      this.mainContentTemplate(null);
    } else if (isFromHomeLink) nextView.clearView();
  }

  private _setView(view: ViewBase): void {
    this.view = view;
    this.mainContentTemplate(view.mainContent?.VIEW_TEMPLATE_NAME ?? null);
  }

  /** Releases what the server holds for this page but doesn't show any more; it may name two replies alike. */
  private releaseViews(nextViewId: string | null): void {
    for (const viewId of [this.viewId, ...this.unshownViewIds]) {
      if (viewId !== nextViewId) ViewDefinitionProvider.destroyView(viewId);
    }
    this.unshownViewIds = [];
  }

  /** The pane is the operator's choice only where it is offered: beside assets and summaries. */
  private _savePinPaneVisibility(): void {
    const { pointType, visualization } = this.viewContext ?? {};
    const isOffered =
      pointType !== Constants.POINT_TYPE_EQUIPMENT || visualization === Constants.POINT_VISUALIZATION_SUMMARY;
    if (!this.viewContext || !isOffered || !sorvikEnvironmentExists()) return;
    try {
      const isVisible = this.globalViewModels.pinPane.visible.peek();
      CoreStateManager.getInstance().saveState(Constants.PINPANE_DICTIONARY_VISIBLE, String(isVisible));
    } catch (error) {
      PeloriFunctionalLogger.exception(error, 'ComposerViewModel::_savePinPaneVisibility');
    }
  }

  private _shouldPushState(
    previous: ViewContext | null,
    next: ViewContext,
    navigationContext?: NavigationContext | null,
  ): boolean {
    if (navigationContext?.type === Constants.NAV_CONTEXT_BROWSER) return false;
    if (navigationContext?.type === Constants.NAV_CONTEXT_HOME_LINK) return true;
    const isOtherPoint = next.pointName !== previous?.pointName;
    if (this.pushAssetsToHistory) return isOtherPoint || next.pointType !== previous?.pointType;
    const wasEquipment = previous?.pointType === Constants.POINT_TYPE_EQUIPMENT;
    const isEquipment = next.pointType === Constants.POINT_TYPE_EQUIPMENT;
    if (!isEquipment || !wasEquipment) return isEquipment !== wasEquipment;
    return isOtherPoint || next.viewName !== previous?.viewName;
  }
}

function createViewContext(
  definition: ViewDefinitionRecord['viewContext'],
  inputContext: InputContext | undefined,
): ViewContext {
  // A server may name things by numbers.
  const text = (name: keyof ViewContext) => ConvUtil.toString(definition?.[name], null);
  return {
    pointName: text('pointName'),
    pointType: text('pointType')?.toLowerCase() ?? null,
    pointLabel: text('pointLabel'),
    viewName: text('viewName'),
    viewLabel: text('viewLabel'),
    relatedLabel: text('relatedLabel'),
    visualization: text('visualization'),
    inputContext,
    columns: definition?.columns ?? null,
    layout: text('layout'),
  };
}
