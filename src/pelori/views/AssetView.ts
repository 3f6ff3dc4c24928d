import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { ViewDefinitionRecord } from '#pelori/data/ServerDataProxy.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { ViewBase } from './ViewBase.ts';
import type { ViewState } from './ViewState.ts';
import { ViewUtils } from './ViewUtils.ts';

/** The view of an asset, and of every other point that is no equipment. */
export class AssetView extends ViewBase {
  override processViewDefinition(
    viewContext: ViewContext,
    viewDefinition: ViewDefinitionRecord,
    navigationContext?: NavigationContext | null,
    previousState?: ViewState | null,
  ): void {
    const { pinPane, filterViewModel, treeViewModel } = this.chrome;
    pinPane.initialise(viewContext);
    filterViewModel.enabled(true);
    filterViewModel.visible(true);
    treeViewModel.enabled(true);
    this.showPinPaneOrTree(viewContext);
    treeViewModel.assetName(ViewUtils.getPointName(viewContext.pointName, viewContext.pointLabel) ?? '');
    super.processViewDefinition(viewContext, viewDefinition, navigationContext, previousState);
  }

  findContent(context: object | null | undefined): ContentViewModelBase | null {
    return this.mainContent?.findContent(context) ?? null;
  }
}
