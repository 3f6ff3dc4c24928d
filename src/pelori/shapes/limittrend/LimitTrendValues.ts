import ko from 'knockout';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import type { RuntimeDataArray } from '#limitstrend/bridge/TrendDataObject.ts';
import { RuntimeFlagsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { arrivalTime } from '#pelori/data/arrivalTime.ts';
import { PointHistoryProvider } from '#pelori/data/PointHistoryProvider.ts';
import { PointSubscriptionProvider } from '#pelori/data/PointSubscriptionProvider.ts';
import { log } from '#pelori/page/log.ts';
import type { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import type { Subscription } from '#services/entities/Subscription.ts';
import type { HistorySubscriptionOptions } from '#services/services/PointHistorySubscriptionService.ts';
import type { PointHistoryResponse } from '#services/wire/generated/PointData.js';
import { isDate, type LimitTrendSettings } from './LimitTrendSettings.ts';
import { currentValueOf, valuesOf } from './trendSamples.ts';

/** How long the server may take to answer a subscription, and how often it is looked at, in milliseconds. */
const WATCH_PERIOD = 10_000;

/**
 * The values of a limits trend. Two subscriptions bring what is new: one the current values with their units and ranges, one
 * a sample for each interval, after those of the whole window. What is older is asked for once.
 */
export class LimitTrendValues {
  readonly trendData = ko.observable<RuntimeDataArray | null>(null);
  currentValuesSubscription: Subscription | null = null;
  pointHistorySubscription: PointHistorySubscription | null = null;
  subscribedOptions: HistorySubscriptionOptions | undefined;
  /** Time of the newest sample as the trend shows it, in milliseconds. */
  latestSampleDateTime: number | null = null;
  readonly timeZoneOffset = DateTimeUtils.getTimeZoneOffset();
  /** UTC minus the server's time in minutes, as the first sample told it. */
  referenceBias: number | null = null;

  /** Whether the server no longer extends what the trend shows. */
  readonly isOutdated = ko.observable(false);
  lastUpdateTime: number | null = null;
  /** Later than the last update has come, if the computer slept meanwhile. */
  private lastReadTime = 0;
  /** Asks again for the history that the server didn't give; null when there is none such. */
  readonly refusedHistory = ko.observable<(() => void) | null>(null);
  private watchTimer: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly settings: LimitTrendSettings,
    /** Called when the trend has to hear of other settings. */
    private readonly onSettingsChanged: () => void,
  ) {}

  createSubscriptions(): void {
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

  restart(): void {
    this.cancelSubscriptions();
    this.createSubscriptions();
  }

  /** Subscribes anew where the settings ask for other samples than those that are subscribed. */
  followSettings(): void {
    if (this.pointHistorySubscription && !this.fits(this.subscribedOptions)) this.restart();
  }

  /** Asks for so many samples up to an OLE date or, without one, up to now. */
  requestHistory(date: number, numSamples: number): void {
    const bias = (this.referenceBias ?? 0) * DateTimeUtils.millisecondsInAMinute;
    const time = DateTimeUtils.variantTimeToJsTime(date) - this.timeZoneOffset + bias;
    this.fetchData(isDate(date) ? time : Date.now(), numSamples);
  }

  /** @param endDate by the server's clock, in milliseconds */
  fetchData(endDate: number, numSamples: number): void {
    const { settings } = this;
    const { historyOptions: options } = settings;
    this.refusedHistory(null);
    PointHistoryProvider.getPointHistory(
      endDate / 1000,
      numSamples,
      settings.trendConfig.interval,
      settings.sampleMode,
      settings.getPointParameters(),
      (history) => {
        if (!this.fits(options)) return;
        if (history) this.processData(history, false);
        else this.refusedHistory(() => this.fetchData(endDate, numSamples));
        // The trend may have dropped them with the samples of another window or plot.
        const { items } = this.currentValuesSubscription ?? {};
        if (items) this.updateLegendCurrentValues(items);
      },
    );
  }

  /** The server lists its samples from the oldest on, the trend wants them from the newest on. */
  processData({ times, values: plots }: PointHistoryResponse, isRealtime: boolean): void {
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
    // The server's clock was set back: a live trend starts over, a paused one stays where the operator looks. The newest
    // sample of a longer interval is older, too.
    const earliest = (this.latestSampleDateTime ?? 0) - 2 * this.settings.trendConfig.interval;
    if (isRealtime && (dates[0] as number) < earliest) {
      this.latestSampleDateTime = null;
      if (this.settings.isRealtime) this.settings.trendConfig.firstSampleDate = null;
    }
    // A trend that starts over may have another interval, whose newest sample is older than the last one before.
    const latest = this.settings.trendConfig.firstSampleDate ? this.latestSampleDateTime : null;
    this.latestSampleDateTime = Math.max(latest ?? 0, dates[0] as number);
    this.startAt(this.latestSampleDateTime);
    const values = plots.flatMap((plot) => valuesOf(plot, count));
    const noAlarms = values.map(() => 0);
    this.trendData([
      isRealtime ? RuntimeFlagsEnum.RealTimeUpdate : RuntimeFlagsEnum.LastDataPacket,
      this.settings.getPlotIndexes(),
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
      this.settings.getPlotIndexes(),
      [[0, 0], items.map(currentValueOf), [], []],
    ]);
  }

  private createPointSubscription(): void {
    if (this.currentValuesSubscription) return;
    const { settings } = this;
    const options = { includeUnits: true, includeRange: true };
    const points = settings.getPointParameters();
    PointSubscriptionProvider.createPointSubscription(points, options, (subscription) => {
      this.currentValuesSubscription = subscription;
      // A live trend starts over at the newest sample; a paused one stays where the operator looks.
      if (settings.isRealtime) settings.trendConfig.firstSampleDate = null;
      subscription.itemsObservable?.subscribe({
        next: (items) => {
          if (subscription === this.currentValuesSubscription) this.onItems(items);
        },
        error: (error) =>
          log.error`LimitTrendViewModel::initialiseSubscriptions | Error occured while processing items update: ${error}`,
      });
    });
  }

  private createPointHistorySubscription(): void {
    if (this.pointHistorySubscription) return;
    const { historyOptions: options } = this.settings;
    this.subscribedOptions = options;
    const points = this.settings.getPointParameters();
    PointHistoryProvider.createPointHistorySubscription(points, options, (subscription) => {
      this.pointHistorySubscription = subscription;
      subscription.itemsObservable?.subscribe({
        next: (history) => {
          if (subscription !== this.pointHistorySubscription) return;
          log.info`LimitTrendViewModel | new live point history available `;
          this.lastUpdateTime = arrivalTime();
          this.lastReadTime = Date.now();
          this.isOutdated(false);
          this.processData(history, true);
        },
        error: (error) =>
          log.error`LimitTrendViewModel | Error occured while processing live point history: ${error}`,
      });
    });
  }

  private cancelPointSubscription(): void {
    const subscription = this.currentValuesSubscription;
    this.currentValuesSubscription = null;
    if (subscription) PointSubscriptionProvider.cancelPointSubscription(subscription);
  }

  private cancelPointHistorySubscription(): void {
    const subscription = this.pointHistorySubscription;
    this.pointHistorySubscription = null;
    if (subscription) PointHistoryProvider.cancelPointHistorySubscription(subscription);
  }

  private onItems(items: readonly ProcessedPointValue[]): void {
    log.info`LimitTrendViewModel::initialiseSubscriptions | Items changed`;
    this.updateLegendCurrentValues(items);
    // Usually they come before the first samples, with which the plots are handed over.
    const isKnown = items.some(({ units, rangeLo }) => units != null || rangeLo != null);
    if (this.settings.updatePlots(items) && isKnown && this.settings.trendConfig.firstSampleDate) {
      this.onSettingsChanged();
    }
  }

  /** Samples of another interval or mode don't fit those that the trend has. */
  private fits(options: HistorySubscriptionOptions | undefined): boolean {
    const { sampleInterval, sampleMode } = this.settings.historyOptions;
    return options?.sampleInterval === sampleInterval && options.sampleMode === sampleMode;
  }

  /** Before its first sample a trend has no date, and nothing to show. */
  private startAt(time: number): void {
    const { trendConfig } = this.settings;
    if (trendConfig.firstSampleDate) return;
    trendConfig.firstSampleDate = DateTimeUtils.jsTimeToVariantTime(time);
    this.onSettingsChanged();
  }

  /** The server hasn't answered, has ended a subscription, or owes more than one sample. */
  private isSilent(): boolean {
    const subscriptions = [this.currentValuesSubscription, this.pointHistorySubscription];
    return (
      subscriptions.some((subscription) => !subscription?.status) ||
      Date.now() - this.lastReadTime > 2 * this.settings.trendConfig.interval + WATCH_PERIOD
    );
  }
}
