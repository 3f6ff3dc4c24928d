import { LogLevel } from '#core/logging/LogLevel.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import { SignalBase } from '#trend/models/SignalBase.ts';
import type { ChartDataRows, TrendRange } from '#trend/models/TrendChart.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { chartRows } from './chartRows.ts';
import { RuntimeFlagsEnum } from './LimitsTrendConstants.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import { LimitsTrendTraceDataCache } from './LimitsTrendTraceDataCache.ts';
import {
  checkPacket,
  decodeRuntimeData,
  describePacket,
  hasFlags,
  packSamples,
  type RuntimeDataPacket,
  timestampAt,
} from './runtimeData.ts';

/** A stretch of history to ask for. */
export interface DataRequestRange {
  /** Whether the stretch doesn't join the cached samples, which are dropped then. */
  gapDetected: boolean;
  /** In milliseconds since 1970. */
  dateRange: [from: number, to: number];
}

/**
 * The samples of all traces of a limits trend. Raises `currentValues` when current samples came or went, and `clockSetBack`
 * when the samples of a live trend go on at an earlier time.
 */
export class LimitsTrendDataCache extends SignalBase {
  private dataModel!: LimitsTrendContext;
  /** Indexed by trace id. */
  private buffers: readonly LimitsTrendTraceDataCache[] = [];
  /** How far a new sample was ahead of this computer's clock, at most: some plots have theirs late, or seldom. */
  private clockOffset = Number.NEGATIVE_INFINITY;
  /** While the trend is paused, live samples are kept but not drawn. */
  private hasUndrawnSamples = false;
  private readonly log = trendLog(this.logger);

  constructor(private readonly logger: LimitsTrendLogger) {
    super();
  }

  initialize(dataModel: LimitsTrendContext): void {
    this.dataModel = dataModel;
    const { limitsTrendTraces: traces, limitsTrendTimeData: timeData } = dataModel;
    this.buffers = Array.from(
      { length: traces.maxTraces },
      (_, id) => new LimitsTrendTraceDataCache(id, dataModel, this.logger),
    );
    timeData.addSignalListener('sampleInterval', () => this.clear());
    timeData.addSignalListener(['realtime', 'dateWindow'], () => {
      if (this.hasUndrawnSamples) dataModel.updateData(this.getTrazelsData());
    });
    traces.addSignalListener(['removed', 'visible', 'point', 'param'], (_name, id: number) => {
      // Limits that are not shown now go too, or they would come back with the samples of another point.
      this.clearTraces([id, ...traces.getLimitTracesForTrace(id, false)]);
    });
    traces.addSignalListener('traces', () => {
      const outdated = this.buffers.filter(
        (buffer) => !traces.trace(buffer.getTraceId())?.enabled || buffer.isOutdated,
      );
      this.clearTraces(outdated.map((buffer) => buffer.getTraceId()));
    });
  }

  clear(): void {
    this.clearTraces();
  }

  /**
   * Without ids, empties all traces that have samples. Named ones lose their current sample in any case, since it may be
   * that of another point, and no longer wait for their history.
   */
  clearTraces(traceIds?: readonly number[]): void {
    const filled = this.buffers.filter((buffer) =>
      traceIds
        ? traceIds.includes(buffer.getTraceId()) &&
          (buffer.getBuffer().length > 0 || buffer.getCurrentData() || buffer.awaitsHistory)
        : buffer.getBuffer().length > 0,
    );
    if (filled.length === 0) return;
    for (const buffer of filled) buffer.clearBuffer();
    // Without rows the chart would go on showing what it has.
    this.dataModel.updateData(this.getTrazelsData() ?? []);
    this.signalChanged('currentValues');
  }

  getTraceDataCache(traceId: number | null | undefined): LimitsTrendTraceDataCache | null {
    return this.buffers[traceId ?? -1] ?? null;
  }

  /** From the oldest to the newest sample of any value plot. */
  getDateRange(): TrendRange {
    let [oldest, newest]: TrendRange = [null, null];
    for (const buffer of this.valueBuffers()) {
      const [first, last] = buffer.getDateRange();
      if (first != null && (oldest == null || first < oldest)) oldest = first;
      if (last != null && (newest == null || last > newest)) newest = last;
    }
    return [oldest, newest];
  }

