import ko from 'knockout';
import { bus } from '#pelori/Bus.ts';
import { Constants } from '#pelori/Constants.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { EquipmentAppOptions } from '#pelori/EquipmentAppOptions.ts';
import { OnNavigateMessage } from '#pelori/PostboxMessages.ts';
import type { ViewDefinitionRecord } from '#pelori/ServerDataProxy.ts';
import type { ComposerViewModelState, InputContext, ViewContext } from '#pelori/StateManager.ts';
import { StringTable } from '#pelori/StringTable.ts';
import { NumberedSequence } from '#pelori/util/NumberedSequence.ts';
import { PeloriFunctionalLogger } from '#pelori/util/PeloriFunctionalLogger.ts';
import { ViewUtils } from '#pelori/util/ViewUtils.ts';
import { ViewDefinitionProvider } from '#pelori/ViewDefinitionProvider.ts';
import { NotificationZoneViewModel } from './NotificationZoneViewModel.ts';

interface MobileHost {
  tryNavigateInternal?(
    context: string,
    options: string,
    navigationContext: string,
    previousViewState: unknown,
  ): unknown;
}

/** Turns navigations into what the page shows. Until there are displays, that is the name of the view. */
export class ComposerViewModel {
  readonly isInDegradedMode = ko.observable(false);
  readonly consoleDegradedErrorMsg = StringTable.translateString('consoledegraded');
  readonly viewTitle = ko.observable('');
  /** What stands around the display, for as long as the page lives. */
  readonly globalViewModels = { notificationZoneViewModel: new NotificationZoneViewModel() };
  /** Every change of point starts a history entry, not only one from or to an equipment. */
  pushAssetsToHistory = false;

  private viewId: string | null = null;
  private context: InputContext | null = null;
  private viewContext: ViewContext | null = null;
  private readonly latestRequest = new NumberedSequence();

  constructor() {
    bus.subscribe<{ viewId: string; viewDef: ViewDefinitionRecord | null }>(
      Constants.TOPIC_VIEW_DEFINITION,
      ({ viewId, viewDef }) =>
        this.processViewDefinition(this.latestRequest.getNext(), viewId, viewDef, undefined),
    );
  }

  /** A mobile app may take the navigation over. */
  navigateTo(
    context?: InputContext | null,
    options?: object | null,
    navigationContext?: NavigationContext | null,
    previousViewState?: object | null,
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
  }

  _doNavigateTo(
    context?: InputContext | null,
    options?: object | null,
    navigationContext?: NavigationContext | null,
    _previousViewState?: object | null,
  ): void {
    const request = context ?? {};
    request.point ||= EquipmentAppOptions.defaultContext;
    const number = this.latestRequest.getNext();
    ViewDefinitionProvider.getViewDefinition({
      context: request,
      viewOptions: options,
      onCompleteCb: (viewId, definition) =>
        this.processViewDefinition(number, viewId, definition, request, navigationContext),
    });
  }

  restoreState(state: ComposerViewModelState | null): void {
    this._doNavigateTo(state?.context, null, null, state?.viewState);
  }

  getState(): ComposerViewModelState {
    return { context: this.context, viewContext: this.viewContext };
  }

  hasNavigated(): boolean {
    return this.viewId != null;
  }

  clearView(): void {
    ViewDefinitionProvider.destroyView(this.viewId);
    this.viewId = null;
  }

  private processViewDefinition(
    number: number,
    viewId: string,
    definition: ViewDefinitionRecord | null,
    inputContext: InputContext | undefined,
    navigationContext?: NavigationContext | null,
  ): void {
    if (!definition) {
      PeloriFunctionalLogger.error(
        () =>
          'ComposerViewModel::processViewDefinition | view definition for context ' +
          `${JSON.stringify(inputContext)} and is null`,
      );
      return;
    }
    if (NumberedSequence.compareWrapped(number, this.latestRequest.getCurrent()) < 0) return;
    const next: ViewContext = { ...definition.viewContext, inputContext };
    next.pointType = next.pointType?.toLowerCase();
    const pushState = this.hasNavigated() && this.startsHistoryEntry(next, navigationContext);
    const title = ViewUtils.formatDocumentTitle(next.pointName, next.pointLabel, next.viewLabel);
    const left = pushState ? this.getState() : null;
    if (this.viewId !== viewId) ViewDefinitionProvider.destroyView(this.viewId);
    this.viewId = viewId;
    this.context = inputContext ?? null;
    this.viewContext = next;
    this.viewTitle(title);
    new OnNavigateMessage(inputContext as InputContext, next, title, pushState, left).post();
  }

  private startsHistoryEntry(next: ViewContext, navigationContext?: NavigationContext | null): boolean {
    if (navigationContext?.type === Constants.NAV_CONTEXT_BROWSER) return false;
    if (navigationContext?.type === Constants.NAV_CONTEXT_HOME_LINK) return true;
    const previous = this.viewContext;
    const isOtherPoint = next.pointName !== previous?.pointName;
    if (this.pushAssetsToHistory) return isOtherPoint || next.pointType !== previous?.pointType;
    const [wasEquipment, isEquipment] = [previous, next].map(
      (view) => view?.pointType === Constants.POINT_TYPE_EQUIPMENT,
    );
    if (!isEquipment || !wasEquipment) return isEquipment !== wasEquipment;
    return isOtherPoint || next.viewName !== previous?.viewName;
  }
}
