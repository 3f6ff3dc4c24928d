import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { UpdateInfo, UpdateRow } from '#pelori/data/ServerDataProxy.ts';
import {
  ColumnDefinition,
  FilterDefinition,
  type PagePart,
  SortDefinition,
} from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { ContentViewModelBase, StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { FilteredTableViewModel } from './FilteredTableViewModel.ts';
import { lastPageOffset, offerPageSizes, PAGE_SIZES, PaginationViewModel } from './PaginationViewModel.ts';
import { RowViewModel } from './RowViewModel.ts';
import { SortControlViewModel } from './SortControlViewModel.ts';

/** How many rows a table asks for that shows all of them. */
const ALL_ROWS = 1000;

/** A table, a list of cards or a menu: shows the rows page by page, and can hold them. */
export class TabularViewModel extends FilteredTableViewModel {
  /** Tells the receiver of a cell's command where it came from. */
  navigationContext: string = Constants.NAV_CONTEXT_TABULAR_SUMMARY;
  footerDefinition: ColumnDefinition[] = [];
  /** One for each row of the window. */
  readonly rowViewModels = ko.observableArray<RowViewModel>();
  /** The rows on show are those of another asset. */
  readonly areRowsWithheld = ko.observable(false);
  /** Lives as long as this section. */
  readonly footerViewModel = ko.observable<ContentViewModelBase | null>(null);

  readonly scrollWindowSizes = PAGE_SIZES;
  readonly scrollWindowSizeDefaultIndex = 2;
  /** The sizes to choose from; the present one may be the server's own. */
  readonly offeredWindowSizes = ko.pureComputed(() => offerPageSizes(this.scrollWindowSizeDesired()));
  /** How many rows the last update had. */
  readonly scrollWindowSizeActual = ko.observable(0);
  readonly paginationControl = new PaginationViewModel();
  readonly sortControl = new SortControlViewModel();

  readonly tableIsLocked = ko.observable(false);
  /** The rows that are to be held are still to come. */
  private isLockDue = false;
  lastUpdateId: number | null = null;
  readonly pausable = ko.observable<unknown>(true);
  readonly hideRowCountSelection = ko.observable(false);
  readonly hideRowLock = ko.observable(false);

  /** What the server says of the table: a part that says otherwise needs a section of its own. */
  private tableDefinition: PagePart = {};

  constructor() {
    super();
    this._scrollWindowSizeDesired(this.scrollWindowSizes[this.scrollWindowSizeDefaultIndex]);
    this.subscriptions.push(
      this.paginationControl.subscribe((offset) => this.requestServerData(offset)),
      ...this.sortControl.subscribe(({ newSortName, newDirectionName }) =>
        this._setSort(newSortName, newDirectionName),
      ),
    );
  }

  /** Changes only the section's state, until one request at the end asks for the rows. */
  override initialise(
    part: PagePart | null,
    stateMap?: StateMap | null,
    viewContext: ViewContext | null = null,
  ): void {
    if (!part) {
      log.error`TabularViewModel::initialise | table definition is null`;
      return;
    }
    this.viewContext = viewContext;
    this.title(titleOf(part));
    this.tableId = ConvUtil.toString(part.name, null);
    this.filterable = ConvUtil.toBool(part.filterable, true);
    this.filters = part.configuredFilters?.map((record) => new FilterDefinition(record)) ?? null;
    this.context = part.context ?? null;
    const pageSize = ConvUtil.toNumber(part.initialPageSize);
    if (pageSize > 0) this._scrollWindowSizeDesired(pageSize);
    this.filterByAsset(viewContext);
    this.isCleared = false;
    for (const name of ['hideRowCountSelection', 'hideRowLock', 'isExpandable'] as const) {
      if (part[name] != null) this[name](ConvUtil.toBool(part[name]));
    }
    this.initFilters();
    this.tableDefinition = tableOf(part);
    this.columnDefinition = toColumns(part);
    this.footerDefinition = toColumns(part.footer);
    const { column, direction } = part.defaultSort ?? {};
    if (column) this.sort(new SortDefinition(column, direction ?? ''));
    this.paginationControl.initialise(this.scrollOffset, this.scrollWindowSizeDesired, this.totalRows);
    this.sortControl.initialise(this.columnDefinition, this.sort);
    this._restorePreviousState(stateMap, part.expanded);
    if (part.pausable !== undefined) this.pausable(part.pausable);

    if (!this.config?.autoSubscribe) return;
    if (this.config.getAllRows && this.isVisible()) this.requestServerData(0, ALL_ROWS);
    else this.refresh();
  }

  override destroy(): void {
    this.dispose();
  }

  dispose(): void {
    this.footerViewModel()?.destroy();
    this.footerViewModel(null);
    this.clearTable();
    for (const subscription of this.subscriptions.splice(0)) subscription.dispose();
  }

  /** The open tables of an asset follow the operator to the next one. */
  override canUpdateDefinition(newPart: PagePart): boolean {
    return (
      this.viewContext?.pointType === Constants.POINT_TYPE_ASSET &&
      this.isVisible.peek() &&
      this.isSameKind(newPart)
    );
  }

  override updateDefinition(
    newPart: PagePart,
    stateMap?: StateMap | null,
    viewContext?: ViewContext | null,
  ): void {
    const { tableId } = this;
    const [previousAsset] = this.activeAssets.peek();
    this.tableId = ConvUtil.toString(newPart.name, tableId);
    this.context = newPart.context ?? null;
    this.title(titleOf(newPart));
    // What was ticked on the previous display doesn't limit this one.
    this.activeTagNames(this.tagNamesOf(viewContext));
    this.filterByAsset(viewContext);
    if (this.tableId !== tableId) {
      this.closeCursor();
      this.scrollOffset(0);
      this.withholdRows();
    } else if (this.activeAssets.peek()[0] !== previousAsset) this.withholdRows();
    this._restorePreviousState(stateMap);
    this.refresh();
  }

  override onDataUpdate(update: UpdateInfo): void {
    this.whenCellsReady(() => this.applyUpdate(update));
  }

  /** Reuses the rows by their position in the window; only a change of their number reaches the list's observers. */
  updateRowViewModels(rows: readonly UpdateRow[], updateId: number | null): void {
    const rowViewModels = this.rowViewModels.peek();
    const missing = rows.length - rowViewModels.length;
    if (missing < 0) this._removeRows(-missing);
    while (rowViewModels.length < rows.length) rowViewModels.push(new RowViewModel(this.columnDefinition));
    for (const [position, row] of rows.entries()) {
      const isComplete = ConvUtil.toBool(row.completeData);
      rowViewModels[position]?.onDataUpdate(row, isComplete, this.rowContext(row, updateId));
    }
    // The values are there already, so each new row is drawn once.
    if (missing > 0) this.rowViewModels.valueHasMutated();
  }

  clearTable(): void {
    log.info`TabularViewModel::clearTable | ${() => this.tableIdentifier()}`;
    this._removeRows();
    this.updateTotalRows(0);
    this.scrollWindowSizeActual(0);
    this.destroyCursor();
    this.isCleared = true;
  }

  reopenTable(): void {
    log.info`TabularViewModel::reopenTable | ${() => this.tableIdentifier()}`;
    this.isCleared = false;
    if (this.isVisible.peek()) this.requestServerData();
  }

  /** The next cursor holds no rows. */
  protected override closeCursor(): void {
    super.closeCursor();
    this.isLockDue = false;
    this.tableIsLocked(false);
    this.lastUpdateId = null;
  }

  isPauseEnabled(): boolean {
    return this.pausable() === true;
  }

  /** For a click on a row; true leaves the click its default action. */
  autoLockTable(): true {
    // Other rows may be about to take the place of the one that was clicked.
    if (!this.hideRowLock.peek() && !this.isLoadingData.peek()) this.lockTable();
    return true;
  }

  /** Holds the rows while the operator works on them: those on show, or those that are on their way. */
  lockTable(): void {
    if (this.tableIsLocked.peek()) return;
    if (this.isLoadingData.peek()) {
      this.isLockDue = true;
      this.tableIsLocked(true);
    } else if (this.lastUpdateId != null && !this.isOutdated.peek()) {
      this.tableIsLocked(true);
      this.setLockedState(Constants.TABLE_LOCK_STATE_LOCKED, this.lastUpdateId);
    }
  }

  unlockTable(): void {
    if (!this.tableIsLocked.peek()) return;
    if (this.isLockDue) {
      this.isLockDue = false;
      this.tableIsLocked(false);
    } else if (this.isOutdated.peek()) this.reload();
    else {
      this.tableIsLocked(false);
      this.setLockedState(Constants.TABLE_LOCK_STATE_UNLOCKED, 0);
    }
  }

  toggleLock(): void {
    if (this.tableIsLocked.peek()) this.unlockTable();
    else this.lockTable();
  }

  /** The visible columns with their positions among all. */
  getVisibleColumnDefinition(): (ColumnDefinition & { originalIndex: number })[] {
    return this.columnDefinition
      .map((column, originalIndex) => Object.assign(column, { originalIndex }))
      .filter(({ visible }) => visible);
  }

  _columnIndexToName(index: number): string | undefined {
    return this.columnDefinition[index]?.name;
  }

  _columnNameToIndex(columnName: string): number {
    const index = this.columnDefinition.findIndex(({ name }) => name === columnName);
    if (index < 0) {
      log.error`TabularViewModel::_columnNameToIndex | ${this.tableIdentifier()} | could not find column name ${columnName}`;
    }
    return index;
  }

  override updateTotalRows(count: number): void {
    super.updateTotalRows(count);
    this.titleInfo(`(${count})`);
  }

  /** Takes so many rows from the end, or all. */
  private _removeRows(count = this.rowViewModels.peek().length): void {
    const remaining = Math.max(this.rowViewModels.peek().length - count, 0);
    for (const row of this.rowViewModels.splice(remaining)) row.dispose();
  }

  private _setSort(columnName?: string | null, direction?: string | null): void {
    const current = this.sort.peek();
    const sort = new SortDefinition(columnName ?? current?.name ?? '', direction ?? current?.direction ?? '');
    this.requestServerData(null, null, sort);
  }

  private applyUpdate(update: UpdateInfo): void {
    const { isTableLocked, updateId } = update;
    if (isTableLocked != null && !this.isLockDue) this.tableIsLocked(ConvUtil.toBool(isTableLocked));
    if (updateId != null) this.lastUpdateId = updateId;
    const rows = update.rows ?? [];
    const count = ConvUtil.toNumber(update.totalRows);
    if (rows.length === 0 && count > 0) {
      this.leaveMissingPage(count);
      return;
    }
    this.areRowsWithheld(false);
    this.scrollOffset(ConvUtil.toNumber(rows[0]?.index));
    this.scrollWindowSizeActual(rows.length);
    this.updateRowViewModels(rows, updateId ?? null);
    if (!this.isLockDue || this.isLoadingData.peek()) return;
    this.isLockDue = false;
    this.tableIsLocked(false);
    this.lockTable();
  }

  /** The table has shrunk to less than the pages before this one. */
  private leaveMissingPage(count: number): void {
    const lastPage = lastPageOffset(count, this._scrollWindowSizeDesired.peek());
    // Rows on show may be from another page than the one that was asked for.
    const askedOffset = this.tableCursorProvider.lastRequest?.offset ?? 0;
    if (Math.max(this.scrollOffset.peek(), askedOffset) > lastPage) this.requestServerData(lastPage);
    else this.loseTrack();
  }

  /** After a refusal, or without an answer, another cursor goes on with live rows. */
  private setLockedState(state: number, updateId: number): void {
    this.ask((onCompleteCb) =>
      this.tableCursorProvider.setTableLockedState({
        updateId,
        state,
        onCompleteCb: (update) => (update ? onCompleteCb(update) : this.reload()),
      }),
    );
  }

  /** Whether the part says the same of its table, and is about the same type of equipment. */
  protected isSameKind(newPart: PagePart): boolean {
    const newContext = newPart.context;
    return (
      this.context != null &&
      newContext != null &&
      this.context.type === newContext.type &&
      isDeepEqual(tableOf(newPart), this.tableDefinition)
    );
  }

  private rowContext({ index }: UpdateRow, tableUpdateId: number | null): NavigationContext {
    return {
      type: this.navigationContext,
      viewContext: this.viewContext,
      tableContext: this.context,
      tableCursorId: this.tableCursorProvider.cursorId,
      tableUpdateId,
      tableTitle: this.title.peek(),
      rowIndex: ConvUtil.toNumber(index, -1),
    };
  }

  /** The rows of one asset must not stand under the name of another until the server answers. */
  private withholdRows(): void {
    this.areRowsWithheld(true);
    this.titleInfo('');
    this.lastUpdateTime(null);
    // The answer that is still to come would bring the rows of the asset before.
    if (this.isLoadingData.peek()) this.closeCursor();
  }
}

/** A part without what names and places its section: that may change while a section is kept. */
function tableOf({
  name,
  context,
  labelPrefix,
  label,
  labelSuffix,
  footer,
  expanded,
  totalRows,
  column,
  order,
  height,
  columnSpan,
  ...table
}: PagePart): PagePart {
  return table;
}

function titleOf({ labelPrefix, label, labelSuffix }: PagePart): string {
  return [labelPrefix, label, labelSuffix]
    .map((text) => ConvUtil.toString(text))
    .join(' ')
    .trim();
}

function toColumns(definition: PagePart | null | undefined): ColumnDefinition[] {
  const records = definition?.columnDefinition ?? [];
  return records.map((record) => new ColumnDefinition(record));
}
