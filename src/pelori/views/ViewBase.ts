import { CoreStateManager } from '#core/interop/StateManager.ts';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { DetailSummaryViewModel } from '#pelori/content/DetailSummaryViewModel.ts';
import { LinearMainContentViewModel } from '#pelori/content/LinearMainContentViewModel.ts';
import type { MainContentViewModelBase } from '#pelori/content/MainContentViewModelBase.ts';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import { ContentLinksDefinition } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { InputContext, ViewContext } from '#pelori/page/ViewContext.ts';
import { GlobalViewModels } from './GlobalViewModels.ts';
import type { ViewState } from './ViewState.ts';

/** What the composer shows for one kind of point: owns the display and sets up what stands around it. */
export class ViewBase {
  mainContent: MainContentViewModelBase | null = null;
  protected readonly chrome = GlobalViewModels.getInstance();

  clearView(): void {
    this.mainContent?.clearView();
    this.chrome.filterViewModel.removeAllFilterParts();
  }

  /** Called on a new view that replaces one of another kind, which still stands. */
  initialiseFromPreviousView(
    _previousContext: ViewContext | null,
    _previousView: ViewBase,
    _navigationContext?: NavigationContext | null,
  ): void {}

  processViewDefinition(
    viewContext: ViewContext,
    viewDefinition: ViewDefinitionRecord,
    _navigationContext?: NavigationContext | null,
    previousState?: ViewState | null,
  ): void {
    const { contentLinksViewModel, menuTables, pinPane, homeLink } = this.chrome;
    contentLinksViewModel.processItems(new ContentLinksDefinition(viewDefinition.contentLinks));
    // The menus come first: they give the parts their final types.
    menuTables.processViewDefinition(viewDefinition, null, viewContext);
    const mainContent = this._createMainContent(this._getMainContentType(viewDefinition));
    mainContent.processViewDefinition(viewDefinition, previousState?.mainContentState, viewContext);
    pinPane.restoreState(previousState?.pinPane ?? null);
    if (!homeLink.getTooltip()) {
      const [returnTo, rootAsset, allEquipment] = (['returnto', 'rootasset', 'allequipment'] as const).map(
        (key) => StringTable.translateString(key),
      );
      homeLink.setTooltip(`${returnTo} [${rootAsset} : ${allEquipment}]`);
    }
  }

  getState(): ViewState {
    return {
      ...(this.mainContent && { mainContentState: this.mainContent.getState() }),
      pinPane: this.chrome.pinPane.getState(),
    };
  }

  /** Called before a navigation is sent to the server; may change what it asks for. */
  onNavigate(_navigationContext: NavigationContext | null | undefined, _context: InputContext): void {}

  private _getMainContentType({ pageParts }: ViewDefinitionRecord): new () => MainContentViewModelBase {
    const isDetail = pageParts?.some(({ type }) => type === 'parameters' || type === 'notificationList');
    return isDetail ? DetailSummaryViewModel : LinearMainContentViewModel;
  }

  private _createMainContent(ClassType: new () => MainContentViewModelBase): MainContentViewModelBase {
    if (this.mainContent?.constructor === ClassType) return this.mainContent;
    this.mainContent?.clearView();
    this.mainContent = new ClassType();
    return this.mainContent;
  }

  /** The asset drop-down and the pinned pane offer the same, so only one of them is there. */
  protected showPinPaneOrTree({ pointName }: ViewContext): void {
    const state = CoreStateManager.getInstance().getState(Constants.PINPANE_DICTIONARY_VISIBLE);
    const isPinned = ConvUtil.toBool(state);
    this.chrome.pinPane.visible(isPinned);
    this.chrome.pinPane.followDisplay(pointName);
    this.chrome.treeViewModel.visible(!isPinned);
  }
}
