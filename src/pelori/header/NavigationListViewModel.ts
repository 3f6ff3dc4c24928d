import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import { NavigationListProvider } from '#pelori/data/NavigationListProvider.ts';
import type { NavigationListData } from '#pelori/data/ServerDataProxy.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { LinkViewModel } from './LinkViewModel.ts';

export interface NavigationListState {
  listId: string | null;
  currentRowIndex: number;
  /** Tells which list was on its way when its display was left. */
  source?: string;
}

/**
 * The rows of the table from which an equipment was opened, frozen as they stood, to step through. The server keeps the
 * list; here is a window of it around the current row:
 *
 *     all rows     0 ──────────────────────────────────────── totalRows
 *     items               offset ├── WINDOW_SIZE ──────┤
 *     the menu                        ├─── ● ───┤   MENU_SIZE on either side of currentRowIndex
 *
 * When the menu comes near an end of the window, the server is asked for the next one.
 */
export class NavigationListViewModel {
  static readonly WINDOW_SIZE = 60;
  /** How many entries the menu offers on either side of the current one. */
  static readonly MENU_SIZE = 5;

  readonly visible = ko.observable(false);
  listId: string | null = null;
  /** Row of the first item; null without items. */
  offset: number | null = null;
  /** Rows of the whole list. */
  totalRows = 0;
  items: LinkViewModel[] = [];
  /** Position among the items; -1 for none. */
  currentItemIndex = -1;
  /** Row in the whole list, also while its window is on its way; -1 for none. */
  currentRowIndex = -1;

  readonly previous = new LinkViewModel();
  readonly next = new LinkViewModel();
  /** What the menu offers. */
  readonly visibleNavList = ko.observableArray<LinkViewModel>();
  readonly enableNavList = ko.pureComputed(() => this.visibleNavList().length > 0);
  readonly enablePrevious = ko.pureComputed(() => this.previous.description() !== '');
  readonly enableNext = ko.pureComputed(() => this.next.description() !== '');

  /** Counts the lists that were held here: a reply about an earlier one comes too late. */
  private generation = 0;
  /** From which rows the list was made. */
  private source: string | null = null;

  /** Opens the list of a table's rows as they stood at one of its updates. */
  initialise(tableCursorId: string, updateId: number, rowIndex: number): void {
    this.reset();
    this.source = `${tableCursorId} ${updateId}`;
    this.currentRowIndex = rowIndex;
    const { generation } = this;
    NavigationListProvider.createNavigationList({
      tableCursorId,
      updateId,
      ...this._computeWindow(rowIndex),
      onCompleteCb: (listId, data) => {
        if (generation === this.generation) this._onListCreated(listId, data, rowIndex);
      },
    });
  }

  /** Makes another row the current one, and asks for the rows around it when the window ends nearby. */
  updateIndex(rowIndex: number): void {
    this._updateCurrentIndex(rowIndex);
    this._updateItems();
    const { currentItemIndex: index, items, offset, totalRows } = this;
    if (index < 0 || offset === null) return;
    const margin = 2 * NavigationListViewModel.MENU_SIZE;
    const isNearEnd = index >= items.length - margin && offset + items.length < totalRows;
    if (index >= margin && !isNearEnd) return;
    if (this._computeWindow(rowIndex).offset === offset) return;
    this.requestWindow(rowIndex, (data) => this._onDataUpdate(data));
  }

  reset(hideList = true): void {
    this.generation++;
    this.source = null;
    if (hideList) this.visible(false);
    this.listId = null;
    this.offset = null;
    this.totalRows = 0;
    this._clearItems();
  }

  getState(): NavigationListState {
    const { listId, currentRowIndex, source } = this;
    return { listId, currentRowIndex, ...(listId === null && source !== null && { source }) };
  }

  /** @param navigationContext may name another row */
  restoreState(state: NavigationListState | null, navigationContext?: NavigationContext | null): void {
    const { currentRowIndex, source } = state ?? {};
    const isSameList = source !== undefined && source === this.source;
    // It may still be on its way.
    if (isSameList && this.listId === null) return;
    const listId = isSameList ? this.listId : state?.listId;
    if (typeof listId !== 'string' || currentRowIndex == null) {
      this.reset();
      return;
    }
    const rowIndex = navigationContext?.rowIndex ?? currentRowIndex;
    if (listId === this.listId && this.items[rowIndex - (this.offset ?? 0)]) {
      this.updateIndex(rowIndex);
      return;
    }
    this.reset(false);
    this.listId = listId;
    this.currentRowIndex = rowIndex;
    this.requestWindow(rowIndex, (data) => this._onListReopened(data, rowIndex));
  }

