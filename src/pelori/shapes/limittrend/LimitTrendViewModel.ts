import ko from 'knockout';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import type { RuntimeDataArray, TrendDataObject } from '#limitstrend/bridge/TrendDataObject.ts';
import { RuntimeFlagsEnum, TraceFlagEnum, TrendFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { PointHistoryProvider } from '#pelori/data/PointHistoryProvider.ts';
import { PointSubscriptionProvider } from '#pelori/data/PointSubscriptionProvider.ts';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { OutdatedNotice } from '#pelori/sections/OutdatedNotice.ts';
import type { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import type { Subscription } from '#services/entities/Subscription.ts';
import type { HistorySubscriptionOptions } from '#services/services/PointHistorySubscriptionService.ts';
import { HistorySampleMode, type PointHistoryResponse } from '#services/wire/generated/PointData.js';
import { currentValueOf, valuesOf } from './trendSamples.ts';
import {
  convertColumnDefinitionToLimitsTrendPlotConfig,
  convertScale,
  convertTrendDefinitionToLimitsTrendConfig,
  INTERVALS,
  numSamplesFromIntervalAndPeriod,
  PERIODS,
  type PlotConfig,
  type TrendConfig,
} from './trendSettings.ts';

/** Either may be handed over alone. */
export interface InitialConfig {
  trendConfig?: TrendConfig;
  plotConfig?: readonly PlotConfig[] | null;
}

/** For a definition that tells none, in seconds. */
const DEFAULT_INTERVAL = 5;
const DEFAULT_PERIOD = 3600;

/** How long the server may take to answer a subscription, and how often it is looked at, in milliseconds. */
const WATCH_PERIOD = 10_000;

/**
 * Feeds a limits trend: plays its trend data object. Samples come from the server's histories; what the operator changes
 * is kept here, and handed over again with every change of the settings.
 */
export class LimitTrendViewModel extends ContentViewModelBase implements TrendDataObject {
  readonly MIN_NUM_SAMPLES = 10;
  readonly MAX_NUM_SAMPLES = 4096;

  trendConfig: TrendConfig | null = null;
  plotConfig: PlotConfig[] | null = null;
  /** Null before the first answer of the server. */
  readonly initialConfig = ko.observable<InitialConfig | null>(null);
  readonly trendData = ko.observable<RuntimeDataArray | null>(null);

  currentValuesSubscription: Subscription | null = null;
  pointHistorySubscription: PointHistorySubscription | null = null;
  subscribedOptions: HistorySubscriptionOptions | undefined;
  /** As shown, in milliseconds. */
  latestSampleDateTime: number | null = null;
  readonly timeZoneOffset = DateTimeUtils.getTimeZoneOffset();
  /** UTC minus the server's time in minutes, as the first sample told it. */
  referenceBias: number | null = null;

  /** Whether the server no longer extends what the trend shows. */
  readonly isOutdated = ko.observable(false);
  readonly outdatedNotice = new OutdatedNotice(this.isOutdated, () => this.lastUpdateTime);
  private lastUpdateTime: number | null = null;
  private watchTimer: ReturnType<typeof setInterval> | undefined;

  override initialise(definition: PagePart): void {
    const trend = definition.trendDefinition;
    if (!trend) return;
    this.trendConfig = convertTrendDefinitionToLimitsTrendConfig(trend);
    this.updateTimeConfig(
      1000 * (ConvUtil.toNumber(trend.sampleInterval) || DEFAULT_INTERVAL),
      1000 * (ConvUtil.toNumber(trend.period) || DEFAULT_PERIOD),
    );
    const columns = trend.table?.columnDefinition ?? [];
    this.plotConfig = columns.map(convertColumnDefinitionToLimitsTrendPlotConfig);
  }

  /** The element is ready. */
  readonly ResolveDelayedBinding = (): void => this.createSubscriptions();

  /** Asks the server again after it has ended the subscriptions. */
  reload(): void {
    this.cancelSubscriptions();
    this.createSubscriptions();
  }

  override destroy(): void {
    this.cancelSubscriptions();
    super.destroy();
  }

  // Settings

  /** Hands over everything. Other samples than those subscribed need another subscription. */
  publishTrendConfig(): void {
    const { trendConfig, plotConfig, subscribedOptions } = this;
    if (!trendConfig) return;
    this.checkRealtime();
    this.initialConfig({ trendConfig, plotConfig });
    const { sampleInterval, sampleMode } = this.historyOptions();
    if (
      this.pointHistorySubscription &&
      (sampleInterval !== subscribedOptions?.sampleInterval || sampleMode !== subscribedOptions.sampleMode)
    ) {
      this.cancelSubscriptions();
      this.createSubscriptions();
    }
  }

  /** Fits the number of samples into its limits, at the cost of what isn't preferred. Times are in milliseconds. */
  updateTimeConfig(interval: number, period: number, preferInterval = true): void {
    const { trendConfig, MIN_NUM_SAMPLES, MAX_NUM_SAMPLES } = this;
    if (!trendConfig) return;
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
    Object.assign(trendConfig, { interval, numSamples: Math.min(numSamples, MAX_NUM_SAMPLES) });
  }

  /** A trend that turns live moves to its newest sample. */
  updateTrendFlags(flags: number): void {
    const { trendConfig, latestSampleDateTime: latest } = this;
    if (!trendConfig) return;
    const turnsLive = flags & ~trendConfig.trendFlags & TrendFlagEnum.Realtime;
    trendConfig.trendFlags = flags;
    if (turnsLive && latest != null) trendConfig.firstSampleDate = DateTimeUtils.jsTimeToVariantTime(latest);
  }

  /** A zoomed trend stands still. */
  checkRealtime(): void {
    const { xZoomStart, xZoomEnd, yZoomStart, yZoomEnd } = this.trendConfig ?? {};
    if (xZoomStart !== 0 || xZoomEnd !== 1 || yZoomStart !== 0 || yZoomEnd !== 1) this.setRealtime(false);
  }

  get Date(): number {
    return this.trendConfig?.firstSampleDate ?? 0;
  }

  set Date(date: number) {
    this.moveTo(date);
    this.publishTrendConfig();
  }

  get Flags(): number {
    return this.trendConfig?.trendFlags ?? 0;
  }

  set Flags(flags: number) {
    this.updateTrendFlags(flags);
    this.publishTrendConfig();
  }

  get Samples(): number {
    return this.trendConfig?.numSamples ?? 0;
  }

  set Samples(numSamples: number) {
    this.changeSettings({ numSamples });
  }

  get TimeLocation(): number {
    return this.trendConfig?.timeLocation ?? 0;
  }

  set TimeLocation(timeLocation: number) {
    this.changeSettings({ timeLocation });
  }

  get CurrentPlot(): number {
    return this.trendConfig?.currentTrace ?? 0;
  }

  set CurrentPlot(currentTrace: number) {
    this.changeSettings({ currentTrace });
  }

  get ViewInfo(): number {
    return this.trendConfig?.viewFlags ?? 0;
  }

  set ViewInfo(viewFlags: number) {
    this.changeSettings({ viewFlags });
  }

  // Requests of the trend; nobody reads the answers

  /** The scales of the plots change with it. */
  ChartRequestChangePercentMode(percentMode: number): 0 {
    const flags = this.Flags;
    const isPercent = percentMode > 0;
    if (isPercent !== (flags & TrendFlagEnum.Percent) > 0) {
      for (const plot of this.plotConfig ?? []) convertScale(plot, isPercent);
      this.updateTrendFlags(flags ^ TrendFlagEnum.Percent);
    }
    this.publishTrendConfig();
    return 0;
  }

  ChartRequestChangeSampleInterval(interval: number, flags: number, date: number, _bias?: number): 0 {
    return this.changeTime(date, flags, interval, this.Samples * this.interval, true);
  }

  ChartRequestChangeTimePeriod(periodIndex: number, flags: number, date: number, _bias?: number): 0 {
    const [, seconds] = PERIODS[periodIndex] ?? ['', DEFAULT_PERIOD];
    return this.changeTime(date, flags, this.interval, seconds * 1000, false);
  }

  ChartRequestCustomTimePeriod(
    _editPosition: number,
    date: number,
    _bias: number,
    numSamples: number,
    flags?: number,
  ): 0 {
    return this.changeTime(date, flags, this.interval, numSamples * this.interval, false);
  }

  OnZoomLevelChanged(xZoomStart: number, xZoomEnd: number, yZoomStart: number, yZoomEnd: number): 0 {
    return this.changeSettings({ xZoomStart, xZoomEnd, yZoomStart, yZoomEnd });
  }

  ChartRequestRuntimeData(_traceId: number, numSamples: number, date: number): 0 {
    const bias = (this.referenceBias ?? 0) * DateTimeUtils.millisecondsInAMinute;
    const time = DateTimeUtils.variantTimeToJsTime(date) - this.timeZoneOffset + bias;
    this.fetchData(isDate(date) ? time : Date.now(), numSamples);
    return 0;
  }

  ChartRequestServerStateUpdateAndEcho(): 0 {
    this.publishTrendConfig();
    return 0;
  }

  PlotRequestChangeEnabled(traceId: number, enabled: number): 0 {
    const { Enabled } = TraceFlagEnum;
    const traceFlags = this.plotConfig?.[traceId]?.traceFlags ?? 0;
    return this.changePlot(traceId, { traceFlags: enabled ? traceFlags | Enabled : traceFlags & ~Enabled });
  }

  PlotRequestChangeColor(traceId: number, color: number): 0 {
    return this.changePlot(traceId, { color });
  }

  PlotRequestChangeRange(traceId: number, low: number, high: number): 0 {
    if (traceId >= 0) return this.changePlot(traceId, { displayYRangeLow: low, displayYRangeHigh: high });
    if (this.trendConfig) Object.assign(this.trendConfig, { lowTrace: low, highTrace: high });
    return 0;
  }

  // What the display's definition decides, or the trend itself

  ChartRequestSave(..._configuration: number[]): 0 {
    return 0;
  }

  ChartRequestPlotSelected(_traceId: number, _selected: number): 0 {
    return 0;
  }

  ChartRequestSplitterPosition(_width: number, _height: number): 0 {
    return 0;
  }

  PlotRequestChangePointName(_traceId: number, _pointName: string): 0 {
    return 0;
  }

  PlotRequestChangeParamName(_traceId: number, _paramName: string): 0 {
    return 0;
  }

  PlotRequestChangePointParamNames(..._names: unknown[]): 0 {
    return 0;
  }

  ListQueryForChart(_queryType: number, _name: string, _paramsList?: undefined): 0 {
    return 0;
  }

  LocalToUTCRequestForChart(_localDate: unknown): 0 {
    return 0;
  }

  // Values

  createSubscriptions(): void {
    if (!this.trendConfig) return;
    this.createPointSubscription();
    this.createPointHistorySubscription();
    this.watchTimer ??= setInterval(() => this.isOutdated(this.isSilent()), WATCH_PERIOD);
  }

  cancelSubscriptions(): void {
    clearInterval(this.watchTimer);
    this.watchTimer = undefined;
    this.cancelPointSubscription();
    this.cancelPointHistorySubscription();
  }

  createPointSubscription(): void {
    if (this.currentValuesSubscription) return;
    const options = { includeUnits: true, includeRange: true };
    PointSubscriptionProvider.createPointSubscription(this.getPointParameters(), options, (subscription) => {
      this.currentValuesSubscription = subscription;
      // A live trend starts over at the newest sample; a paused one stays where the operator looks.
      if (this.trendConfig && this.isRealtime) {
        this.trendConfig.firstSampleDate = null;
        this.latestSampleDateTime = null;
      }
      subscription.itemsObservable?.subscribe({
        next: (items) => {
          if (subscription === this.currentValuesSubscription) this.onItems(items);
        },
        error: (error) =>
          log.error`LimitTrendViewModel::initialiseSubscriptions | Error occured while processing items update: ${error}`,
      });
    });
  }

  createPointHistorySubscription(): void {
    if (this.pointHistorySubscription) return;
    const options = this.historyOptions();
    this.subscribedOptions = options;
    PointHistoryProvider.createPointHistorySubscription(
      this.getPointParameters(),
      options,
      (subscription) => {
        this.pointHistorySubscription = subscription;
        subscription.itemsObservable?.subscribe({
          next: (history) => {
            if (subscription !== this.pointHistorySubscription) return;
            log.info`LimitTrendViewModel | new live point history available `;
            this.lastUpdateTime = Date.now();
            this.isOutdated(false);
            this.processData(history, true);
          },
          error: (error) =>
            log.error`LimitTrendViewModel | Error occured while processing live point history: ${error}`,
        });
      },
    );
  }

  cancelPointSubscription(): void {
    const subscription = this.currentValuesSubscription;
    this.currentValuesSubscription = null;
    if (subscription) PointSubscriptionProvider.cancelPointSubscription(subscription);
  }

  cancelPointHistorySubscription(): void {
    const subscription = this.pointHistorySubscription;
    this.pointHistorySubscription = null;
    if (subscription) PointHistoryProvider.cancelPointHistorySubscription(subscription);
  }

  /** @param endDate by the server's clock, in milliseconds */
  fetchData(endDate: number, numSamples: number): void {
    const { pointHistorySubscription: subscription } = this;
    const { sampleInterval, sampleMode } = this.historyOptions();
    PointHistoryProvider.getPointHistory(
      endDate / 1000,
      numSamples,
      sampleInterval,
      sampleMode,
      this.getPointParameters(),
      (history) => {
        // Samples of an earlier interval don't fit the others.
        if (history && subscription === this.pointHistorySubscription) this.processData(history, false);
      },
    );
  }

  /** The server lists its samples from the oldest on, the trend wants them from the newest on. */
  processData({ times, values: plots }: PointHistoryResponse, isRealtime: boolean): void {
    const { trendConfig } = this;
    if (!trendConfig) return;
    const { time = [], bias = [] } = times ?? {};
    const count = time.length;
    if (count === 0 || plots.length === 0) {
      this.startAt(Date.now());
      return;
    }
    const dates = time.map((_, index) => {
      const entry = count - 1 - index;
      return this.getProcessedJsTime(time[entry] as number, bias[entry] ?? 0);
    });
    this.latestSampleDateTime = Math.max(this.latestSampleDateTime ?? 0, dates[0] as number);
    this.startAt(this.latestSampleDateTime);
    // The trend would draw a line from the past that it shows to the present. It asks for what it lacks later on.
    if (isRealtime && !this.isRealtime) return;
    const values = plots.flatMap((plot) => valuesOf(plot, count));
    const noAlarms = values.map(() => 0);
    this.trendData([
      isRealtime ? RuntimeFlagsEnum.RealTimeUpdate : RuntimeFlagsEnum.LastDataPacket,
      this.getPlotIndexes(),
      [[...dates, ...dates.map(() => 0)], values, noAlarms, noAlarms],
    ]);
  }

  /** Shows the server's clock as the first sample's bias gives it. */
  getProcessedJsTime(time: number, bias: number): number {
    this.referenceBias ??= bias;
    return time * 1000 + this.timeZoneOffset - this.referenceBias * DateTimeUtils.millisecondsInAMinute;
  }

  updateLegendCurrentValues(items: readonly ProcessedPointValue[]): void {
    this.trendData([
      RuntimeFlagsEnum.CurrentValueUpdate,
      this.getPlotIndexes(),
      [[0, 0], items.map(currentValueOf), [], []],
    ]);
  }

  /** Those of the definition stay. */
  updateUnits(items: readonly ProcessedPointValue[]): void {
    const plots = this.plotConfig ?? [];
    if (items.length !== plots.length) return;
    for (const [index, plot] of plots.entries()) plot.paramUnits ??= items[index]?.units ?? null;
  }

  updateRange(items: readonly ProcessedPointValue[]): void {
    const plots = this.plotConfig ?? [];
    if (items.length !== plots.length) return;
    for (const [index, plot] of plots.entries()) {
      plot.pointYRangeLow = items[index]?.rangeLo ?? null;
      plot.pointYRangeHigh = items[index]?.rangeHi ?? null;
    }
  }

  getPointParameters(): PointReference[] {
    return (this.plotConfig ?? []).map(({ pointRaw, paramRaw }) => ({
      pointName: pointRaw,
      parameterName: paramRaw,
    }));
  }

  getPlotIndexes(): number[] {
    return (this.plotConfig ?? []).map(({ traceId }) => traceId);
  }

  private onItems(items: readonly ProcessedPointValue[]): void {
    log.info`LimitTrendViewModel::initialiseSubscriptions | Items changed`;
    this.updateLegendCurrentValues(items);
    const plotsBefore = JSON.stringify(this.plotConfig);
    this.updateUnits(items);
    this.updateRange(items);
    // Usually they come before the first samples, with which the plots are handed over.
    const isKnown = items.some(({ units, rangeLo }) => units != null || rangeLo != null);
    if (isKnown && this.initialConfig.peek() && JSON.stringify(this.plotConfig) !== plotsBefore) {
      this.publishTrendConfig();
    }
  }

  private get interval(): number {
    return this.trendConfig?.interval ?? 0;
  }

  private get isRealtime(): boolean {
    return (this.Flags & TrendFlagEnum.Realtime) !== 0;
  }

  private setRealtime(isRealtime: boolean): void {
    const { Realtime } = TrendFlagEnum;
    if (!this.trendConfig) return;
    this.trendConfig.trendFlags = isRealtime ? this.Flags | Realtime : this.Flags & ~Realtime;
  }

  /** Before its first sample a trend has no date, and nothing to show. */
  private startAt(time: number): void {
    const { trendConfig } = this;
    if (!trendConfig || trendConfig.firstSampleDate) return;
    trendConfig.firstSampleDate = DateTimeUtils.jsTimeToVariantTime(time);
    this.publishTrendConfig();
  }

  /** A date before the newest sample pauses the trend, any other makes it live. */
  private moveTo(date: number): void {
    if (!this.trendConfig || !isDate(date)) return;
    this.trendConfig.firstSampleDate = date;
    this.setRealtime(date >= DateTimeUtils.jsTimeToVariantTime(this.latestSampleDateTime ?? 0));
  }

  /** The flags tell whether the trend is live; without them, the date does. */
  private changeTime(
    date: number,
    flags: number | undefined,
    interval: number,
    period: number,
    preferInterval: boolean,
  ): 0 {
    if (!this.trendConfig) return 0;
    if (flags === undefined) {
      this.moveTo(date);
    } else {
      this.updateTrendFlags(flags);
      if (isDate(date)) this.trendConfig.firstSampleDate = date;
    }
    this.updateTimeConfig(interval, period, preferInterval);
    this.publishTrendConfig();
    return 0;
  }

  private changeSettings(settings: Partial<TrendConfig>): 0 {
    if (this.trendConfig) Object.assign(this.trendConfig, settings);
    this.publishTrendConfig();
    return 0;
  }

  /**
   * Hands the plot over by itself, not as a series: the trend then asks for the samples of one that is shown again, and
   * gets back what an earlier answer took away.
   */
  private changePlot(traceId: number, settings: Partial<PlotConfig>): 0 {
    const plot = this.plotConfig?.[traceId];
    if (!plot) return 0;
    Object.assign(plot, settings);
    const { FirstTrace, LastTrace } = TraceFlagEnum;
    this.initialConfig({
      plotConfig: [{ ...plot, traceFlags: plot.traceFlags & ~(FirstTrace | LastTrace) }],
    });
    return 0;
  }

  private historyOptions() {
    const { SAMPLE_MODE_AVERAGE, SAMPLE_MODE_SNAPSHOT } = HistorySampleMode;
    const sampleMode = this.Flags & TrendFlagEnum.Average ? SAMPLE_MODE_AVERAGE : SAMPLE_MODE_SNAPSHOT;
    return { numSamples: this.Samples, sampleInterval: this.interval, sampleMode };
  }

  /** The server hasn't answered, has ended a subscription, or owes more than one sample. */
  private isSilent(): boolean {
    const subscriptions = [this.currentValuesSubscription, this.pointHistorySubscription];
    const sinceLastUpdate = Date.now() - (this.lastUpdateTime ?? 0);
    return (
      subscriptions.some((subscription) => !subscription?.status) ||
      sinceLastUpdate > 2 * this.interval + WATCH_PERIOD
    );
  }
}

/** The trend sends 0 or -1 for none. */
function isDate(date: number): boolean {
  return date > 0;
}
