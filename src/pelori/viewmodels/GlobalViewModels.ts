import { Singleton } from '#core/utils/Singleton.ts';
import { ContentLinksViewModel } from './ContentLinksControl.ts';
import { FilterControlViewModel } from './FilterControl.ts';
import { HeaderItems } from './HeaderItems.ts';
import { HomeLinkViewModel, LogoutLinkViewModel } from './HeaderLinkViewModels.ts';
import { HeaderTitles } from './HeaderTitles.ts';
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
  readonly menuTables = new TabularMenuViewModels();
  readonly notificationZoneViewModel = new NotificationZoneViewModel();

  constructor() {
    super();
    this.headerItems.pushBack(this.contentLinksViewModel);
  }
}
