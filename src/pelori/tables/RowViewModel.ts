import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { UpdateRow } from '#pelori/data/ServerDataProxy.ts';
import type { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { log } from '#pelori/page/log.ts';
import { attempt, logFault } from '#pelori/page/logFault.ts';

/** One visible row of a table, for whatever row of the table stands at its place. */
export class RowViewModel {
  /** One for each column; the list never changes. */
  readonly cellViewModels: ko.ObservableArray<CellViewModel>;
  /** Name of the equipment's icon: the last one that came. */
  readonly icon = ko.observable('');

  constructor(columnDefinition: readonly ColumnDefinition[]) {
    this.cellViewModels = ko.observableArray(
      columnDefinition.map((column) => CellViewModelSelector.createViewModel(column.elementType, column)),
    );
  }

  onDataUpdate(
    { icon, cells }: Partial<Pick<UpdateRow, 'icon' | 'cells'>>,
    isDataComplete = false,
    parentContext: NavigationContext | null = null,
  ): void {
    if (icon) this.icon(icon);
    if (!cells) return;
    updateCells(this.cellViewModels.peek(), cells, parentContext, isDataComplete);
  }

  dispose(): void {
    disposeCells(this.cellViewModels.peek());
  }
}

export function hideCell(cellViewModel: CellViewModel): void {
  insist(placeOf(cellViewModel), () => cellViewModel.hide());
}

export function disposeCells(cellViewModels: readonly CellViewModel[]): void {
  for (const cellViewModel of cellViewModels) {
    attempt(placeOf(cellViewModel), () => cellViewModel.dispose?.());
  }
}

/** Whoever fails to follow a property keeps the next ones from being set. It is set by then, so a repetition gets further. */
function insist(place: string, action: () => void): void {
  for (let attempts = 0; attempts < 4; attempts++) if (attempt(place, action)) return;
}

/** Tells the elements of one type from others in the log. */
function placeOf({ VIEW_TEMPLATE_NAME }: CellViewModel): string {
  return `RowViewModel | ${VIEW_TEMPLATE_NAME}`;
}

/** Hands each element its cell of a row. */
export function updateCells(
  cellViewModels: readonly CellViewModel[],
  cells: readonly unknown[],
  parentContext: NavigationContext | null,
  isDataComplete: boolean,
): void {
  if (cells.length > cellViewModels.length) {
    log.error`RowViewModel::onDataUpdate | ${cellViewModels.length} columns in view definition != ${cells.length} columns in row update`;
  }
  cellViewModels.forEach((cellViewModel, index) => {
    const cell = cells[index];
    try {
      if (cell) cellViewModel.onDataUpdate(cell, parentContext, isDataComplete);
      // Nothing of the row that stood here before may stay.
      else if (isDataComplete) cellViewModel.hide();
    } catch (error) {
      logFault(error, placeOf(cellViewModel));
      // The other cells still get their values; here, the one before must not pass for live.
      if (isDataComplete || !cellViewModel.conceal) hideCell(cellViewModel);
      if (!cell || !cellViewModel.conceal) return;
      // Later updates leave out what stays as it is, so all of this one has to be there.
      insist(placeOf(cellViewModel), () => cellViewModel.onDataUpdate(cell, parentContext, false));
      attempt(placeOf(cellViewModel), () => cellViewModel.conceal?.());
    }
  });
}
