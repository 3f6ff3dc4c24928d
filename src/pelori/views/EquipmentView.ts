import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import { NavigateUpLinkViewModel } from '#pelori/header/HeaderLinkViewModels.ts';
import type { TitleItem } from '#pelori/header/HeaderTitles.ts';
import { NavigationListViewModel } from '#pelori/header/NavigationListViewModel.ts';
import { NextPrevButtonSet } from '#pelori/header/NextPrevButtonSet.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import { StateManager } from './StateManager.ts';
import { ViewBase } from './ViewBase.ts';
import type { EquipmentViewState, ViewState } from './ViewState.ts';
import { ViewUtils } from './ViewUtils.ts';

/**
 * The view of an equipment. It remembers the asset or the equipment from which the operator came, and the table whose rows
 * they may step through. Its summary looks like an asset; its details have a header of their own.
 */
export class EquipmentView extends ViewBase {
  readonly navigationList = new NavigationListViewModel();
  readonly upLink = new NavigateUpLinkViewModel();
  readonly headerButtons = new NextPrevButtonSet(this.navigationList, this.upLink);
  filterTitle: TitleItem | null = null;
  equipmentTitle: TitleItem | null = null;
  /** Where the way back leads. */
  previousContext: ViewContext | null = null;
  /** Key of the history entry that holds the previous view's state. */
  previousStorageKey: string | null = null;
  previousViewState: ViewState | null = null;
  /** `previousContext` was set for the view definition that comes next, and not for the one on display. */
  previousContextInitialised = false;
  equipmentContext: ViewContext | null = null;
  /** What the equipment was chosen from: a filter, or a table of related equipment. */
  filterText: string | null = null;

  override clearView(): void {
    super.clearView();
    this.chrome.headerItems.remove(this.headerButtons);
    this._clearHeaderText();
  }

  /** Asks for the next equipment of the list in the view that is on display, such as its trend. */
  override onNavigate(navigationContext: NavigationContext | null | undefined, context: InputContext): void {
    const { viewName } = this.equipmentContext ?? {};
    if (viewName && this.isFromOwnList(navigationContext)) context.view = viewName;
  }

  /** Only a row of a table or of a banner leads back; a banner has no neighbours to step to. */
  override initialiseFromPreviousView(
    previousContext: ViewContext | null,
    previousView: ViewBase,
    navigationContext?: NavigationContext | null,
  ): void {
    const isFromTable = navigationContext?.type === Constants.NAV_CONTEXT_TABULAR_SUMMARY;
    const isFromBanner =
      navigationContext?.type === Constants.NAV_CONTEXT_BANNER &&
      previousContext?.pointType === Constants.POINT_TYPE_ASSET;
    if (!navigationContext || !(isFromTable || isFromBanner)) return;
    if (!hasRow(navigationContext)) {
      log.error`EquipmentView::initialiseFromPreviousView | Cannot initialise view from previous context ${previousContext?.pointName} ${navigationContext}`;
      return;
    }
    this._initFromPreviousView(previousContext, isFromTable ? navigationContext : null);
    this.previousViewState = previousView.getState();
    this.filterText = this.chrome.filterViewModel.currentFilterText();
  }

  override processViewDefinition(
    viewContext: ViewContext,
    viewDefinition: ViewDefinitionRecord,
    navigationContext?: NavigationContext | null,
    previousState?: EquipmentViewState | null,
  ): void {
    this.initPreviousContext(viewContext, navigationContext, previousState);
    this.equipmentContext = viewContext;
    this.previousContextInitialised = false;
    this.chrome.pinPane.initialise(viewContext);
    if (viewContext.visualization === Constants.POINT_VISUALIZATION_SUMMARY) this.showAsSummary(viewContext);
    else this.showAsDetail(viewContext);
    this._initUpLink();
    super.processViewDefinition(viewContext, viewDefinition, navigationContext, previousState);
  }

  override getState(): EquipmentViewState {
    const { previousContext, previousStorageKey, filterText } = this;
    return {
      ...super.getState(),
      previousContext,
      previousStorageKey,
      filterText,
      navigationList: this.navigationList.getState(),
    };
  }

  /**
   * Finds out where the way back leads. Within a list of neighbours it stays as it is. A view that was left for this
   * one has told it already (`initialiseFromPreviousView`). Else it is in the saved state; or a row of a table in
   * this view has led to another equipment, and the one on display becomes the way back. Any other equipment has
   * none.
   */
  private initPreviousContext(
    viewContext: ViewContext,
    navigationContext?: NavigationContext | null,
    previousState?: EquipmentViewState | null,
  ): void {
    const { equipmentContext, navigationList } = this;
    if (this.isFromOwnList(navigationContext) && navigationContext?.rowIndex != null) {
      navigationList.updateIndex(navigationContext.rowIndex);
      // What the first equipment of the list was opened with, besides its name, holds for its neighbours, too.
      viewContext.inputContext = { ...equipmentContext?.inputContext, ...viewContext.inputContext };
      return;
    }
    if (this.previousContextInitialised) return;
    if (previousState) {
      this.previousContext = previousState.previousContext ?? null;
      this.filterText = previousState.filterText ?? null;
      this._retrievePreviousState(previousState.previousStorageKey ?? null);
      navigationList.restoreState(previousState.navigationList ?? null, navigationContext);
      if (this.previousContext) return;
    } else if (navigationContext?.type === Constants.NAV_CONTEXT_TABULAR_SUMMARY) {
      this.previousViewState = this.getState();
      this.filterText = navigationContext.tableTitle ?? null;
      if (!this.filterText) {
        log.error`EquipmentView::processViewDefinition | Related equipment table does not have a title | Table context: ${navigationContext.tableContext}, view context: ${navigationContext.viewContext}`;
      }
      this._initFromPreviousView(equipmentContext, navigationContext);
      return;
    } else if (equipmentContext && equipmentContext.pointName === viewContext.pointName) return;
    this._resetPreviousContext();
    navigationList.reset();
  }

