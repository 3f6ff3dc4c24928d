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

/**
 * Samples of one trace, kept as columns, each later than the one before it.
 *
 * They come in runs: a stretch of history, or a single live sample. Where two runs don't join, the plant had values that
 * nobody has asked for yet, and the trace has a hole. It is closed by a run that fills it:
 *
 *     history           live          paused a week back, while live samples go on coming
 *     ● ● ● ● ● ●       ● ● ●
 *               └─hole──┘
 */
export class TraceSamples {
  length = 0;
  /** Dates of the samples that end a hole. */
  private readonly holeEnds = new Set<number>();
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

  /**
   * The run, which mustn't change afterwards, takes the place of all samples from its first date to its last. The interval
   * is that between two samples; while it isn't known, there are no holes.
   */
  merge(run: TraceSamples, interval = 0): void {
    if (run.length === 0) return;
    if (this.length === 0) {
      this.columns = run.columns;
      this.length = run.length;
      return;
    }
    const start = firstRowFrom(this.dates, run.firstDate as number, this.length);
    let end = firstRowFrom(this.dates, run.lastDate as number, this.length);
    if (end < this.length && this.dates[end] === run.lastDate) end++;

    // Between two samples that were neighbours, all was known before.
    const joinsAtStart = start < this.length && !this.endsHole(start);
    const joinsAtEnd = end > 0 && end < this.length && !this.endsHole(end);

    const length = this.length - (end - start) + run.length;
    this.reserve(length);
    for (const [index, column] of this.columns.entries()) {
      column.copyWithin(start + run.length, end, this.length);
      column.set((run.columns[index] as Float64Array).subarray(0, run.length), start);
    }
    this.length = length;
    for (const date of this.holeEnds) {
      if (date >= (run.firstDate as number) && date <= (run.lastDate as number)) this.holeEnds.delete(date);
    }
    this.noteHole(start, joinsAtStart ? 0 : interval);
    this.noteHole(start + run.length, joinsAtEnd ? 0 : interval);
  }

  /** Whether it isn't known what the trace did before a sample. */
  endsHole(index: number): boolean {
    return index > 0 && this.holeEnds.size > 0 && this.holeEnds.has(this.dates[index] as number);
  }

  /** From the last sample before each hole to the first one after it. */
  get holes(): [from: number, to: number][] {
    return [...this.holeEnds]
      .sort((a, b) => a - b)
      .map((date) => firstRowFrom(this.dates, date, this.length))
      .filter((index) => index < this.length && this.endsHole(index))
      .map((index) => [this.dates[index - 1] as number, this.dates[index] as number]);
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

  /** Times may be a little off, so a hole is where a whole sample is missing. */
  private noteHole(index: number, interval: number): void {
    if (index === 0 || index >= this.length) return;
    const date = this.dates[index] as number;
    const distance = date - (this.dates[index - 1] as number);
    if (interval > 0 && distance >= 2 * interval) this.holeEnds.add(date);
    else this.holeEnds.delete(date);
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
 * sample, others run towards it and end with the last one. In a hole there is none.
 */
function valueAfter(samples: TraceSamples, index: number, date: number, step: boolean): number | null {
  if (index + 1 < samples.length && samples.endsHole(index + 1)) return null;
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
    if (samples.endsHole(index) && points.length > 0) {
      points.push(pointBetween(afterSample(dates[index - 1] as number), null));
    }
    const repeats = step && points.length > 0 && samples.valueAt(index) === points.at(-1)?.value;
    if (!repeats || dates[index] === to) points.push(samples.at(index));
  }
  if (dates[index - 1] !== to) {
    points.push(pointBetween(to, index < length ? valueAfter(samples, index - 1, to, step) : null));
  }
  return points;
}

/** Where a hole begins to show: samples lie on whole seconds. */
export function afterSample(date: number): number {
  return date + 1;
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
