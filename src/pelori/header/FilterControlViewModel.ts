import ko from 'knockout';
import type { FilterConfigEntry } from '#pelori/content/MainContentViewModelBase.ts';
import { type FilterDefinition, Utils } from '#pelori/data/ViewDefinition.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { FilterShortcutViewModel } from './FilterShortcutViewModel.ts';

type Context = Record<string, unknown> | null;

interface FilterPart {
  /** The table that the filter belongs to; none for an entry that stands for a table itself. */
  sectionName?: string | null;
  name?: string | null;
  label: string;
  context?: Context;
  state?: boolean;
  isReset?: boolean;
  children?: FilterSectionViewModel;
  defaultSort?: { column?: string | null; direction?: string | null };
}

/** An entry of the filter pane: all equipment, a table or one of its filters. */
export class FilterItemViewModel extends FilterShortcutViewModel {
  name: string | null;
  readonly sectionName: string | null;
  readonly context: ko.Observable<Context>;
  /** Whether the operator chose it. */
  readonly state: ko.Observable<boolean>;
  readonly children: FilterSectionViewModel;
  readonly isResetItem: boolean;

  constructor(item: FilterPart) {
    super();
    const { name = null, sectionName = null, label, isReset = false, defaultSort } = item;
    this.name = name;
    this.sectionName = sectionName;
    this.context = ko.observable(item.context ?? null);
    this.state = ko.observable(item.state ?? false);
    this.children = item.children ?? new FilterSectionViewModel();
    this.isResetItem = isReset;
    this.initialise({ name, label }, isReset, defaultSort?.column, defaultSort?.direction, sectionName);
    // Where there is a choice of filters, only they can be chosen.
    if (this.command) this.command.enabled = this.children.filters.peek().length === 0;
  }

  /** Takes over what the other has. */
  update({ name, label, context, state }: FilterItemViewModel): void {
    this.name = name || this.name;
    this.label(label.peek() || this.label.peek());
    this.context(context.peek() ?? this.context.peek());
    this.state(state.peek() || this.state.peek());
  }

  getState(): { state: boolean; activeChildren: (string | null)[] } {
    return {
      state: this.state.peek(),
      activeChildren: this.children.getActiveFilters().map(({ name }) => name),
    };
  }
}

/** A list of entries under one that takes all other choices back. */
export class FilterSectionViewModel {
  label = '';
  private allLabel = '';
  sectionName: string | null = null;
  context: Context = null;
  allFilterItem: FilterItemViewModel | null = null;
  readonly filters = ko.observableArray<FilterItemViewModel>();

  /** @param allLabel names the entry that takes all other choices back */
  initialise(label: string, allLabel = `All ${label}`): void {
    this.label = label;
    this.allLabel = allLabel;
  }

  addFilterPart(part: FilterPart): void {
    this.sectionName ??= part.sectionName ?? null;
    this.context ??= part.context ?? null;
    const { sectionName } = this;
    if (this.filters.peek().length === 0) {
      this.allFilterItem = new FilterItemViewModel({
        sectionName,
        label: this.allLabel,
        state: true,
        isReset: true,
      });
      this.filters.push(this.allFilterItem);
    }
    if ((part.sectionName ?? null) === sectionName) this.filters.push(new FilterItemViewModel(part));
    else {
      log.error`FilterSectionVM::addFilterPart | ${part.name} belongs to ${part.sectionName}, not to ${sectionName}`;
    }
  }

  updateFilterPart(part: FilterItemViewModel): void {
    this.sectionName = part.sectionName;
    this.context = part.context.peek();
    for (const item of this.filters.peek()) {
      if (item.context.peek()?.type === this.context?.type) item.update(part);
    }
  }

  removeFilterPart(name: string | null): void {
    const item = this.filters.peek().find((filter) => filter.name === name);
    if (item) this.filters.remove(item);
  }

  removeAllFilterParts(): void {
    this.filters.removeAll();
  }

  /** @param invertInactive gives all entries when none is chosen */
  getActiveFilters(invertInactive = false): FilterItemViewModel[] {
    const filters = this.filters();
    const active = filters.filter(({ state }) => state());
    return invertInactive && active.length === 0 ? [...filters] : active;
  }

  containsFilter(name: string | null): boolean {
    return this.filters.peek().some((filter) => filter.name === name);
  }

  /** Marks an entry as chosen; false when there is none of that name. */
  applyFilter({
    typeName = null,
    name = null,
    resetOtherFilters = false,
  }: {
    typeName?: string | null;
    name?: string | null;
    resetOtherFilters?: boolean;
  }): boolean {
    let isFound = false;
    for (const item of this.filters.peek()) {
      const isMatch = item.name === name && (typeName === null || item.sectionName === typeName);
      if (isMatch || resetOtherFilters) item.state(isMatch);
      isFound ||= isMatch;
    }
    return isFound;
  }

  resetFilter(): void {
    for (const { state } of this.filters.peek()) state(false);
  }

