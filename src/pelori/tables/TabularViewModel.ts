import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { UpdateInfo, UpdateRow } from '#pelori/data/ServerDataProxy.ts';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { ColumnDefinition, FilterDefinition, SortDefinition, Utils } from '#pelori/data/ViewDefinition.ts';
import { type BusSubscription, bus, type Messages } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import type { TypeSpecificFilter } from '#pelori/page/PostboxMessages.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { ContentViewModelBase, StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { PAGE_SIZES, PaginationViewModel } from './PaginationViewModel.ts';
import { RowViewModel } from './RowViewModel.ts';
import { type SortChangedMessage, SortControlViewModel } from './SortControlViewModel.ts';
import { TabularViewModelBase } from './TabularViewModelBase.ts';

/** What a table finds again when its view is built anew. */
export interface SectionState {
  visible?: boolean;
  sectionVisible?: boolean;
  windowSize?: number;
  offset?: number;
  activeFilters?: string[];
  sort?: { name: string; direction: string } | null;
  activeTagNames?: string[];
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    /** Tag names of the equipment that all tables are limited to; none for all. */
    [Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED]: string[] | undefined;
  }
}

type FilterShortcutMessage = Messages[typeof Constants.TOPIC_FILTER_SHORTCUT];

/** How many rows a table asks for that shows all of them. */
const ALL_ROWS = 1000;

/** A table, a list of cards or a menu: pages, sorts and filters the rows of a server table, and can hold them. */
export class TabularViewModel extends TabularViewModelBase {
  viewContext: ViewContext | null = null;
  /** Tells the receiver of a cell's command where it came from. */
  navigationContext: string = Constants.NAV_CONTEXT_TABULAR_SUMMARY;
  columnDefinition: ColumnDefinition[] = [];
  footerDefinition: ColumnDefinition[] = [];
  /** One for each row of the window. */
  readonly rowViewModels = ko.observableArray<RowViewModel>();
  /** The rows on show are those of another asset. */
  readonly areRowsWithheld = ko.observable(false);
  /** Lives as long as this section. */
  readonly footerViewModel = ko.observable<ContentViewModelBase | null>(null);

  readonly scrollWindowSizes = PAGE_SIZES;
  readonly scrollWindowSizeDefaultIndex = 2;
  /** Also the size that the server wanted at first. */
  readonly offeredWindowSizes = ko.pureComputed(() =>
    [...new Set([...this.scrollWindowSizes, this.scrollWindowSizeDesired()])].sort((a, b) => a - b),
  );
  /** How many rows the last update had. */
  readonly scrollWindowSizeActual = ko.observable(0);
  readonly paginationControl = new PaginationViewModel();
  readonly sortControl = new SortControlViewModel();
  readonly sort = ko.observable<SortDefinition | null>(null);

  filterable = true;
  /** The filters that the server offers for this table, if any. */
  filters: FilterDefinition[] | null = null;
  /** Names of the filters that are on. */
  readonly activeFilters = ko.observableArray<string>();
  /** The equipment of the chosen list; all when empty. */
  readonly activeTagNames = ko.observableArray<string>();
  readonly activeAssets = ko.observableArray<string>();

  readonly tableIsLocked = ko.observable(false);
  lastUpdateId: number | null = null;
  readonly pausable = ko.observable<unknown>(true);
  readonly hideRowCountSelection = ko.observable(false);
  readonly hideRowLock = ko.observable(false);

  /** As the server sent them, to tell those of another part from them. */
  private columnRecords: PagePart['columnDefinition'];
  private isCleared = false;
  private readonly subscriptions: BusSubscription[];

