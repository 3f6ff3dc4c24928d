import { firstRowFrom } from '#chart/rows.ts';
import { LogLevel } from '#core/logging/LogLevel.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { maxDataSamplesInCache } from './LimitsTrendConstants.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import type { LimitsTrendTraceData } from './LimitsTrendTraceData.ts';
import { samplePoint, sampleWindow, type TraceSample, TraceSamples } from './TraceSamples.ts';

/** How long history may take before it is asked for again, in milliseconds. */
export const OVERDUE = 10_000;

/** By how much a live sample may be older than the one before it and only be late, in milliseconds. */
const MOST_DELAY = 60_000;

/** The samples of the trace in one slot, and its current one, which is not part of them. */
export class LimitsTrendTraceDataCache {
  private samples = new TraceSamples();
  private currentSample: TraceSample | null = null;
  /** Point and parameter of the samples, if a trace was set up when the first of them came. */
  private source: string | null = null;
  private _hasHistory = false;
  private historyDue = 0;
  private lastLiveDate = Number.NEGATIVE_INFINITY;
  private readonly log = trendLog(this.logger);

  constructor(
    private readonly traceId: number,
    private readonly dataModel: Pick<LimitsTrendContext, 'limitsTrendTraces' | 'limitsTrendTimeData'>,
    private readonly logger: LimitsTrendLogger,
  ) {}

  getTraceId(): number {
    return this.traceId;
  }

  /** To be read only. */
  getBuffer(): TraceSamples {
    return this.samples;
  }

  getDateRange(): TrendRange {
    return [this.samples.firstDate, this.samples.lastDate];
  }

  /** The stretches of a time range without samples, though there may be some. */
  missingIn([from, to]: readonly [number, number]): [number, number][] {
    const { samples } = this;
    const interval = this.dataModel.limitsTrendTimeData.getSampleInterval();
    if (interval === 0) return [];
    const ends: [number, number][] = [
      [from, samples.firstDate ?? to],
      [samples.lastDate ?? to, to],
    ];
    return [...ends, ...samples.holes]
      .map(([start, end]): [number, number] => [Math.max(start, from), Math.min(end, to)])
      .filter(([start, end]) => end - start >= 2 * interval);
  }

  /** False while there are only live samples, if any: what was before them is still to be asked for. */
  get hasHistory(): boolean {
    return this._hasHistory;
  }

  /** Whether history was asked for that may still come. */
  get awaitsHistory(): boolean {
    return Date.now() < this.historyDue;
  }

  expectHistory(): void {
    this.historyDue = Date.now() + OVERDUE;
  }

  /** Whether the slot now shows something else than when the samples came. */
  get isOutdated(): boolean {
    const { trace } = this;
    return this.source != null && trace != null && trace.label !== this.source;
  }

  /** Whether the plant's clock was set back since the last live sample. The newest of a longer interval is older, too. */
  isSetBackTo(date: number): boolean {
    const interval = this.dataModel.limitsTrendTimeData.getSampleInterval();
    return date < this.lastLiveDate - MOST_DELAY - 2 * interval;
  }

  dropFrom(date: number): void {
    const { samples } = this;
    samples.dropLast(samples.length - firstRowFrom(samples.dates, date, samples.length));
    this.lastLiveDate = Number.NEGATIVE_INFINITY;
  }

  clearBuffer(): void {
    // Another interval has the same clock, but another point may have its samples later.
    if (this.trace?.label !== this.source) this.lastLiveDate = Number.NEGATIVE_INFINITY;
    if (this.samples.length > 0) {
      this.log.info`LimitsTrendTraceDataCache::clearBuffer .. clearing cache for trace id ${this.traceId}`;
      this.samples = new TraceSamples();
    }
    this.currentSample = null;
    this.source = null;
    this._hasHistory = false;
    this.historyDue = 0;
  }

  setCurrentData(sample: TraceSample): void {
    this.currentSample = sample;
    this.source ??= this.trace?.label ?? null;
  }

  getCurrentData(): TraceSample | null {
    return this.currentSample;
  }

  getCurrentValue(): number | null {
    return this.currentSample?.value ?? null;
  }

  getCurrentAlarm(): number | null {
    return this.currentSample?.alarm ?? null;
  }

  getCurrentMostImportantAlarm(): number | null {
    return this.currentSample?.mostImportantAlarm ?? null;
  }

  /**
   * The run replaces what is cached between its first and its last date. Beyond the limit, samples go at the end that
   * lies away from the run, and the oldest if it has filled a hole; but a first run stays whole until the next one. An answer
   * may come in several runs; before its last one, there is more to come.
   */
  addDataToBuffer(run: TraceSamples, isLive = false, isLast = true): void {
    const { samples } = this;
    const { firstDate: first } = samples;
    samples.merge(run, this.dataModel.limitsTrendTimeData.getSampleInterval());
    this.source ??= this.trace?.label ?? null;
    if (isLive) this.lastLiveDate = Math.max(this.lastLiveDate, run.lastDate ?? this.lastLiveDate);
    // A live run of several samples is a subscription's first answer.
    if (!isLive || run.length > 1) {
      this._hasHistory = true;
      if (isLast) this.historyDue = 0;
      else this.expectHistory();
    }

    // With less than a long window shows, its past would be blank, and new samples would find no room.
    const limit = Math.max(
      maxDataSamplesInCache,
      2 * this.dataModel.limitsTrendTimeData.getNumberOfSamples(),
    );
    const excess = samples.length - limit;
    if (excess <= 0 || first == null) return;
    this.drop(excess, (samples.firstDate as number) < first ? 'last' : 'first');
  }

  /** The sample at a date or, between samples, the value there; null where the trace has none. */
  getPoint(date: number): TraceSample | null {
    const { trace } = this;
    return trace && samplePoint(this.samples, date, trace.step);
  }

  /** What to draw in a time window: see `sampleWindow`. */
  getData(window: readonly [number, number]): TraceSample[] | null {
    const { trace } = this;
    return trace && sampleWindow(this.samples, window, trace.step);
  }

  logBuffer(): void {
    const { samples } = this;
    if (samples.length === 0 || !this.logger.passesFilter(LogGroups.Trend, LogLevel.debug)) return;
    const [first, last] = this.getDateRange().map((date) => new Date(date as number).toISOString());
    this.log
      .debug`LimitsTrendTraceDataCache::log .. traceId=${this.traceId}, data.length=${samples.length}, dateRange=[${first},${last}]`;
  }

  /**
   * What the window shows stays: live samples mustn't push out the past that a paused trend shows, and a view zoomed out
   * would ask for it again and again.
   */
  private drop(surplus: number, preferred: 'first' | 'last'): void {
    const { samples } = this;
    const [left, right] = this.dataModel.limitsTrendTimeData.visibleDateWindow;
    const before = left == null ? samples.length : firstRowFrom(samples.dates, left, samples.length);
    const after =
      right == null
        ? samples.length
        : samples.length - firstRowFrom(samples.dates, right + 1, samples.length);
    const excess = Math.min(surplus, before + after);
    const [spare, otherSpare] = preferred === 'first' ? [before, after] : [after, before];
    const fromOther = Math.min(Math.max(0, excess - spare), otherSpare);
    const fromFirst = preferred === 'first' ? excess - fromOther : fromOther;
    samples.dropFirst(fromFirst);
    samples.dropLast(excess - fromFirst);
  }

  private get trace(): LimitsTrendTraceData | null {
    return this.dataModel.limitsTrendTraces.trace(this.traceId);
  }
}
