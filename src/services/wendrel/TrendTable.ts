import type { Table } from './Table.ts';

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
