import ko, { type MaybeSubscribable } from 'knockout';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { log } from '#pelori/page/log.ts';
import { toJson } from '#pelori/page/PostboxMessages.ts';

/** Payload of "selectionchanged". Each writer fills in what it knows; readers look for a caller of their own. */
export interface SelectionChangedMessage {
  caller: unknown;
  /** Index of the chosen page's first item. */
  offset?: number;
  /** Tag name of the chosen asset. */
  selectedItem?: string;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [Constants.EVENT_SELECTION_CHANGED]: SelectionChangedMessage;
  }
}

/** Rows on a page, as the selectors offer them. A table begins with the third. */
export const PAGE_SIZES: readonly [number, number, number, ...number[]] = [5, 10, 15, 20, 50];

/** The sizes to choose from where a list has one of its own. */
export function offerPageSizes(ownSize: number): number[] {
  return [...new Set([...PAGE_SIZES, ownSize])].sort((one, other) => one - other);
}

/** Index of the last page's first item. */
export function lastPageOffset(totalItems: number, pageSize: number): number {
  return pageSize > 0 ? Math.floor(Math.max(totalItems - 1, 0) / pageSize) * pageSize : 0;
}

type Input = MaybeSubscribable<number>;

/** A button of the page bar. */
export class PaginationItemViewModel {
  readonly enabled = ko.observable(false);
  /** The page, counted from 0; the ends of the bar have none. */
  readonly index = ko.observable(0);
}

/**
 * The page bar of a list. It asks its owner for another page and moves only when the owner's offset does: a request may
 * be refused.
 */
export class PaginationViewModel {
  readonly maxPageButtons = ko.observable(5);
  readonly firstViewModel = new PaginationItemViewModel();
  readonly previousViewModel = new PaginationItemViewModel();
  readonly nextViewModel = new PaginationItemViewModel();
  readonly lastViewModel = new PaginationItemViewModel();

  /** Numbers of its own, or the owner's observables. */
  private readonly inputs = {
    itemOffset: ko.observable<Input>(),
    pageSize: ko.observable<Input>(),
    totalItems: ko.observable<Input>(),
  };

  readonly currentItemOffset = ko.pureComputed(() => ko.unwrap(this.inputs.itemOffset() ?? 0));
  readonly currentPageSize = ko.pureComputed(() => ko.unwrap(this.inputs.pageSize() ?? 0));
  readonly totalItems = ko.pureComputed(() => ko.unwrap(this.inputs.totalItems() ?? 0));

  readonly currentPageOffset = ko.pureComputed(() =>
    this.totalPages() ? Math.floor(this.currentItemOffset() / this.currentPageSize()) : 0,
  );
  readonly pagesInView = ko.pureComputed(() => Math.min(this.totalPages(), this.maxPageButtons()));

  private readonly buttons: PaginationItemViewModel[] = [];
  /** At most five pages in a row, the current one in their middle where the ends allow it. */
  readonly pageButtons = ko.computed(() => {
    this.arrangeButtons();
    return this.buttons;
  });
  readonly hasMultiplePages = ko.pureComputed(
    () => this.firstViewModel.enabled() || this.lastViewModel.enabled(),
  );

  /** Follows an observable; a number stays until `update`. */
  initialise(itemOffset: Input, pageSize: Input, totalItems: Input): void {
    const values = { itemOffset, pageSize, totalItems };
    for (const name of Object.keys(values) as (keyof typeof values)[]) {
      const input = this.inputs[name];
      if (input.peek() !== undefined) continue;
      if (typeof values[name] === 'number' || ko.isObservable(values[name])) input(values[name]);
      else {
        log.error`PaginationViewModel::initialise | ${name} argument invalid ${toJson(values[name])}`;
      }
    }
  }

  /** Changes the inputs that were given as numbers; the owner's observables speak for themselves. */
  update(itemOffset: number, pageSize: number, totalItems: number): void {
    const values = { itemOffset, pageSize, totalItems };
    for (const name of Object.keys(values) as (keyof typeof values)[]) {
      if (typeof this.inputs[name].peek() === 'number') this.inputs[name](values[name]);
    }
  }

  /** The listener gets the index of the first item on the page that the operator asks for. */
  subscribe(listener: (offset: number) => void): BusSubscription {
    return bus.subscribe(Constants.EVENT_SELECTION_CHANGED, ({ caller, offset }) => {
      if (caller === this && offset != null) listener(offset);
    });
  }

  changePage(item: PaginationItemViewModel): void {
    if (item.enabled()) this.requestPage(item.index());
  }

  firstPage(): void {
    if (this.firstViewModel.enabled()) this.requestPage(0);
  }

  previousPage(): void {
    if (this.previousViewModel.enabled()) this.requestPage(this.currentPageOffset() - 1);
  }

  nextPage(): void {
    if (this.nextViewModel.enabled()) this.requestPage(this.currentPageOffset() + 1);
  }

  lastPage(): void {
    if (this.lastViewModel.enabled()) this.requestPage(this.totalPages() - 1);
  }

  private totalPages(): number {
    const pageSize = this.currentPageSize();
    return pageSize > 0 ? Math.ceil(this.totalItems() / pageSize) : 0;
  }

  private arrangeButtons(): void {
    const count = this.pagesInView();
    const current = this.currentPageOffset();
    const first = Math.min(
      Math.max(current - Math.floor(this.maxPageButtons() / 2), 0),
      this.totalPages() - count,
    );
    this.buttons.splice(count);
    while (this.buttons.length < count) this.buttons.push(new PaginationItemViewModel());
    for (const [position, button] of this.buttons.entries()) {
      button.index(first + position);
      button.enabled(first + position !== current);
    }
    const isBehindFirst = count > 0 && first !== current;
    const isBeforeLast = count > 0 && first + count - 1 !== current;
    this.firstViewModel.enabled(isBehindFirst);
    this.previousViewModel.enabled(isBehindFirst);
    this.nextViewModel.enabled(isBeforeLast);
    this.lastViewModel.enabled(isBeforeLast);
  }

  private requestPage(page: number): void {
    const pageSize = this.currentPageSize();
    const offset = Math.min(page * pageSize, lastPageOffset(this.totalItems(), pageSize));
    log.info`PaginationViewModel::_changePage | page ${page} | offset ${offset}`;
    bus.publish(Constants.EVENT_SELECTION_CHANGED, { caller: this, offset });
  }
}
