import ko, { type MaybeObservable } from 'knockout';

interface ShadedCell {
  /** The cell's position in its row. */
  index?: MaybeObservable<number>;
  tabularViewModel?: MaybeObservable<{
    columnDefinition?: MaybeObservable<{ name: string }[]>;
    sortControl?: { currentSort?: MaybeObservable<{ name: string } | null | undefined> };
  }>;
}

/** Marks the cells of the column by which a table is sorted. */
export class TableCellShadingBinding {
  update(element: Element, valueAccessor: () => MaybeObservable<ShadedCell>): void {
    const { index, tabularViewModel } = ko.unwrap(valueAccessor());
    const table = ko.unwrap(tabularViewModel);
    const sortName = ko.unwrap(table?.sortControl?.currentSort)?.name;
    const columnName = ko.unwrap(table?.columnDefinition)?.[ko.unwrap(index) ?? -1]?.name;
    if (sortName == null || columnName == null) return;
    element.classList.toggle('sortColumn', columnName === sortName);
  }
}
