import { Singleton } from '#core/utils/Singleton.ts';
import { ContentLinksViewModel } from '#pelori/header/ContentLinksViewModel.ts';
import { FilterControlViewModel } from '#pelori/header/FilterControlViewModel.ts';
import { HeaderItems } from '#pelori/header/HeaderItems.ts';
import { HomeLinkViewModel, LogoutLinkViewModel } from '#pelori/header/HeaderLinkViewModels.ts';
import { HeaderTitles } from '#pelori/header/HeaderTitles.ts';
import { TreeViewModel } from '#pelori/header/TreeViewModel.ts';
import { AssetTreeViewModelView } from '#pelori/lists/AssetTreeViewModelView.ts';
import { ListDialogViewModel } from '#pelori/lists/ListDialogViewModel.ts';
import { PinPaneViewModel } from '#pelori/lists/PinPaneViewModel.ts';
import { TabularMenuViewModels } from '#pelori/lists/TabularMenuViewModels.ts';
import { NotificationZoneViewModel } from '#pelori/notices/NotificationZoneViewModel.ts';

/** What stands around the display: one of each for as long as the page lives. The views set it up for each display. */
export class GlobalViewModels extends Singleton {
  readonly homeLink = new HomeLinkViewModel();
  readonly logoutLink = new LogoutLinkViewModel();
  /** The header's asset drop-down. */
  readonly treeViewModel = new TreeViewModel();
  readonly filterViewModel = new FilterControlViewModel();
  readonly contentLinksViewModel = new ContentLinksViewModel();
  readonly headerTitles = new HeaderTitles();
  readonly headerItems = new HeaderItems();
  readonly pinPane = new PinPaneViewModel();
  readonly listDialog = new ListDialogViewModel();
  readonly menuTables = new TabularMenuViewModels();
  readonly assetTree = new AssetTreeViewModelView();
  readonly notificationZoneViewModel = new NotificationZoneViewModel();

  constructor() {
    super();
    this.headerItems.pushBack(this.contentLinksViewModel);
  }
}