  /**
   * What is missing of a time range, or null. A range that reaches out of the cached one is extended to a whole period
   * beyond it, so that the next step in that direction needs no request.
   */
  calculateDateRangeForDataRequest(
    [from, to]: TrendRange,
    traceId: number | null = null,
  ): DataRequestRange | null {
    const cached = traceId == null ? this.getDateRange() : this.getTraceDataCache(traceId)?.getDateRange();
    if (from == null || to == null || !cached) return null;
    const [oldest, newest] = cached;
    if (oldest == null || newest == null) return { gapDetected: false, dateRange: [from, to] };
    const all =
      traceId == null ? this.holesIn([oldest, newest]) : this.getTraceDataCache(traceId)?.getBuffer().holes;
    const holes = (all ?? []).filter(([start, end]) => start < to && end > from);
    const isCached = oldest <= from && to <= newest;
    if (isCached && holes.length === 0) return null;

    const timeData = this.dataModel.limitsTrendTimeData;
    const period = timeData.period ?? 0;
    const interval = timeData.getSampleInterval();
    const firstMissing = Math.max(from, Math.min(newest, ...holes.map(([start]) => start)));
    const lastMissing = Math.min(to, Math.max(oldest, ...holes.map(([, end]) => end)));
    let dateRange: [number, number] = [from, to];
    if (isCached) dateRange = [firstMissing, lastMissing];
    else if (oldest <= from && from <= newest) dateRange = [firstMissing, Math.max(newest + period, to)];
    else if (oldest <= to && to <= newest) dateRange = [Math.min(oldest - period, from), lastMissing];
    const gapDetected = dateRange[1] + interval < oldest || dateRange[0] - interval > newest;
    return { gapDetected, dateRange };
  }

  /** Up to when there may be samples; null while no new one is known. This computer's clock may tell another time. */
  get now(): number | null {
    return Number.isFinite(this.clockOffset) ? Date.now() + this.clockOffset : null;
  }

  /** To be called with the date of a sample that the plant has just taken. */
  noteNewSample(date: number): void {
    this.clockOffset = Math.max(this.clockOffset, date - Date.now());
  }

  /** Whether the past of any value plot has been asked for. */
  get hasHistory(): boolean {
    return this.valueBuffers().some((buffer) => buffer.hasHistory);
  }

  /** Whether history was asked for that may still come. */
  get awaitsHistory(): boolean {
    return this.enabledBuffers().some((buffer) => buffer.awaitsHistory);
  }

  /** To be called when the history of all plots is asked for. */
  expectHistory(): void {
    for (const buffer of this.enabledBuffers()) buffer.expectHistory();
  }

  /**
   * How much all plots and limits on view together lack of the past in a time range, in milliseconds, perhaps without what
   * may still come.
   */
  measureMissing([from, to]: TrendRange, withAwaited = true): number {
    if (from == null || to == null) return 0;
    const end = Math.min(to, this.now ?? to);
    const missing = this.enabledBuffers()
      .filter((buffer) => withAwaited || !buffer.awaitsHistory)
      .flatMap((buffer) => buffer.missingIn([from, end]));
    return missing.reduce((total, [start, stop]) => total + stop - start, 0);
  }

  /** The last sample in a time range that comes after a stretch without any; null without one. */
  lastHoleEnd([from, to]: TrendRange): number | null {
    if (from == null || to == null) return null;
    const ends = this.enabledBuffers().flatMap((buffer) => {
      const newest = buffer.getDateRange()[1];
      return buffer
        .missingIn([from, to])
        .flatMap(([, end]) => (newest != null && end <= newest ? [end] : []));
    });
    return ends.length > 0 ? Math.max(...ends) : null;
  }

  /** What a plot that is shown anew needs of its past: what the others have, or the window if that is more or in pieces. */
  getDateRangeForNewPlots(): TrendRange {
    const { limitsTrendTimeData: timeData } = this.dataModel;
    const { dateWindow } = timeData;
    const cached = this.getDateRange();
    const [from, to, oldest, newest] = [...dateWindow, ...cached].map(Number) as [
      number,
      number,
      number,
      number,
    ];
    const hasWindow = oldest - from < timeData.getSampleInterval() && to <= newest;
    const isWhole = this.valueBuffers().every((buffer) => buffer.getBuffer().holes.length === 0);
    return isWhole && hasWindow && this.hasHistory ? cached : dateWindow;
  }

  /** The chart's rows for all that is cached; null if that is less than two samples apart in time. */
  getTrazelsData(): ChartDataRows | null {
    this.hasUndrawnSamples = false;
    const start = this.logger.measureStart();
    const [from, to] = this.getDateRange();
    if (from == null || to == null || from === to) {
      this.log.warn`LimitsTrendDataCache::getTrazelsData .. invalid dateRange=[${from}, ${to}]`;
      return null;
    }
    const columns = this.dataModel.limitsTrendTraces.trazelsTraces().map(({ id, step }) => ({
      samples: (this.buffers[id] as LimitsTrendTraceDataCache).getBuffer(),
      step,
    }));
    const rows = chartRows(columns, [from, to]);
    this.logger.measureEnd(LogGroups.Trend, 'LimitsTrendDataCache::getTrazelsData .. collect data', start);
    this.debug(() => [
      `LimitsTrendDataCache::getTrazelsData .. dateRange=[${isoText(from)},${isoText(to)}], rows=${rows.length}`,
    ]);
    return rows;
  }

  /** Null for data that can't be read, which is logged. */
  variantDataToJsData(data: unknown): RuntimeDataPacket | null {
    return decodeRuntimeData(data, this.logger);
  }

