import { Constants } from '#pelori/Constants.ts';
import { MainContentViewModelBase } from './MainContentViewModelBase.ts';

/** The page's menus: tables that nothing draws, kept for as long as the page lives. */
export class TabularMenuViewModels extends MainContentViewModelBase {
  override readonly pagePartFilter = [Constants.VISUALIZATION_MENU];
  override readonly persistentMainContent = true;
}