  private _computeWindow(rowIndex: number): { offset: number; windowSize: number } {
    const windowSize = NavigationListViewModel.WINDOW_SIZE;
    return { offset: Math.max(rowIndex - windowSize / 2, 0), windowSize };
  }

  private _onListCreated(listId: string, data: NavigationListData | null, rowIndex: number): void {
    if (!data) {
      log.error`NavigationListViewModel::_onListCreated | No data`;
      return;
    }
    this.listId = listId;
    this._processDataUpdate(data, rowIndex);
    this.visible(true);
  }

  private _onListReopened(data: NavigationListData | null, rowIndex: number): void {
    if (!data) {
      log.error`NavigationListViewModel::_onListReopened | No data`;
      this.reset();
      return;
    }
    this._processDataUpdate(data, rowIndex);
    this.visible(true);
  }

  private _onDataUpdate(data: NavigationListData | null): void {
    if (data) this._processDataUpdate(data, this.currentRowIndex);
    else log.error`NavigationListViewModel::_onDataUpdate | No data`;
  }

  private _processDataUpdate(data: NavigationListData, currentRowIndex: number): void {
    const offset = ConvUtil.toNumber(data.offset);
    this.offset = offset;
    this.totalRows = ConvUtil.toNumber(data.totalRows);
    const entries = Array.isArray(data.entries) ? data.entries : [];
    this.items = entries.map((entry, position) => {
      const link = new LinkViewModel();
      link.onDataUpdate(entry, {
        type: Constants.NAV_CONTEXT_NAVIGATION_LIST,
        rowIndex: offset + position,
        listId: this.listId ?? undefined,
      });
      return link;
    });
    this._updateCurrentIndex(currentRowIndex);
    this._updateItems();
  }

  private _updateCurrentIndex(rowIndex: number): void {
    const index = rowIndex - (this.offset ?? 0);
    const isHeld = this.items[index] !== undefined;
    if (!isHeld) {
      log.error`NavigationListViewModel::_updateCurrentIndex | Row ${rowIndex} is not among the ${this.items.length} from ${this.offset}`;
    }
    this.currentItemIndex = isHeld ? index : -1;
    this.currentRowIndex = isHeld ? rowIndex : -1;
  }

  /** Near the ends of the window the menu has as many entries as elsewhere. */
  private _updateItems(): void {
    const { currentItemIndex: index, items } = this;
    if (index < 0) {
      this._clearVisibleItems();
      return;
    }
    const size = 2 * NavigationListViewModel.MENU_SIZE + 1;
    const first = Math.max(Math.min(index - NavigationListViewModel.MENU_SIZE, items.length - size), 0);
    const visible = items.slice(first, first + size);
    for (const item of visible) item.isCurrent(item === items[index]);
    this.visibleNavList(visible);
    showNeighbour(this.previous, items[index - 1]);
    showNeighbour(this.next, items[index + 1]);
  }

  private _clearItems(): void {
    this.currentItemIndex = -1;
    this.currentRowIndex = -1;
    this.items = [];
    this._clearVisibleItems();
  }

  private _clearVisibleItems(): void {
    this.visibleNavList([]);
    this.previous.reset();
    this.next.reset();
  }

  private requestWindow(rowIndex: number, onReply: (data: NavigationListData | null) => void): void {
    const { generation, listId } = this;
    if (listId === null) return;
    NavigationListProvider.getNavigationListData({
      listId,
      ...this._computeWindow(rowIndex),
      onCompleteCb: (data) => {
        if (generation === this.generation) onReply(data);
      },
    });
  }
}

function showNeighbour(link: LinkViewModel, neighbour: LinkViewModel | undefined): void {
  if (!neighbour) {
    link.reset();
    return;
  }
  neighbour.copyTo(link);
  link.description(`${StringTable.translateString('disp')} [${neighbour.label.peek()}]`);
}
