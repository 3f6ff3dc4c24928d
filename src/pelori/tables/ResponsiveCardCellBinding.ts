import ko, { type MaybeObservable } from 'knockout';
import type { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import type { CellViewModel } from '#pelori/elements/CellViewModel.ts';
import { log } from '#pelori/page/log.ts';
import { logFault } from '#pelori/page/logFault.ts';

/** A site's own element may leave the operation out. */
type CellOfRow = Partial<Pick<CellViewModel, 'isConfigured'>>;

interface Cell {
  /** Position in the row. */
  index?: MaybeObservable<number>;
  columnDef?: MaybeObservable<readonly ColumnDefinition[]>;
  /** All cells of the row. */
  cells?: MaybeObservable<readonly CellOfRow[]>;
  /** True in a banner and in a footer, which have a place for every cell. */
  isBanner?: MaybeObservable<unknown>;
}

/** Shows a cell of a card, a banner or a footer if there is something to show and a place for it. */
export class ResponsiveCardCellBinding {
  static readonly ATTRIBUTE_VISUALIZATION = 'data-visualization';
  static readonly MAX_NUMBER_OF_CELLS = 4;
  /** The alarm icon and the title stand above the others. */
  static readonly NUMBER_CELLS_IN_HEADER = 2;

  static update(element: HTMLElement, valueAccessor: () => MaybeObservable<Cell | null>): void {
    const cell = ko.unwrap(valueAccessor());
    if (!cell) return;
    const index = ko.unwrap(cell.index);
    const columns = ko.unwrap(cell.columnDef);
    if (index == null || !columns) {
      log.error`ResponsiveCardCellBinding::init - Some or all of required binding parameters are undefined, required: {columnDef, index}`;
      return;
    }
    const column = columns[index];
    const cells = ko.unwrap(cell.cells);
    const hasContent = column?.visible && (!cells?.[index] || isConfigured(cells[index]));
    if (hasContent && column.visualization) {
      element.setAttribute(ResponsiveCardCellBinding.ATTRIBUTE_VISUALIZATION, column.visualization);
    }
    const hasPlace =
      column?.visualization || ko.unwrap(cell.isBanner) || (cells && hasPlaceInCard(cells, index));
    element.style.display = hasContent && hasPlace ? '' : 'none';
  }
}

function isConfigured(cell: CellOfRow): boolean {
  try {
    return cell.isConfigured?.() ?? true;
  } catch (error) {
    // The cells after it ask, too.
    logFault(error, 'ResponsiveCardCellBinding::isConfigured');
    return true;
  }
}

function hasPlaceInCard(cells: readonly CellOfRow[], index: number): boolean {
  const { NUMBER_CELLS_IN_HEADER: first, MAX_NUMBER_OF_CELLS: count } = ResponsiveCardCellBinding;
  return index >= first && cells.slice(first, index).filter(isConfigured).length < count;
}
