import type { OpenRange } from './ChartOptions.ts';
import type { DataTable, Samples } from './DataTable.ts';

/** Takes series out of the chart's data and tells how far their values reach. */
export class DataHandler {
  extractSeries(table: DataTable, column: number): Samples {
    return table.samples(column);
  }

  /** Lowest and highest number of the samples, null for both without one. */
  getExtremeYValues(
    samples: Samples,
    _dateWindow: OpenRange | null,
    _step: boolean,
    _series: string,
  ): OpenRange {
    const { values, start, end } = samples;
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    for (let row = start; row < end; row++) {
      const value = values[row] as number;
      if (value < low) low = value;
      if (value > high) high = value;
    }
    return low <= high ? [low, high] : [null, null];
  }
}