  /** Whether the operator steps through the list that is open here. */
  private isFromOwnList(navigationContext?: NavigationContext | null): boolean {
    return (
      navigationContext?.type === Constants.NAV_CONTEXT_NAVIGATION_LIST &&
      navigationContext.listId != null &&
      navigationContext.listId === this.navigationList.listId
    );
  }

  /** @param row where the list of neighbours starts, if there is to be one */
  private _initFromPreviousView(previousContext: ViewContext | null, row: NavigationContext | null): void {
    this.previousContext = previousContext;
    this.previousStorageKey = StateManager.storageKey;
    if (row && hasRow(row)) {
      this.navigationList.initialise(row.tableCursorId, row.tableUpdateId, row.rowIndex);
    } else this.navigationList.reset();
    this.previousContextInitialised = true;
  }

  private _resetPreviousContext(): void {
    this.previousContext = null;
    this.previousViewState = null;
    this.previousStorageKey = null;
    this.filterText = null;
  }

  /** The station keeps the state of the previous view with its history entry, while it keeps that. */
  private _retrievePreviousState(storageKey: string | null): void {
    if (storageKey && storageKey === this.previousStorageKey) return;
    this.previousStorageKey = null;
    this.previousViewState = null;
    if (!storageKey) return;
    const state = StateManager.retrieveState(storageKey);
    if (!state) {
      log.warn`EquipmentView::_retrievePreviousState | Previous state ${storageKey} has been removed`;
      return;
    }
    if (!('composerViewModel' in state)) return;
    this.previousViewState = state.composerViewModel.viewState ?? null;
    if (this.previousViewState) this.previousStorageKey = storageKey;
  }

  private showAsSummary(viewContext: ViewContext): void {
    const { filterViewModel, treeViewModel } = this.chrome;
    filterViewModel.visible(true);
    filterViewModel.enabled(true);
    treeViewModel.enabled(true);
    this.showPinPaneOrTree(viewContext);
    treeViewModel.assetName(nameOf(viewContext));
    this._clearHeaderText();
    this.filterText = null;
  }

  /** Reads: the equipment, what it was chosen from, where the operator came from. */
  private showAsDetail(viewContext: ViewContext): void {
    const { filterViewModel, headerItems, pinPane, treeViewModel } = this.chrome;
    pinPane.visible(false);
    filterViewModel.visible(false);
    filterViewModel.enabled(false);
    treeViewModel.enabled(false);
    treeViewModel.visible(this.previousContext != null);
    if (this.previousContext) treeViewModel.assetName(nameOf(this.previousContext));
    headerItems.pushFront(this.headerButtons);
    this._initFilterTitle();
    this._initEquipmentTitle(nameOf(viewContext));
  }

  private _initFilterTitle(): void {
    const { headerTitles } = this.chrome;
    if (!this.filterText) {
      if (this.filterTitle) headerTitles.remove(this.filterTitle);
      this.filterTitle = null;
    } else if (this.filterTitle) this.filterTitle.title(this.filterText);
    else this.filterTitle = headerTitles.addToBack(this.filterText);
  }

  private _initEquipmentTitle(name: string): void {
    if (this.equipmentTitle) this.equipmentTitle.title(name);
    else this.equipmentTitle = this.chrome.headerTitles.addToFront(name);
  }

  private _initUpLink(): void {
    const { previousContext, upLink } = this;
    upLink.visible(previousContext != null);
    if (!previousContext) return;
    const { pointName, pointLabel, viewName, viewLabel } = previousContext;
    const title = ViewUtils.formatDocumentTitle(pointName, pointLabel, viewLabel);
    upLink.update(
      { point: pointName ?? undefined, view: viewName ?? undefined },
      this.previousViewState,
      `${StringTable.translateString('returnto')} [${title}]`,
    );
  }

  private _clearHeaderText(): void {
    this.chrome.headerTitles.clear();
    this.filterTitle = null;
    this.equipmentTitle = null;
  }
}

type TableRow = NavigationContext & { tableCursorId: string; tableUpdateId: number; rowIndex: number };

/** The first row and the first update have the number 0. */
function hasRow(context: NavigationContext): context is TableRow {
  return context.tableCursorId != null && context.tableUpdateId != null && context.rowIndex != null;
}

function nameOf({ pointName, pointLabel }: ViewContext): string {
  return ViewUtils.getPointName(pointName, pointLabel) ?? '';
}
