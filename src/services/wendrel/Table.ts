import type { CellDataProvider } from './cellDataProviders.ts';
import type { Point } from './Points.ts';

export interface Column {
  /** Texts of the column's definition, such as its label. */
  parameters: Readonly<Record<string, string>>;
  dataProvider: CellDataProvider;
}

export type TableType = 'tabular' | 'parameters' | 'banner';

/** One row for each point, one cell for each column. */
export class Table {
  private static cursorId = 0;

  readonly tableId = `TableCursor${++Table.cursorId}`;
  readonly table = this;
  /** The table's part of a view definition. */
  readonly definition: object;
  sequenceNo = 0;

  constructor(
    readonly label: string,
    readonly type: TableType,
    readonly columns: readonly Column[],
    public rows: readonly Point[],
  ) {
    this.definition = {
      name: this.tableId,
      type,
      visualization: 'tabular',
      label,
      labelPrefix: '',
      labelSuffix: '',
      totalRows: 1,
      context: { type: label, point: 1 },
      expanded: 'true',
      column: 1,
      order: 1,
      columnDefinition: columns.map(({ parameters }, index) => ({
        name: `column${index}`,
        width: '5',
        sortable: false,
        ...parameters,
      })),
    };
  }

  getNextDataUpdate(offset: number, windowSize: number): object {
    const rows = this.rows
      .slice(offset, offset + windowSize)
      .map((_, index) => this.getRowData(offset + index));
    return { totalRows: this.rows.length, updateId: 0, sequenceNo: this.sequenceNo++, rows };
  }

  getRowData(index: number): object {
    return {
      index,
      completeData: true,
      icon: 'plant-meter.png',
      cells: this.columns.map((_, column) => this.getCellData(index, column)),
    };
  }

  getCellData(row: number, column: number): object | undefined {
    const point = this.rows[row];
    return point && this.columns[column]?.dataProvider.data(point, this.sequenceNo);
  }
}
