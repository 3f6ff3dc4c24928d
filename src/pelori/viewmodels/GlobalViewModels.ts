import { Singleton } from '#core/utils/Singleton.ts';
import { AssetTreeViewModelView } from './AssetTreeViewModel.ts';
import { ContentLinksViewModel } from './ContentLinksControl.ts';
import { FilterControlViewModel } from './FilterControl.ts';
import { HeaderItems } from './HeaderItems.ts';
import { HomeLinkViewModel, LogoutLinkViewModel } from './HeaderLinkViewModels.ts';
import { HeaderTitles } from './HeaderTitles.ts';
import { ListDialogViewModel } from './ListDialogViewModel.ts';
import { NotificationZoneViewModel } from './NotificationZoneViewModel.ts';
import { PinPaneViewModel } from './PinPaneViewModel.ts';
import { TabularMenuViewModels } from './TabularMenuViewModels.ts';
import { TreeViewModel } from './TreeViewModel.ts';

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