  /** Stores a packet. Returns whether the chart needs new rows. */
  setData(received: RuntimeDataPacket | null): boolean {
    const start = this.logger.measureStart();
    const packet = checkPacket(received, this.logger);
    if (!packet) return false;
    const { flags } = packet;
    this.debug(() =>
      describePacket(packet, this.logger).map((line) => `LimitsTrendDataCache::logNewData .. ${line}`),
    );

    if (hasFlags(flags, RuntimeFlagsEnum.CurrentValueUpdate)) {
      this.debug(() => ['LimitsTrendDataCache::setData .. current values update']);
      this.setCurrentDataInTraces(packet);
      return false;
    }
    if (hasFlags(flags, RuntimeFlagsEnum.ResetTraceData)) {
      this.debug(() => ['LimitsTrendDataCache::setData .. Replace trace data request']);
      for (const id of packet.traces) this.getTraceDataCache(id)?.clearBuffer();
    }
    const isSetBack = hasFlags(flags, RuntimeFlagsEnum.RealTimeUpdate) && this.followClock(packet);
    const previousNewest = this.getDateRange()[1] ?? Number.NEGATIVE_INFINITY;
    this.addDataToTraces(packet);
    this.logger.measureEnd(LogGroups.Trend, 'LimitsTrendDataCache::setData .. collect data', start);

    if (!hasFlags(flags, RuntimeFlagsEnum.RealTimeUpdate)) return true;
    this.noteNewSample(timestampAt(packet, 0));
    const newest = this.getDateRange()[1];
    const isNews = this.dataModel.limitsTrendTimeData.realtime && newest != null && newest > previousNewest;
    this.hasUndrawnSamples = !isNews;
    if (isSetBack) this.signalChanged('clockSetBack');
    return isNews;
  }

  /**
   * Forgets what the plant had after the time to which its clock was set back, or no new sample would be drawn before that
   * is over. A paused trend keeps what it shows. Returns whether the clock was set back.
   */
  private followClock(packet: RuntimeDataPacket): boolean {
    const date = timestampAt(packet, 0);
    const isSetBack = packet.traces.some((id) => this.getTraceDataCache(id)?.isSetBackTo(date));
    if (!isSetBack || !this.dataModel.limitsTrendTimeData.realtime) return false;
    for (const buffer of this.buffers) buffer.dropFrom(date);
    this.clockOffset = Number.NEGATIVE_INFINITY;
    return true;
  }

  private valueBuffers(): LimitsTrendTraceDataCache[] {
    return this.dataModel.limitsTrendTraces
      .valueTraces()
      .map(({ id }) => this.buffers[id])
      .filter((buffer) => buffer != null);
  }

  /** The stretches in which a plot or limit on view has no samples, though the plant may have had values. */
  private holesIn(range: readonly [number, number]): [number, number][] {
    return this.enabledBuffers()
      .filter((buffer) => buffer.getBuffer().length > 0)
      .flatMap((buffer) => buffer.missingIn(range));
  }

  private enabledBuffers(): LimitsTrendTraceDataCache[] {
    const { limitsTrendTraces: traces } = this.dataModel;
    return this.buffers.filter((buffer) => traces.trace(buffer.getTraceId())?.enabled);
  }

  private addDataToTraces(packet: RuntimeDataPacket): void {
    const isLive = hasFlags(packet.flags, RuntimeFlagsEnum.RealTimeUpdate);
    const isLast = isLive || hasFlags(packet.flags, RuntimeFlagsEnum.LastDataPacket);
    for (const [id, samples] of packSamples(packet)) {
      // A plot that is shown again asks for its past only if it has none.
      const isHidden = this.dataModel.limitsTrendTraces.trace(id)?.enabled === false;
      if (!isHidden) this.receiver(id)?.addDataToBuffer(samples, isLive, isLast);
    }
    this.debug(() => {
      const range = this.getDateRange().map((date) => date && isoText(date));
      return [`LimitsTrendDataCache::logBuffer .. dateRange=[${range}]`];
    });
    for (const buffer of this.buffers) buffer.logBuffer();
  }

  private setCurrentDataInTraces(packet: RuntimeDataPacket): void {
    for (const [id, samples] of packSamples(packet)) {
      if (samples.length > 0) this.receiver(id)?.setCurrentData(samples.at(0));
    }
    this.signalChanged('currentValues');
  }

  /** Where a trace's samples go: nowhere while its plot waits for another point, for they are still of the old one. */
  private receiver(traceId: number): LimitsTrendTraceDataCache | null {
    const { limitsTrendTraces: traces } = this.dataModel;
    const trace = traces.trace(traceId);
    const plot = traces.trace(trace?.reference) ?? trace;
    return plot?.isUnconfirmed ? null : this.getTraceDataCache(traceId);
  }

  /** Makes the lines only if they are logged. */
  private debug(lines: () => string[]): void {
    if (!this.logger.passesFilter(LogGroups.Trend, LogLevel.debug)) return;
    for (const line of lines()) this.logger.debug(LogGroups.Trend, line);
  }
}

function isoText(date: number): string {
  return new Date(date).toISOString();
}