  constructor() {
    super();
    this._scrollWindowSizeDesired(this.scrollWindowSizes[this.scrollWindowSizeDefaultIndex] as number);
    const applySort = ({ caller, newSortName, newDirectionName }: SortChangedMessage) => {
      if (caller === this.sortControl) this._setSort(newSortName, newDirectionName);
    };
    this.subscriptions = [
      bus.subscribe(Constants.EVENT_SELECTION_CHANGED, ({ caller, offset }) => {
        if (caller === this.paginationControl) this.requestServerData(offset);
      }),
      bus.subscribe(Constants.EVENT_SORT_CHANGED, applySort),
      bus.subscribe(Constants.EVENT_DIRECTION_CHANGED, applySort),
      bus.subscribe(Constants.EVENT_SORT_AND_DIRECTION_CHANGED, applySort),
    ];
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
    if (part.initialPageSize != null) {
      this._scrollWindowSizeDesired(ConvUtil.toNumber(part.initialPageSize, this._scrollWindowSizeDesired()));
    }
    this.filterByAsset(viewContext);
    this.isCleared = false;
    for (const name of ['hideRowCountSelection', 'hideRowLock', 'isExpandable'] as const) {
      if (part[name] != null) this[name](ConvUtil.toBool(part[name]));
    }
    this.initFilters();
    this.columnRecords = part.columnDefinition;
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

  initFilters(): void {
    if (!this.filterable) return;
    const shortcut = bus.last(Constants.TOPIC_FILTER_SHORTCUT);
    this.activeTagNames(tagNamesOf(this.viewContext));
    if (shortcut) this._filterShortcut(shortcut, true);
    this.subscriptions.push(
      bus.subscribe(Constants.TOPIC_FILTER_SHORTCUT, (message) => this._filterShortcut(message)),
      bus.subscribe(Constants.TOPIC_FILTER_TYPE_SPECIFIC, (message) =>
        this._typeSpecificFilterChanged(message),
      ),
      bus.subscribe(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, (names) => {
        this.activeTagNames([...(names ?? [])]);
        this.refresh();
      }),
    );
  }

  override getFilters(): FilterDefinition[] | null {
    const active = this.activeFilters.peek();
    for (const filter of this.filters ?? []) filter.state = active.includes(filter.name);
    return this.filters;
  }

  override saveState(stateMap: StateMap): void {
    const sort = this.sort.peek();
    stateMap[Utils.getTableKey(this.context)] = {
      visible: this.isVisible.peek(),
      sectionVisible: this.sectionVisible.peek(),
      windowSize: this._scrollWindowSizeDesired.peek(),
      ...(this.config?.persistOffset !== false && { offset: this.scrollOffset.peek() }),
      activeFilters: [...this.activeFilters.peek()],
      sort: sort && { name: sort.name, direction: sort.direction },
      activeTagNames: [...this.activeTagNames.peek()],
    } satisfies SectionState;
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
    this.context = newPart.context ?? null;
    this.title(titleOf(newPart));
    // What was ticked on the previous display doesn't limit this one.
    this.activeTagNames(this.savedState(stateMap)?.activeTagNames ?? tagNamesOf(viewContext));
    const [previousAsset] = this.activeAssets.peek();
    this.filterByAsset(viewContext);
    if (previousAsset !== this.activeAssets.peek()[0]) this.withholdRows();
    this.refresh();
  }

  /** A section that was cleared asks for nothing, a closed one for no more than the count. */
  override requestServerData(
    offset?: number | null,
    windowSize?: number | null,
    sort?: SortDefinition | null,
  ): void {
    const isOpen = this.isVisible.peek();
    if (this.isCleared || (!isOpen && windowSize !== 0)) {
      log.debug`TabularViewModel::requestServerData | ${() => this.tableIdentifier()} | ignoring request because view is hidden`;
      return;
    }
    if (offset != null) this.scrollOffset(offset);
    if (windowSize) this._scrollWindowSizeDesired(windowSize);
    if (sort?.name && sort.direction) this.sort(new SortDefinition(sort.name, sort.direction));

    const { name: column, direction } = this.sort.peek() ?? {};
    const tagNames = this.activeTagNames.peek();
    this.requestServerDataBase(
      this.scrollOffset.peek(),
      isOpen ? this._scrollWindowSizeDesired.peek() : 0,
      column && direction ? { orderedSorts: [{ column, direction }] } : undefined,
      {
        assets: this.activeAssets.peek(),
        namedFilters: this.activeFilters.peek(),
        ...(tagNames.length > 0 && { tagNames }),
      },
    );
  }

  override onDataUpdate(update: UpdateInfo): void {
    this.whenCellsReady(this.columnDefinition, () => this.applyUpdate(update));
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
    this.tableIsLocked(false);
    this.lastUpdateId = null;
  }

  isPauseEnabled(): boolean {
    return this.pausable() === true;
  }

  /** For a click on a row; true leaves the click its default action. */
  autoLockTable(): true {
    if (!this.hideRowLock.peek()) this.lockTable();
    return true;
  }

  /** Holds the rows as they stand while the operator works on them; old rows can't be held. */
  lockTable(): void {
    if (this.lastUpdateId == null || this.tableIsLocked.peek() || this.isOutdated.peek()) return;
    this.tableIsLocked(true);
    this.setLockedState(Constants.TABLE_LOCK_STATE_LOCKED, this.lastUpdateId);
  }

  unlockTable(): void {
    if (!this.tableIsLocked.peek()) return;
    if (this.isOutdated.peek()) {
      this.reload();
      return;
    }
    this.tableIsLocked(false);
    this.setLockedState(Constants.TABLE_LOCK_STATE_UNLOCKED, 0);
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

  private _typeSpecificFilterChanged(message: Record<string, TypeSpecificFilter[]>): void {
    const names = this._getActiveFiltersForThisTable(message);
    if (!names || isDeepEqual(names, this.activeFilters.peek())) return;
    log.info`TabularViewModel::_typeSpecificFilterChanged | ${this.tableIdentifier()} | new filters: ${names.join(', ')}`;
    this.activeFilters(names);
    this.refresh();
  }

  private _getActiveFiltersForThisTable(message: Record<string, TypeSpecificFilter[]>): string[] | null {
    const filters = message[Utils.getTableKey(this.context)];
    return filters?.length ? filters.map(({ name }) => name) : null;
  }

  /** @param init the section is being set up: its state changes, and no request follows */
  private _filterShortcut({ command }: FilterShortcutMessage, init = false): void {
    const { name, ownerName, isReset, sort, direction } = command;
    if (this.tableId !== null && (ownerName === this.tableId || name === this.tableId)) {
      if (sort) this.sort(new SortDefinition(sort, direction ?? ''));
      if (ownerName === this.tableId && name) this.activeFilters([name]);
      else if (isReset) this.activeFilters([]);
      this.setVisible(true, false);
    } else {
      this.activeFilters([]);
      this.setSectionVisible(!name && !ownerName, false);
    }
    if (!init) this.refresh();
  }

  private _restorePreviousState(stateMap: StateMap | null | undefined, expanded: unknown): void {
    const state = this.savedState(stateMap);
    if (state) {
      if (state.windowSize != null) this._scrollWindowSizeDesired(state.windowSize);
      if (state.offset != null) this.scrollOffset(state.offset);
      if (state.activeFilters && !isDeepEqual(state.activeFilters, this.activeFilters.peek())) {
        this.activeFilters([...state.activeFilters]);
      }
      if (state.sort?.name && state.sort.direction) {
        this.sort(new SortDefinition(state.sort.name, state.sort.direction));
      }
      if (state.activeTagNames) this.activeTagNames([...state.activeTagNames]);
    }
    const isVisible = state?.visible ?? (expanded == null ? null : ConvUtil.toBool(expanded));
    // Without a header to open it by, the content is open.
    if (!this.isExpandable.peek()) this.setVisible(true, false);
    else if (isVisible != null) this.setVisible(isVisible, false);
    if (state?.sectionVisible != null) this.setSectionVisible(state.sectionVisible, false);
  }

  private savedState(stateMap: StateMap | null | undefined): SectionState | null | undefined {
    return stateMap?.[Utils.getTableKey(this.context)] as SectionState | null | undefined;
  }

  private applyUpdate(update: UpdateInfo): void {
    const { isTableLocked, updateId } = update;
    if (isTableLocked != null) this.tableIsLocked(ConvUtil.toBool(isTableLocked));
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
  }

  /** The table has shrunk to less than the pages before this one. */
  private leaveMissingPage(count: number): void {
    const pageSize = this._scrollWindowSizeDesired.peek();
    const lastPage = Math.floor((count - 1) / pageSize) * pageSize;
    if (this.scrollOffset.peek() > lastPage) this.requestServerData(lastPage);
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

  /** Whether the part shows the same columns of the same type of equipment. */
  protected isSameKind(newPart: PagePart): boolean {
    const newContext = newPart.context;
    return (
      this.context != null &&
      newContext != null &&
      this.context.type === newContext.type &&
      isDeepEqual(newPart.columnDefinition, this.columnRecords)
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
    // Nobody waits for an answer about the asset before.
    if (this.isLoadingData.peek()) this.closeCursor();
  }

  private filterByAsset(viewContext: ViewContext | null | undefined): void {
    const { pointName } = viewContext ?? {};
    this.activeAssets(pointName && this.filterable ? [pointName] : []);
  }
}

/** The equipment that a navigation limits its display to; none for all. */
function tagNamesOf(viewContext: ViewContext | null | undefined): string[] {
  return [...((viewContext?.inputContext?.tagNames as string[] | undefined) ?? [])];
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
