import ko, { type MaybeObservable } from 'knockout';
import type { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { readMember } from '#pelori/elements/shownParameter.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { makePressable } from '#pelori/page/makePressable.ts';
import { columnWidth } from './columnWidth.ts';

type SortItem = MaybeObservable<{ name: string } | null | undefined>;

interface ColumnHeading {
  columnDefinition?: ColumnDefinition;
  sortControl?: {
    currentSort?: SortItem;
    currentDirection?: SortItem;
    toggleSort?(columnName: string): void;
  };
}

const SORT_CLASSES = {
  none: 'tableSortUnselected',
  ascending: 'tableSortAscending',
  descending: 'tableSortDescending',
} as const;

/** Of the planned width: the page's edges and its scroll bar take the rest. More room is shared by all columns. */
const LEAST_WIDTH = 0.95;

/** The heading of a column: its width and label, and for a sortable one a button that sorts by it and shows the sort. */
export class TableColumnHeadingBinding {
  init(element: HTMLElement, valueAccessor: () => MaybeObservable<ColumnHeading>): void {
    const { columnDefinition: column, sortControl } = ko.unwrap(valueAccessor());
    if (!column) return;
    element.style.width = `${LEAST_WIDTH * columnWidth(column)}rem`;
    const label = element.querySelector<HTMLElement>('.tableLabel');
    const texts = [readMember(column, 'label'), readMember(column, 'units')];
    if (label) label.textContent = texts.filter(Boolean).join(' ');
    if (!column.sortable) element.querySelector('.tableSortIcon')?.remove();
    if (column.sortable && sortControl?.toggleSort) {
      makePressable(element, () => sortControl.toggleSort?.(column.name), label ?? element);
    }
  }

  update(element: HTMLElement, valueAccessor: () => MaybeObservable<ColumnHeading>): void {
    const { columnDefinition: column, sortControl } = ko.unwrap(valueAccessor());
    if (!column?.sortable || !sortControl) return;
    const sortName = ko.unwrap(sortControl.currentSort)?.name;
    const directionName = ko.unwrap(sortControl.currentDirection)?.name;
    const icon = element.querySelector('.tableSortIcon');
    if (sortName == null || directionName == null || !icon) return;
    const sort =
      column.name !== sortName
        ? 'none'
        : directionName === Constants.TABLE_SORT_ASCENDING
          ? 'ascending'
          : 'descending';
    for (const [name, className] of Object.entries(SORT_CLASSES)) {
      icon.classList.toggle(className, name === sort);
    }
    element.ariaSort = sort;
  }
}
