import type { Point } from './Points.ts';
import { type Column, Table, type TableType } from './Table.ts';

export interface TableContent {
  label: string;
  type: TableType;
  columns: readonly Column[];
  /** Plots the table, with these fields of the trend. */
  trend?: Readonly<Record<string, string>>;
}

export interface EquipmentContent {
  summary: TableContent;
  views: readonly { name: string; label: string }[];
  /** The tables of a point's displays by view; an entry without a view serves the views not named before it. */
  details: readonly { view?: string; tables: readonly TableContent[] }[];
}

/** Plots the columns of a table over time. */
export class TrendTable {
  readonly definition: object;

  constructor(
    readonly table: Table,
    fields: Readonly<Record<string, string>>,
  ) {
    this.definition = { type: 'trend', trendDefinition: { table: table.definition, ...fields } };
  }
}

/** A type of equipment: what its displays show of a point. */
export class Equipment {
  readonly defaultViewName = 'detail';

  constructor(readonly content: EquipmentContent) {}

  summaryTable(points: readonly Point[]): Table {
    return tableOf(this.content.summary, points);
  }

  detailTables(point: Point, viewName: string): (Table | TrendTable)[] {
    const detail = this.content.details.find(({ view }) => view === undefined || view === viewName);
    return (detail?.tables ?? []).map((content) => {
      const table = tableOf(content, [point]);
      return content.trend ? new TrendTable(table, content.trend) : table;
    });
  }

  detailViews(_point: Point): EquipmentContent['views'] {
    return this.content.views;
  }
}

function tableOf({ label, type, columns }: TableContent, points: readonly Point[]): Table {
  return new Table(label, type, columns, points);
}
