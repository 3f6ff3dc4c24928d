import ko from 'knockout';
import type { TrendDataObject } from '#limitstrend/bridge/TrendDataObject.ts';
import { TraceFlagEnum, TrendFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';
import { OutdatedNotice } from '#pelori/sections/OutdatedNotice.ts';
import { isDate, LimitTrendSettings } from './LimitTrendSettings.ts';
import { LimitTrendValues } from './LimitTrendValues.ts';
import { PERIODS, type PlotConfig, type ToldPlot, type TrendConfig } from './trendSettings.ts';

/** Either may be handed over alone. */
export interface InitialConfig {
  trendConfig?: TrendConfig;
  plotConfig?: readonly ToldPlot[] | null;
}

/**
 * Feeds a limits trend: plays its trend data object, which hands over settings and values and takes requests.
 *
 *     display ──▶ LimitTrendSettings ──initialConfig──▶ ┌────────┐
 *                    ▲         ▲ changes                │ limits │
 *        first date, │         └──────── requests ◀──── │ trend  │
 *        units       │                                  │        │
 *     server ──▶ LimitTrendValues ───────trendData────▶ └────────┘
 */
export class LimitTrendViewModel extends ContentViewModelBase implements TrendDataObject {
  /** Null before the first answer of the server. */
  readonly initialConfig = ko.observable<InitialConfig | null>(null);
  settings!: LimitTrendSettings;
  values!: LimitTrendValues;
  /** A display that doesn't define the trend has nothing to show. */
  private isDefined = false;

  /** Tells what is old, or else which history couldn't be had. */
  private readonly ageNotice = new OutdatedNotice(
    () => this.values.isOutdated(),
    () => this.values.lastUpdateTime,
  );
  readonly outdatedNotice = {
    status: ko.pureComputed(
      () =>
        this.ageNotice.status() ||
        (this.values.refusedHistory() ? StringTable.translateString('historyNotLoaded') : ''),
    ),
    age: this.ageNotice.age,
  };

  override initialise(definition: PagePart): void {
    this.isDefined = definition.trendDefinition != null;
    this.settings = new LimitTrendSettings(definition.trendDefinition ?? {});
    this.values = new LimitTrendValues(this.settings, () => this.publishTrendConfig());
  }

  /** Called by the trend's element once it can take settings and values. */
  readonly ResolveDelayedBinding = (): void => {
    if (this.isDefined) this.values.createSubscriptions();
  };

  /** Asks the server again after it has ended the subscriptions, or refused a history. */
  reload(): void {
    const { isOutdated, refusedHistory } = this.values;
    const askAgain = refusedHistory();
    if (askAgain && !isOutdated()) askAgain();
    else this.values.restart();
  }

  override destroy(): void {
    this.values.cancelSubscriptions();
    super.destroy();
  }

  /** Hands over the settings of the trend and all its plots. */
  publishTrendConfig(): void {
    if (!this.isDefined) return;
    const { settings } = this;
    const { trendConfig, plotConfig } = settings;
    settings.checkRealtime();
    this.initialConfig({ trendConfig, plotConfig: plotConfig.map((plot) => settings.describePlot(plot)) });
    this.values.followSettings();
  }

  /** The latest packet of samples, null before the first one. */
  get trendData(): LimitTrendValues['trendData'] {
    return this.values.trendData;
  }

  // Properties that the trend reads and writes

  get Date(): number {
    return this.settings.trendConfig.firstSampleDate ?? 0;
  }

  set Date(date: number) {
    this.settings.moveTo(date, this.values.latestSampleDateTime);
    this.publishTime();
  }

  get Flags(): number {
    return this.settings.trendConfig.trendFlags;
  }

  set Flags(flags: number) {
    this.settings.updateTrendFlags(flags, this.values.latestSampleDateTime);
    this.publishTime();
  }

  get Samples(): number {
    return this.settings.trendConfig.numSamples;
  }

  set Samples(numSamples: number) {
    this.changeSettings({ numSamples });
  }

  get TimeLocation(): number {
    return this.settings.trendConfig.timeLocation;
  }

  set TimeLocation(timeLocation: number) {
    this.changeSettings({ timeLocation });
  }

  get CurrentPlot(): number {
    return this.settings.trendConfig.currentTrace;
  }

  set CurrentPlot(currentTrace: number) {
    this.changeSettings({ currentTrace });
  }

  get ViewInfo(): number {
    return this.settings.trendConfig.viewFlags;
  }

  set ViewInfo(viewFlags: number) {
    this.changeSettings({ viewFlags });
  }

  // Requests of the trend; nobody reads the answers

  ChartRequestChangePercentMode(percentMode: number): 0 {
    const { Percent } = TrendFlagEnum;
    const flags = percentMode > 0 ? this.Flags | Percent : this.Flags & ~Percent;
    this.settings.updateTrendFlags(flags, this.values.latestSampleDateTime);
    this.publishTrendConfig();
    return 0;
  }

  ChartRequestChangeSampleInterval(interval: number, flags: number, date: number, _bias?: number): 0 {
    return this.changeTime(date, flags, interval, this.Samples * this.interval, true);
  }

  ChartRequestChangeTimePeriod(periodIndex: number, flags: number, date: number, _bias?: number): 0 {
    const [, seconds] = PERIODS[periodIndex] ?? PERIODS[0] ?? ['', 0];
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
    this.values.requestHistory(date, numSamples);
    return 0;
  }

  ChartRequestServerStateUpdateAndEcho(): 0 {
    this.publishTrendConfig();
    return 0;
  }

  PlotRequestChangeEnabled(traceId: number, enabled: number): 0 {
    const { Enabled } = TraceFlagEnum;
    const traceFlags = this.settings.plotConfig[traceId]?.traceFlags ?? 0;
    return this.changePlot(traceId, { traceFlags: enabled ? traceFlags | Enabled : traceFlags & ~Enabled });
  }

  PlotRequestChangeColor(traceId: number, color: number): 0 {
    return this.changePlot(traceId, { color });
  }

  PlotRequestChangeRange(traceId: number, low: number, high: number): 0 {
    if (traceId >= 0) return this.changePlot(traceId, this.settings.readScale(traceId, [low, high]));
    Object.assign(this.settings.trendConfig, { lowTrace: low, highTrace: high });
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

  private get interval(): number {
    return this.settings.trendConfig.interval;
  }

  /** The flags tell whether the trend is live; without them, the date does. */
  private changeTime(
    date: number,
    flags: number | undefined,
    interval: number,
    period: number,
    preferInterval: boolean,
  ): 0 {
    const { settings, values } = this;
    if (flags === undefined) {
      settings.moveTo(date, values.latestSampleDateTime);
    } else {
      settings.updateTrendFlags(flags, values.latestSampleDateTime);
      if (isDate(date)) settings.trendConfig.firstSampleDate = date;
    }
    settings.updateTimeConfig(interval, period, preferInterval);
    this.publishTime();
    return 0;
  }

  /** Hands over another time window. The trend asks for what it lacks of it, and thus also for what was refused. */
  private publishTime(): void {
    this.values.refusedHistory(null);
    this.publishTrendConfig();
  }

  private changeSettings(settings: Partial<TrendConfig>): 0 {
    Object.assign(this.settings.trendConfig, settings);
    this.publishTrendConfig();
    return 0;
  }

  /**
   * Hands the plot over by itself, not as a series: the trend then asks for the samples of one that is shown again, and
   * gets back what an earlier answer took away.
   */
  private changePlot(traceId: number, settings: Partial<PlotConfig>): 0 {
    const plot = this.settings.plotConfig[traceId];
    if (!plot) return 0;
    Object.assign(plot, settings);
    const { FirstTrace, LastTrace } = TraceFlagEnum;
    this.initialConfig({
      plotConfig: [
        { ...this.settings.describePlot(plot), traceFlags: plot.traceFlags & ~(FirstTrace | LastTrace) },
      ],
    });
    return 0;
  }
}
