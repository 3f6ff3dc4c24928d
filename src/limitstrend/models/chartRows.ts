import type { ChartDataRow } from '#chart/DataTable.ts';
import { firstRowFrom } from '#chart/rows.ts';
import type { ChartDataRows } from '#trend/models/TrendChart.ts';
import { afterSample, samplePoint, type TraceSamples } from './TraceSamples.ts';

export interface ChartColumn {
  samples: TraceSamples;
  step: boolean;
}

/**
 * The chart's rows for a time range: one for each date at which any trace has a sample, and one at either end and where a
 * hole begins, where every trace has its value at that time.
 */
export function chartRows(
  columns: readonly ChartColumn[],
  [from, to]: readonly [number, number],
): ChartDataRows {
  const holes = columns.flatMap(({ samples }) => samples.holes.map(([date]) => afterSample(date)));
  const knots = new Set([from, ...holes.filter((date) => from < date && date < to), to]);
  let dates: Float64Array = Float64Array.from(knots).sort();
  for (const { samples } of columns) dates = union(dates, inside(samples, from, to));

  const next = columns.map(({ samples }) => firstRowFrom(samples.dates, from, samples.length));
  const rows: ChartDataRows = [];
  for (const date of dates) {
    const isKnot = knots.has(date);
    const row: ChartDataRow = [date];
    for (let column = 0; column < columns.length; column++) {
      const { samples, step } = columns[column] as ChartColumn;
      const index = next[column] as number;
      const isThere = index < samples.length && samples.dates[index] === date;
      if (isThere) next[column] = index + 1;
      if (isThere) row.push(samples.valueAt(index));
      else row.push(isKnot ? (samplePoint(samples, date, step)?.value ?? null) : null);
    }
    rows.push(row);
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
