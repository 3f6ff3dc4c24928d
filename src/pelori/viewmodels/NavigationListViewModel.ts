import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { LinkViewModel } from './LinkViewModel.ts';

export interface NavigationListState {
  listId: string | null;
  currentRowIndex: number;
}

/** The rows of the table from which an equipment was opened, to step through. */
export class NavigationListViewModel {
  readonly visible = ko.observable(false);
  readonly previous = new LinkViewModel();
  readonly next = new LinkViewModel();
  readonly visibleNavList = ko.observableArray<LinkViewModel>();
  readonly enablePrevious = ko.pureComputed(() => this.previous.description() !== '');
  readonly enableNext = ko.pureComputed(() => this.next.description() !== '');
  readonly enableNavList = ko.pureComputed(() => this.visibleNavList().length > 0);
  listId: string | null = null;
  currentRowIndex = -1;

  initialise(_tableCursorId: string, _updateId: number, _rowIndex: number): void {}

  updateIndex(_rowIndex: number): void {}

  reset(hideList = true): void {
    if (hideList) this.visible(false);
    this.listId = null;
    this.currentRowIndex = -1;
  }

  getState(): NavigationListState {
    return { listId: this.listId, currentRowIndex: this.currentRowIndex };
  }

  restoreState(_state: NavigationListState | null, _navigationContext?: NavigationContext | null): void {}
}
