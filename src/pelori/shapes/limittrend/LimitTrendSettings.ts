import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { TrendFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { TrendDefinition } from '#pelori/data/ViewDefinition.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import type { HistorySubscriptionOptions } from '#services/services/PointHistorySubscriptionService.ts';
import { HistorySampleMode } from '#services/wire/generated/PointData.js';
import {
  convertColumnDefinitionToLimitsTrendPlotConfig,
  convertScale,
  convertTrendDefinitionToLimitsTrendConfig,
  INTERVALS,
  numSamplesFromIntervalAndPeriod,
  PERIODS,
  type PlotConfig,
  type ToldPlot,
  type TrendConfig,
} from './trendSettings.ts';

/** What a definition without an interval or a period gets, in seconds. */
const DEFAULT_INTERVAL = 5;
const DEFAULT_PERIOD = 3600;

/** What a limits trend shows, and how: as its display defines it, and as the operator has changed it since. */
export class LimitTrendSettings {
  readonly MIN_NUM_SAMPLES = 10;
  readonly MAX_NUM_SAMPLES = 4096;
  readonly trendConfig: TrendConfig;
  /** Their scales are in the plots' units, in percent mode, too. */
  readonly plotConfig: PlotConfig[];

  constructor(definition: TrendDefinition) {
    this.trendConfig = convertTrendDefinitionToLimitsTrendConfig(definition);
    this.updateTimeConfig(
      1000 * (ConvUtil.toNumber(definition.sampleInterval) || DEFAULT_INTERVAL),
      1000 * (ConvUtil.toNumber(definition.period) || DEFAULT_PERIOD),
    );
    const columns = definition.table?.columnDefinition ?? [];
    this.plotConfig = columns.map(convertColumnDefinitionToLimitsTrendPlotConfig);
  }

  get isRealtime(): boolean {
    return this.has(TrendFlagEnum.Realtime);
  }

  /** Fits the number of samples into its limits, at the cost of what isn't preferred. Times are in milliseconds. */
  updateTimeConfig(interval: number, period: number, preferInterval = true): void {
    const { MIN_NUM_SAMPLES, MAX_NUM_SAMPLES } = this;
    let numSamples = numSamplesFromIntervalAndPeriod(interval, period);
    if (numSamples > MAX_NUM_SAMPLES && !preferInterval) {
      const offered = INTERVALS.map(([milliseconds]) => milliseconds);
      interval = offered.find((longer) => longer >= period / MAX_NUM_SAMPLES) ?? Math.max(...offered);
      numSamples = numSamplesFromIntervalAndPeriod(interval, period);
    }
    if (numSamples < MIN_NUM_SAMPLES) {
      const offered = PERIODS.slice(1).map(([, seconds]) => seconds * 1000);
      const longer = offered.find((milliseconds) => milliseconds >= interval * MIN_NUM_SAMPLES);
      numSamples = longer ? numSamplesFromIntervalAndPeriod(interval, longer) : MIN_NUM_SAMPLES;
    }
    Object.assign(this.trendConfig, { interval, numSamples: Math.min(numSamples, MAX_NUM_SAMPLES) });
  }

  /** A trend that turns live moves to its newest sample. */
  updateTrendFlags(flags: number, latestSample: number | null): void {
    const { trendConfig } = this;
    const changed = flags ^ trendConfig.trendFlags;
    trendConfig.trendFlags = flags;
    if (changed & flags & TrendFlagEnum.Realtime && latestSample != null) {
      trendConfig.firstSampleDate = DateTimeUtils.jsTimeToVariantTime(latestSample);
    }
  }

  /** A plot's scale, as the trend tells it, in units; nothing while it can't be known. */
  readScale(traceId: number, scale: readonly [low: number, high: number]): Partial<PlotConfig> {
    const plot = this.plotConfig[traceId];
    const inUnits = plot && this.isInPercent ? convertScale(plot, scale, false) : scale;
    return inUnits ? { displayYRangeLow: inUnits[0], displayYRangeHigh: inUnits[1] } : {};
  }

  /** The plot as the trend is told of it. Without a scale, the trend keeps the one that it has. */
  describePlot(plot: PlotConfig): ToldPlot {
    if (!this.isInPercent) return plot;
    const scale = convertScale(plot, [plot.displayYRangeLow, plot.displayYRangeHigh], true);
    return { ...plot, displayYRangeLow: scale?.[0] ?? null, displayYRangeHigh: scale?.[1] ?? null };
  }

  /** A window that ends before the newest sample, or begins after it, is paused; any other is live. */
  moveTo(date: number, latestSample: number | null): void {
    if (!isDate(date)) return;
    const { trendConfig } = this;
    const latest = latestSample ?? 0;
    const end = DateTimeUtils.variantTimeToJsTime(date);
    const start = end - trendConfig.interval * (trendConfig.numSamples - 1);
    trendConfig.firstSampleDate = date;
    this.set(TrendFlagEnum.Realtime, end >= latest && (latestSample == null || start <= latest));
  }

  /** A zoomed trend stands still. */
  checkRealtime(): void {
    const { xZoomStart, xZoomEnd, yZoomStart, yZoomEnd } = this.trendConfig;
    if (xZoomStart !== 0 || xZoomEnd !== 1 || yZoomStart !== 0 || yZoomEnd !== 1) {
      this.set(TrendFlagEnum.Realtime, false);
    }
  }

  /** Takes over the points' ranges, and units where the definition gives none. Returns whether anything changed. */
  updatePlots(items: readonly ProcessedPointValue[]): boolean {
    const { plotConfig } = this;
    if (items.length !== plotConfig.length) return false;
    const before = JSON.stringify(plotConfig);
    for (const [index, plot] of plotConfig.entries()) {
      plot.paramUnits ??= items[index]?.units ?? null;
      plot.pointYRangeLow = items[index]?.rangeLo ?? null;
      plot.pointYRangeHigh = items[index]?.rangeHi ?? null;
    }
    return JSON.stringify(plotConfig) !== before;
  }

  getPointParameters(): PointReference[] {
    return this.plotConfig.map(({ pointRaw, paramRaw }) => ({
      pointName: pointRaw,
      parameterName: paramRaw,
    }));
  }

  getPlotIndexes(): number[] {
    return this.plotConfig.map(({ traceId }) => traceId);
  }

  get sampleMode(): HistorySampleMode {
    const { SAMPLE_MODE_AVERAGE, SAMPLE_MODE_SNAPSHOT } = HistorySampleMode;
    return this.has(TrendFlagEnum.Average) ? SAMPLE_MODE_AVERAGE : SAMPLE_MODE_SNAPSHOT;
  }

  get historyOptions(): HistorySubscriptionOptions {
    const { interval, numSamples } = this.trendConfig;
    return { numSamples, sampleInterval: interval, sampleMode: this.sampleMode };
  }

  private get isInPercent(): boolean {
    return this.has(TrendFlagEnum.Percent);
  }

  private has(flag: number): boolean {
    return (this.trendConfig.trendFlags & flag) !== 0;
  }

  private set(flag: number, isSet: boolean): void {
    const { trendConfig } = this;
    trendConfig.trendFlags = isSet ? trendConfig.trendFlags | flag : trendConfig.trendFlags & ~flag;
  }
}

/** The trend sends 0 or -1 for none. */
export function isDate(date: number): boolean {
  return date > 0;
}
