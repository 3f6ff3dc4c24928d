import { firstRowFrom } from '#chart/rows.ts';

/** One sample, or the value of a trace at a time without one, which has no alarms. */
export interface TraceSample {
  /** In milliseconds since 1970. */
  date: number;
  /** Not-a-number where the server had no finite value, null where it had a bad one. */
  value: number | null;
  /** Alarm words; null if none were sent. */
  alarm: number | null;
  mostImportantAlarm: number | null;
}

/** Stands for null in a column. No sample holds an infinity. */
const ABSENT = Number.POSITIVE_INFINITY;

/** Samples of one trace, kept as columns, each later than the one before it. */
export class TraceSamples {
  length = 0;
  private columns: readonly [
    dates: Float64Array,
    values: Float64Array,
    alarms: Float64Array,
    mostImportantAlarms: Float64Array,
  ];

  constructor(capacity = 0) {
    this.columns = allocate(capacity);
  }

  /** As many as there are samples, with room behind them. */
  get dates(): Float64Array {
    return this.columns[0];
  }

  get firstDate(): number | null {
    return this.length > 0 ? (this.dates[0] as number) : null;
  }

  get lastDate(): number | null {
    return this.length > 0 ? (this.dates[this.length - 1] as number) : null;
  }

  at(index: number): TraceSample {
    const [dates, , alarms, mostImportantAlarms] = this.columns;
    return {
      date: dates[index] as number,
      value: this.valueAt(index),
      alarm: fromCell(alarms[index]),
      mostImportantAlarm: fromCell(mostImportantAlarms[index]),
    };
  }

  valueAt(index: number): number | null {
    return fromCell(this.columns[1][index]);
  }

  /** The date must be later than that of the last sample. */
  push(
    date: number,
    value: number | null,
    alarm: number | null = null,
    mostImportantAlarm: number | null = null,
  ): void {
    this.reserve(this.length + 1);
    const [dates, values, alarms, mostImportantAlarms] = this.columns;
    dates[this.length] = date;
    values[this.length] = value ?? ABSENT;
    alarms[this.length] = alarm ?? ABSENT;
    mostImportantAlarms[this.length] = mostImportantAlarm ?? ABSENT;
    this.length++;
  }

  /** The run, which mustn't change afterwards, takes the place of all samples from its first date to its last. */
  merge(run: TraceSamples): void {
    if (run.length === 0) return;
    if (this.length === 0) {
      this.columns = run.columns;
      this.length = run.length;
      return;
    }
    const start = firstRowFrom(this.dates, run.firstDate as number, this.length);
    let end = firstRowFrom(this.dates, run.lastDate as number, this.length);
    if (end < this.length && this.dates[end] === run.lastDate) end++;

    const length = this.length - (end - start) + run.length;
    this.reserve(length);
    for (const [index, column] of this.columns.entries()) {
      column.copyWithin(start + run.length, end, this.length);
      column.set((run.columns[index] as Float64Array).subarray(0, run.length), start);
    }
    this.length = length;
  }

  /** Copies nothing: the room in front is given up when the columns grow next. */
  dropFirst(count: number): void {
    const [dates, values, alarms, mostImportantAlarms] = this.columns;
    this.columns = [
      dates.subarray(count),
      values.subarray(count),
      alarms.subarray(count),
      mostImportantAlarms.subarray(count),
    ];
    this.length -= count;
  }

  dropLast(count: number): void {
    this.length -= count;
  }

  private reserve(capacity: number): void {
    if (capacity <= this.dates.length) return;
    const previous = this.columns;
    // Room to grow, so that a live trend seldom allocates.
    this.columns = allocate(Math.ceil(capacity * 1.25));
    for (const [index, column] of this.columns.entries()) column.set(previous[index] as Float64Array);
  }
}

/**
 * The value of a trace between one of its samples, or -1, and the next. A stepped trace holds its value until the next
 * sample, others run towards it and end with the last one.
 */
function valueAfter(samples: TraceSamples, index: number, date: number, step: boolean): number | null {
  const earlier = index < 0 ? null : samples.valueAt(index);
  if (earlier == null || Number.isNaN(earlier) || step) return earlier;
  const later = index + 1 < samples.length ? samples.valueAt(index + 1) : null;
  if (later == null) return null;
  const earlierDate = samples.dates[index] as number;
  const laterDate = samples.dates[index + 1] as number;
  return ((later - earlier) / (laterDate - earlierDate)) * (date - earlierDate) + earlier;
}

/** The sample at a date or, between samples, the value there; null where the trace has none. */
export function samplePoint(samples: TraceSamples, date: number, step: boolean): TraceSample | null {
  const next = firstRowFrom(samples.dates, date, samples.length);
  if (next < samples.length && samples.dates[next] === date) return samples.at(next);
  if (next === 0 || (next === samples.length && !step)) return null;
  return pointBetween(date, valueAfter(samples, next - 1, date, step));
}

/**
 * What to draw of a trace in a time window: points at both its ends and the samples between. A stepped trace leaves out
 * those that repeat a value, and ends with its last sample: it isn't known how long that holds.
 */
export function sampleWindow(
  samples: TraceSamples,
  [from, to]: readonly [number, number],
  step: boolean,
): TraceSample[] | null {
  const { dates, length } = samples;
  if (length === 0) return null;
  const points: TraceSample[] = [];
  let index = firstRowFrom(dates, from, length);
  if (index === length || dates[index] !== from) {
    points.push(pointBetween(from, valueAfter(samples, index - 1, from, step)));
  }
  for (; index < length && (dates[index] as number) <= to; index++) {
    const repeats = step && points.length > 0 && samples.valueAt(index) === points.at(-1)?.value;
    if (!repeats || dates[index] === to) points.push(samples.at(index));
  }
  if (dates[index - 1] !== to) {
    points.push(pointBetween(to, index < length ? valueAfter(samples, index - 1, to, step) : null));
  }
  return points;
}

function pointBetween(date: number, value: number | null): TraceSample {
  return { date, value, alarm: null, mostImportantAlarm: null };
}

function fromCell(cell: number | undefined): number | null {
  return cell === undefined || cell === ABSENT ? null : cell;
}

function allocate(capacity: number): TraceSamples['columns'] {
  return [
    new Float64Array(capacity),
    new Float64Array(capacity),
    new Float64Array(capacity),
    new Float64Array(capacity),
  ];
}
