import type { NavigateUpLinkViewModel } from './HeaderLinkViewModels.ts';
import type { NavigationListViewModel } from './NavigationListViewModel.ts';

/** The header's way back from an equipment, and to its neighbours in the table it was opened from. */
export class NextPrevButtonSet {
  readonly VIEW_TEMPLATE_NAME = 'kyvNextPrevViewTemplate';

  constructor(
    readonly navigationList: NavigationListViewModel,
    readonly upLink: NavigateUpLinkViewModel,
  ) {}
}
