import { COLUMNS, type Cell } from './liveCells.ts';

/** Shows new values in a grid of another library. */
export type UpdateGrid = (cells: Cell[][]) => unknown;

/** A row as grids want it: `c0` is the first cell's value, `s0` its status. */
type GridRow = Record<string, number | string>;

interface AgGrid {
  createGrid(
    container: Element,
    options: object,
  ): { applyTransaction(transaction: { update: GridRow[] }): void };
}

interface Tabulator {
  on(event: 'tableBuilt', listener: () => void): void;
  updateData(rows: GridRow[]): Promise<void>;
}

type TabulatorClass = new (container: Element, options: object) => Tabulator;

const columns = Array.from({ length: COLUMNS }, (_, index) => ({ value: `c${index}`, status: `s${index}` }));

/** Each opens with all its cells drawn and updates them in the way that its makers recommend. */
export const grids: Record<string, (container: Element, cells: Cell[][]) => Promise<UpdateGrid>> = {
  async 'AG Grid'(container, cells) {
    const { agGrid } = globalThis as unknown as { agGrid: AgGrid };
    const grid = agGrid.createGrid(container, {
      columnDefs: columns.map(({ value, status }) => ({
        field: value,
        valueFormatter: (cell: { value: number }) => cell.value.toFixed(2),
        cellClassRules: {
          'quality-ok': ({ data }: { data: GridRow }) => data[status] === 'quality-ok',
          'quality-badvalue': ({ data }: { data: GridRow }) => data[status] === 'quality-badvalue',
        },
      })),
      rowData: cells.map(toRow),
      getRowId: ({ data }: { data: GridRow }) => String(data.id),
      domLayout: 'autoHeight',
      suppressRowVirtualisation: true,
      suppressColumnVirtualisation: true,
    });
    return (changed) => grid.applyTransaction({ update: changed.map(toRow) });
  },

  async Tabulator(container, cells) {
    const { Tabulator } = globalThis as unknown as { Tabulator: TabulatorClass };
    const grid = new Tabulator(container, {
      columns: columns.map(({ value, status }) => ({
        field: value,
        formatter: (cell: { getValue(): number; getData(): GridRow; getElement(): Element }) => {
          const { classList } = cell.getElement();
          const isBad = cell.getData()[status] === 'quality-badvalue';
          classList.toggle('quality-ok', !isBad);
          classList.toggle('quality-badvalue', isBad);
          return cell.getValue().toFixed(2);
        },
      })),
      data: cells.map(toRow),
      renderVertical: 'basic',
    });
    await new Promise<void>((resolve) => grid.on('tableBuilt', resolve));
    return (changed) => grid.updateData(changed.map(toRow));
  },
};

function toRow(cells: Cell[], id: number): GridRow {
  const row: GridRow = { id };
  cells.forEach(({ value, status }, index) => {
    row[`c${index}`] = value;
    row[`s${index}`] = status;
  });
  return row;
}