  findFilter(context: Context): FilterItemViewModel | null {
    return this.filters.peek().find((item) => Utils.isContextEqual(item.context.peek(), context)) ?? null;
  }
}

/** The header's filter drop-down: the tables on display, each with its filters. */
export class FilterControlViewModel {
  readonly visible = ko.observable(true);
  readonly enabled = ko.observable(true);
  /** One entry for each table, after the one for all equipment. */
  readonly typeFilters = new FilterSectionViewModel();
  /** The filters of each table. */
  readonly allTypeSpecificFilterSections = ko.observableArray<FilterSectionViewModel>();
  /** Whether there is anything to choose from. */
  readonly isOffered = ko.pureComputed(() => this.enabled() && this.typeFilters.filters().length > 0);
  /** What the display is limited to, once a choice has marked all its entries. */
  readonly currentFilterText = ko
    .pureComputed(() => this.describeFilter())
    .extend({ rateLimit: { timeout: 1, method: 'notifyWhenChangesStop' } });

  constructor() {
    this.typeFilters.initialise('Equipment', StringTable.translateString('allequipment'));
    bus.subscribe(Constants.TOPIC_FILTER_SHORTCUT, ({ command }) =>
      this.applyFilter(command.name, command.ownerName, command.isReset),
    );
    bus.subscribe(Constants.TOPIC_FILTER_CONFIG, (entries) => this.configure(entries));
  }

  addFilterPart(
    sectionName: string | null,
    sectionLabel: string,
    sectionState: boolean,
    context: Context,
    filters: readonly FilterDefinition[],
  ): void {
    const section = new FilterSectionViewModel();
    section.initialise(sectionLabel);
    for (const { name, label, state, sort: column, direction } of filters) {
      section.addFilterPart({ sectionName, name, label, context, state, defaultSort: { column, direction } });
    }
    this.allTypeSpecificFilterSections.push(section);
    this.typeFilters.addFilterPart({
      name: sectionName,
      label: sectionLabel,
      context,
      state: sectionState,
      isReset: true,
      children: section,
    });
  }

  removeFilterPart(name: string | null): void {
    this.typeFilters.removeFilterPart(name);
    const sections = this.allTypeSpecificFilterSections;
    const section = sections.peek().find(({ sectionName }) => sectionName === name);
    if (section) sections.remove(section);
  }

  removeAllFilterParts(): void {
    this.typeFilters.removeAllFilterParts();
    this.allTypeSpecificFilterSections.removeAll();
  }

  /** Marks what was chosen. */
  applyFilter(filterName?: string | null, typeName?: string | null, _reset?: boolean): void {
    this.typeFilters.applyFilter({ name: typeName ?? filterName, resetOtherFilters: true });
    const sections = this.allTypeSpecificFilterSections.peek();
    const message = `FilterControlVM::applyFilter | cannot apply filter ${filterName}`;
    if (sections.length === 0) log.error`${message}, no type specific filter sections are visible`;
    if (typeName == null) {
      for (const section of sections) section.resetFilter();
      return;
    }
    const found = sections.filter((section) =>
      section.applyFilter({ typeName, name: filterName, resetOtherFilters: true }),
    );
    if (found.length === 0) log.error`${message}, it does not exist in any filter section`;
  }

  /** The state of a table's entry under the table's key; null when there is none. */
  getFilterState(context: Context): Record<string, ReturnType<FilterItemViewModel['getState']>> | null {
    const item = this.typeFilters.findFilter(context);
    return item && { [Utils.getTableKey(item.context.peek())]: { ...item.getState(), state: true } };
  }

  private configure(entries: readonly (FilterConfigEntry | null)[]): void {
    this.removeAllFilterParts();
    const tables = entries.filter((entry) => entry !== null);
    for (const { id, title, context, filters } of tables) {
      this.addFilterPart(id, title, false, context as Context, filters);
    }
    // A display can be filtered already, and the header must say so.
    const table = tables.find(({ isChosen }) => isChosen);
    if (!table) return;
    const filter = table.filters.find(({ state }) => state);
    if (table.filters.length > 0) this.applyFilter(filter?.name, table.id);
    else this.applyFilter(table.id);
  }

  private describeFilter(): string {
    const [choice, another] = this.typeFilters.getActiveFilters();
    let text =
      (choice ?? this.typeFilters.allFilterItem)?.label() ?? StringTable.translateString('allequipment');
    if (choice && !choice.isResetItem) text = `All ${text}`;
    if (another) {
      log.error`FilterControlVM::currentFilterText | More than one table is chosen`;
      text = `All ${StringTable.translateString('equipment')}`;
    }
    for (const section of this.allTypeSpecificFilterSections()) {
      const [filter, second] = section.getActiveFilters();
      if (second) {
        log.error`FilterControlVM::currentFilterText | More than one filter of ${section.label} is chosen`;
      } else if (filter && !filter.isResetItem) return filter.label();
    }
    return text;
  }
}
