import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';

export interface NavigationListState {
  listId: string | null;
  currentRowIndex: number;
}

/** The rows of the table from which an equipment was opened, to step through. */
export class NavigationListViewModel {
  readonly visible = ko.observable(false);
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
