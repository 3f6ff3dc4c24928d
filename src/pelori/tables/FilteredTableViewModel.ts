import ko from 'knockout';
import { type FilterDefinition, SortDefinition, Utils } from '#pelori/data/ViewDefinition.ts';
import { type BusSubscription, bus, type Messages } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import type { TypeSpecificFilter } from '#pelori/page/PostboxMessages.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { COUNT_ONLY, TabularViewModelBase } from './TabularViewModelBase.ts';

/** What a table finds again when its view is built anew. */
export interface SectionState {
  visible?: boolean | null;
  sectionVisible?: boolean | null;
  windowSize?: number;
  offset?: number | null;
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

/**
 * Knows what the operator wants to see of a table: filters, sort, page, and whether it is open. Asks the server for that,
 * and keeps it in the display's saved state.
 */
export abstract class FilteredTableViewModel extends TabularViewModelBase {
  viewContext: ViewContext | null = null;
  readonly sort = ko.observable<SortDefinition | null>(null);

  filterable = true;
  /** The filters that the server offers for this table, if any. */
  filters: FilterDefinition[] | null = null;
  /** Names of the filters that are on. */
  readonly activeFilters = ko.observableArray<string>();
  /** The equipment of the chosen list; all when empty. */
  readonly activeTagNames = ko.observableArray<string>();
  readonly activeAssets = ko.observableArray<string>();

  /** The section asks for nothing until it is opened again. */
  protected isCleared = false;
  /** What the section hears of on the page's bus, until it is disposed. */
  protected readonly subscriptions: BusSubscription[] = [];

  /** A closed section asks for no more than the count. */
  override requestServerData(
    offset?: number | null,
    windowSize?: number | null,
    sort?: SortDefinition | null,
  ): void {
    const isOpen = this.isVisible.peek();
    if (this.isCleared || (!isOpen && windowSize !== COUNT_ONLY)) {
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
      isOpen ? this._scrollWindowSizeDesired.peek() : COUNT_ONLY,
      column && direction ? { orderedSorts: [{ column, direction }] } : undefined,
      {
        assets: this.activeAssets.peek(),
        namedFilters: this.activeFilters.peek(),
        ...(tagNames.length > 0 && { tagNames }),
      },
    );
  }

  initFilters(): void {
    if (!this.filterable) return;
    const shortcut = bus.last(Constants.TOPIC_FILTER_SHORTCUT);
    this.activeTagNames(this.tagNamesOf(this.viewContext));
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
    return this.filterable ? this.filters : null;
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

  /** @param expanded whether the content is open when nothing was saved */
  protected _restorePreviousState(stateMap: StateMap | null | undefined, expanded?: unknown): void {
    const state = readState(stateMap?.[Utils.getTableKey(this.context)]);
    if (state) {
      if (state.windowSize != null) this._scrollWindowSizeDesired(state.windowSize);
      if (state.offset != null) this.scrollOffset(state.offset);
      if (state.activeFilters && !isDeepEqual(state.activeFilters, this.activeFilters.peek())) {
        this.activeFilters(state.activeFilters);
      }
      if (state.sort?.name && state.sort.direction) {
        this.sort(new SortDefinition(state.sort.name, state.sort.direction));
      }
      if (state.activeTagNames) this.activeTagNames(state.activeTagNames);
    }
    const isVisible = state?.visible ?? (expanded == null ? null : ConvUtil.toBool(expanded));
    // Without a header to open it by, the content is open.
    if (!this.isExpandable.peek()) this.setVisible(true, false);
    else if (isVisible != null) this.setVisible(isVisible, false);
    if (state?.sectionVisible != null) this.setSectionVisible(state.sectionVisible, false);
  }

  /** The equipment that a navigation limits its display to; none for all. */
  protected tagNamesOf(viewContext: ViewContext | null | undefined): string[] {
    const names = viewContext?.inputContext?.tagNames as string[] | undefined;
    return this.filterable ? [...(names ?? [])] : [];
  }

  protected filterByAsset(viewContext: ViewContext | null | undefined): void {
    const { pointName } = viewContext ?? {};
    this.activeAssets(pointName && this.filterable ? [pointName] : []);
  }
}

/** The station keeps saved states as texts, which others can write, too: what can't be read counts as not saved. */
function readState(saved: unknown): SectionState | null {
  if (typeof saved !== 'object' || !saved) return null;
  const state = saved as { [name in keyof SectionState]?: unknown };
  const names = (list: unknown) =>
    Array.isArray(list) ? list.filter((name) => typeof name === 'string') : undefined;
  const { name, direction } = (state.sort ?? {}) as Record<string, unknown>;
  return {
    visible: ConvUtil.toBool(state.visible, null),
    sectionVisible: ConvUtil.toBool(state.sectionVisible, null),
    windowSize: Math.max(ConvUtil.toNumber(state.windowSize), 0) || undefined,
    offset: ConvUtil.toNumber(state.offset, null),
    activeFilters: names(state.activeFilters),
    sort: { name: ConvUtil.toString(name), direction: ConvUtil.toString(direction) },
    activeTagNames: names(state.activeTagNames),
  };
}
