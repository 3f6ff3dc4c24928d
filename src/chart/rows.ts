import type { Range } from './ChartOptions.ts';
import type { Samples } from './DataTable.ts';

/** The first of `end` rows in ascending time that lies at or after a time; `end` without one. */
export function firstRowFrom(times: Float64Array, time: number, end: number): number {
  let low = 0;
  let high = end;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if ((times[middle] as number) < time) low = middle + 1;
    else high = middle;
  }
  return low;
}

/**
 * The samples inside a time window and, on either side, the one from which the line reaches into it. Lines that bridge
 * rows without a value reach further.
 */
export function samplesInView(samples: Samples, [from, to]: Range, bridge: boolean): Samples {
  const { times, absent, start: first, end: last } = samples;
  let start = firstRowFrom(times, from, last);
  let end = firstRowFrom(times, to, last);
  while (end < last && times[end] === to) end++;

  if (times[start] !== from || absent[start]) {
    let before = start - 1;
    while (bridge && before > first && absent[before]) before--;
    start = Math.max(before, first);
  }
  if (times[end - 1] !== to || absent[end - 1]) {
    let after = end;
    while (bridge && after < last - 1 && absent[after]) after++;
    end = Math.min(after + 1, last);
  }
  return { ...samples, start, end };
}
