import ko from 'knockout';
import type { NavigationContext } from '#pelori/commands/NavigationContext.ts';
import type { UpdateRow } from '#pelori/ServerDataProxy.ts';
import { PeloriFunctionalLogger } from '#pelori/util/PeloriFunctionalLogger.ts';
import type { ColumnDefinition } from '#pelori/ViewDefinition.ts';
import type { CellViewModel } from './CellViewModel.ts';
import { CellViewModelSelector } from './CellViewModelSelector.ts';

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
    const cellViewModels = this.cellViewModels.peek();
    if (cells.length > cellViewModels.length) {
      PeloriFunctionalLogger.error(
        `RowViewModel::onDataUpdate | ${cellViewModels.length} columns in view definition != ${cells.length} columns in row update`,
      );
    }
    for (let index = 0; index < cells.length; index++) {
      try {
        cellViewModels[index]?.onDataUpdate(cells[index], parentContext, isDataComplete);
      } catch (error) {
        // The other cells still get their values.
        PeloriFunctionalLogger.exception(error, `RowViewModel::onDataUpdate | cell ${index}`);
      }
    }
  }

  dispose(): void {
    for (const cellViewModel of this.cellViewModels.peek()) cellViewModel.dispose?.();
  }
}
