import type { NavigationListState } from '#pelori/header/NavigationListViewModel.ts';
import type { PinPaneState } from '#pelori/lists/PinPaneViewModel.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';

/** What a view wants to find again when it is built anew. It is kept as JSON. */
export interface ViewState {
  mainContentState?: StateMap;
  pinPane?: PinPaneState | null;
}

/** An equipment's view also remembers the way back. */
export interface EquipmentViewState extends ViewState {
  previousContext?: ViewContext | null;
  /** Key of the history entry that holds the previous view's state. */
  previousStorageKey?: string | null;
  filterText?: string | null;
  navigationList?: NavigationListState | null;
}
