/** One row of chart data: the time in milliseconds since 1970 UTC, then one value for each series. */
export type ChartDataRow = (number | null)[];
export type ChartDataRows = ChartDataRow[];

/** A stretch of one series: rows `start` to `end` (excluded) of the chart's columns. */
export interface Samples {
  times: Float64Array;
  /** Not-a-number where a row has no value, or one that is not a number. */
  values: Float64Array;
  /** 1 where a row has no value at all. */
  absent: Uint8Array;
  start: number;
  end: number;
}

/** The chart's rows, kept as columns. */
export class DataTable {
  /** The rows as they were handed over. */
  rows: ChartDataRows | null = null;
  times = new Float64Array(0);
  private readonly columns: { values: Float64Array; absent: Uint8Array }[] = [];

  get length(): number {
    return this.rows?.length ?? 0;
  }

  /** Columns in a row, the time included. */
  get width(): number {
    return this.rows?.[0]?.length ?? 0;
  }

  set(rows: ChartDataRows | null): void {
    this.rows = rows;
    const { length, width } = this;
    if (this.times.length < length) {
      // Room to grow, so that a live trend seldom allocates.
      this.times = new Float64Array(length * 1.25);
      this.columns.length = 0;
    }
    this.columns.length = Math.min(this.columns.length, Math.max(width - 1, 0));
    while (this.columns.length < width - 1) {
      const size = this.times.length;
      this.columns.push({ values: new Float64Array(size), absent: new Uint8Array(size) });
    }
    for (let row = 0; row < length; row++) {
      const cells = (rows as ChartDataRows)[row] as ChartDataRow;
      this.times[row] = cells[0] ?? Number.NaN;
      for (let column = 1; column < width; column++) {
        const { values, absent } = this.columns[column - 1] as (typeof this.columns)[number];
        const value = cells[column];
        absent[row] = value == null ? 1 : 0;
        values[row] = Number.isFinite(value) ? (value as number) : Number.NaN;
      }
    }
  }

  /** Every sample of a column; column 0 is the time. */
  samples(column: number): Samples {
    const { values, absent } = this.columns[column - 1] as (typeof this.columns)[number];
    return { times: this.times, values, absent, start: 0, end: this.length };
  }
}
