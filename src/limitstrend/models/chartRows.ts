import type { ChartDataRow } from '#chart/DataTable.ts';
import { firstRowFrom } from '#chart/rows.ts';
import type { ChartDataRows } from '#trend/models/TrendChart.ts';
import { samplePoint, type TraceSamples } from './TraceSamples.ts';

export interface ChartColumn {
  samples: TraceSamples;
  step: boolean;
}

/**
 * The chart's rows for a time range: one for each date at which any trace has a sample, and one at either end, where
 * every trace has its value at that time.
 */
export function chartRows(
  columns: readonly ChartColumn[],
  [from, to]: readonly [number, number],
): ChartDataRows {
  let dates: Float64Array = Float64Array.of(from, to);
  for (const { samples } of columns) dates = union(dates, inside(samples, from, to));

  const next = columns.map(({ samples }) => firstRowFrom(samples.dates, from, samples.length));
  const rows: ChartDataRows = [];
  for (const date of dates) {
    const row: ChartDataRow = [date];
    for (let column = 0; column < columns.length; column++) {
      const { samples } = columns[column] as ChartColumn;
      const index = next[column] as number;
      const isThere = index < samples.length && samples.dates[index] === date;
      row.push(isThere ? samples.valueAt(index) : null);
      if (isThere) next[column] = index + 1;
    }
    rows.push(row);
  }
  for (const row of [rows[0], rows.at(-1)] as ChartDataRows) {
    for (const [column, { samples, step }] of columns.entries()) {
      row[column + 1] = samplePoint(samples, row[0] as number, step)?.value ?? null;
    }
  }
  return rows;
}

function inside({ dates, length }: TraceSamples, from: number, to: number): Float64Array {
  return dates.subarray(firstRowFrom(dates, from, length), firstRowFrom(dates, to, length));
}

/** Both lists ascend, and so does the result, without repeating a date. */
function union(a: Float64Array, b: Float64Array): Float64Array {
  const result = new Float64Array(a.length + b.length);
  let length = 0;
  let i = 0;
  let j = 0;
  while (i < a.length || j < b.length) {
    const left = a[i] ?? Number.POSITIVE_INFINITY;
    const right = b[j] ?? Number.POSITIVE_INFINITY;
    if (left <= right) i++;
    if (right <= left) j++;
    result[length++] = Math.min(left, right);
  }
  return result.subarray(0, length);
}
