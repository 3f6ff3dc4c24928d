/*
 * Gives two grid libraries one shape, so that the same benchmark can drive both. Each entry of
 * grids opens a grid in a container with the rows of a first update and gives back a function that
 * shows a later one. A message passes through readUpdate and readRows, which turn it into rows of
 * cell objects, and the columns derive text and quality class from those. The parsing happens
 * inside the returned function, so it counts towards the grid's time.
 */
import { COLUMNS, type LiveCell, readUpdate, statusOf, textOf } from './liveCells.ts';

/** Shows an update of the server. */
type ShowUpdate = (updateInfo: string) => unknown;

/** The cells are `c0`, `c1` and so on. */
type GridRow = Record<string, LiveCell | number>;

interface AgGrid {
  createGrid(
    container: Element,
    options: object,
  ): { applyTransaction(transaction: { update: GridRow[] }): void };
}

interface TabulatorCell {
  getValue(): LiveCell;
  getElement(): Element;
}

type Tabulator = new (
  container: Element,
  options: object,
) => { on(event: 'tableBuilt', listener: () => void): void; updateData(rows: GridRow[]): Promise<void> };

/**
 * The libraries are plain scripts that set globals, which must be loaded before a grid is opened.
 */
const libraries = globalThis as unknown as { agGrid: AgGrid; Tabulator: Tabulator };
const fields = Array.from({ length: COLUMNS }, (_, index) => `c${index}`);
const format = (cell: LiveCell) => `${textOf(cell)} kPa`;

/** How much of the other library's time ours may take: AG Grid, which draws bare texts, is still ahead. */
export const LIMITS: Record<string, number> = { 'AG Grid': 1.35, Tabulator: 0.5 };

/** Other libraries by name. Each opens with all its cells drawn and updates them in the way that its makers recommend. */
export const grids: Record<string, (container: Element, updateInfo: string) => Promise<ShowUpdate>> = {
  async 'AG Grid'(container, updateInfo) {
    const hasStatus = (status: string) => (cell: { value: LiveCell }) => statusOf(cell.value) === status;
    const grid = libraries.agGrid.createGrid(container, {
      columnDefs: fields.map((field) => ({
        field,
        valueFormatter: (cell: { value: LiveCell }) => format(cell.value),
        cellClassRules: Object.fromEntries(
          ['quality-ok', 'quality-badvalue'].map((status) => [status, hasStatus(status)]),
        ),
        cellDataType: false,
      })),
      rowData: readRows(updateInfo),
      // AG Grid wants row ids as strings. By them applyTransaction finds the row to replace: id 7
      // becomes '7'.
      getRowId: ({ data }: { data: GridRow }) => String(data.id),
      domLayout: 'autoHeight',
      suppressRowVirtualisation: true,
      suppressColumnVirtualisation: true,
    });
    return (next) => grid.applyTransaction({ update: readRows(next) });
  },

  async Tabulator(container, updateInfo) {
    const grid = new libraries.Tabulator(container, {
      columns: fields.map((field) => ({
        field,
        formatter: (cell: TabulatorCell) => {
          const value = cell.getValue();
          // Both classes are toggled, because the element may still carry the one of the previous
          // value.
          for (const status of ['quality-ok', 'quality-badvalue']) {
            cell.getElement().classList.toggle(status, status === statusOf(value));
          }
          return format(value);
        },
      })),
      data: readRows(updateInfo),
      renderVertical: 'basic',
    });
    // Tabulator builds itself asynchronously, and its data must not be updated before that is
    // done.
    await new Promise<void>((resolve) => grid.on('tableBuilt', resolve));
    return (next) => grid.updateData(readRows(next));
  },
};

function readRows(updateInfo: string): GridRow[] {
  return readUpdate(updateInfo).map((cells, id) => {
    // The id is the row's position, which stays the same from update to update: the fourth row has
    // id 3 and the fields c0 to c9, and takes the place of the earlier row 3.
    const row: GridRow = { id };
    cells.forEach((cell, index) => {
      row[`c${index}`] = cell;
    });
    return row;
  });
}
