import { askStation } from '#core/interop/askStation.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { AnnotationCollectionData } from '#trend/models/AnnotationCollectionData.ts';
import type { AxisCollectionData } from '#trend/models/AxisCollectionData.ts';
import type { TrendConfiguration } from '#trend/models/DataModel.ts';
import type { EventCollectionData } from '#trend/models/EventCollectionData.ts';
import type { EventDetailCollectionData } from '#trend/models/EventDetailCollectionData.ts';
import type { ChartDataRows, TrendChart } from '#trend/models/TrendChart.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { AskedTime, type TimeSettings } from './AskedTime.ts';
import { isEquivalent } from './isEquivalent.ts';
import type { LimitsTrendAlarmData } from './LimitsTrendAlarmData.ts';
import {
  AxisRangeEditingPositionEnum,
  RuntimeFlagsEnum,
  TraceFlagEnum,
  TrendFlagEnum,
  TrendPersistTypeEnum,
  ViewFlagEnum,
} from './LimitsTrendConstants.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';
import type { LimitsTrendDataCache } from './LimitsTrendDataCache.ts';
import { LimitsTrendDataModelBase } from './LimitsTrendDataModelBase.ts';
import type { LimitsTrendHairlineCollectionData } from './LimitsTrendHairlineCollectionData.ts';
import type { LimitsTrendLegendData } from './LimitsTrendLegendData.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import type { LimitsTrendSessionConfigData } from './LimitsTrendSessionConfigData.ts';
import type { LimitsTrendTimeData } from './LimitsTrendTimeData.ts';
import type { LimitsTrendTraceCanvasData } from './LimitsTrendTraceCanvasData.ts';
import {
  LimitsTrendAutoScaleMode,
  type LimitsTrendTraceCollectionData,
} from './LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from './LimitsTrendTraceData.ts';
import type { LimitsTrendTrendLayoutData } from './LimitsTrendTrendLayoutData.ts';
import type { PlotDataRecord } from './PlotDataRecord.ts';
import type { RuntimeDataPacket } from './runtimeData.ts';
import type { TrendDataRecord } from './TrendDataRecord.ts';

/** Several plots that change together ask for one update, after this many milliseconds. */
const STATE_UPDATE_DELAY = 300;

const UNZOOMED = [0, 1, 0, 1] as const;

/**
 * The root of a limits trend's models. It applies what the trend data object sends, and asks for samples once that has
 * confirmed the change that needs them:
 *
 *     operator               models                                     trend data object
 *     moves the window  -->  timeData changes, the bridge asks for it
 *                            askedTime: an answer is due           -->  takes the window, maybe corrects it
 *                            setTrendData applies the answer       <--
 *                            the bridge asks for what dataCache
 *                            lacks of the window                   -->  reads the history
 *                            dataCache draws all that it has       <--
 *
 * Of several changes in a row, only the answer to the last one counts. What a series of plots brings without a past is asked
 * for at once.
 *
 * Raises, besides its settings, `configurationDataReceived` once, when the trend can start, and `firstDataRendered`; and
 * as requests for the bridge `requestRuntimeDataForNewDateWindow`, `requestRuntimeDataForNewPlots`,
 * `requestServerStateUpdate` and `requestSaveConfiguration`.
 */
export class LimitsTrendDataModel extends LimitsTrendDataModelBase implements LimitsTrendContext {
  declare readonly traceCanvas: LimitsTrendTraceCanvasData;
  declare readonly traces: LimitsTrendTraceCollectionData;
  declare readonly hairlines: LimitsTrendHairlineCollectionData;
  declare readonly legend: LimitsTrendLegendData;
  declare readonly timeData: LimitsTrendTimeData;
  declare readonly trendLayout: LimitsTrendTrendLayoutData;

  /** Whether live values widen a scale that they leave, unless somebody has chosen it. */
  widensScales = false;
  private _gotInitialTrendAndTraceData = false;
  private _initialSelectedTraceId: number | null = null;
  private _initialZoomPerc: readonly [number, number, number, number] = UNZOOMED;
  /** The plots of a series of which the last one is still to come. */
  private _tempServerTraceDataCache: PlotDataRecord[] | null = null;
  private _suspendUpdatesToTrendDataObject = true;
  private latestTrendData: TrendDataRecord | null = null;
  /** From the start on. */
  private askedTime: AskedTime | null = null;
  /** Until another sample interval is confirmed, what comes still has the one of before. */
  private isIntervalUnconfirmed = false;
  private _serverStateUpdateRequestTimer: ReturnType<typeof setTimeout> | undefined;
  private _firstDataWindowReceived = false;
  private runtimePackets: RuntimeDataPacket[] = [];
  /** The configuration from which changes are told. */
  private _savedConfiguration: TrendConfiguration | null = null;
  private previousSavedConfiguration: TrendConfiguration | null = null;
  private _savePermissionLevel = Number.NEGATIVE_INFINITY;

  constructor(
    readonly dataCache: LimitsTrendDataCache,
    traceCanvas: LimitsTrendTraceCanvasData,
    traces: LimitsTrendTraceCollectionData,
    axes: AxisCollectionData,
    hairlines: LimitsTrendHairlineCollectionData,
    annotations: AnnotationCollectionData,
    eventDetails: EventDetailCollectionData,
    legend: LimitsTrendLegendData,
    timeData: LimitsTrendTimeData,
    trendLayout: LimitsTrendTrendLayoutData,
    events: EventCollectionData,
    readonly alarmData: LimitsTrendAlarmData,
    readonly sessionConfigData: LimitsTrendSessionConfigData,
    logger: LimitsTrendLogger,
    localisation: SorvikTsLocalisation,
  ) {
    super(
      traceCanvas,
      traces,
      axes,
      hairlines,
      annotations,
      eventDetails,
      legend,
      timeData,
      trendLayout,
      events,
      logger,
      localisation,
    );
    const not = (is: unknown) => (is ? '' : 'not ');
    this.addSignalListener('configurationChanged', (name, changed) => {
      this.log.warn`LimitsTrendDataModel::${name} .. configuration has ${not(changed)}changed`;
    });
    this.addSignalListener('configurationSaveAllowed', (name, allowed) => {
      this.log.warn`LimitsTrendDataModel::${name} .. configuration save is now ${not(allowed)}allowed`;
    });
  }

  override initialize(chart: TrendChart): void {
    super.initialize(chart);
    // Time editors show the date, so the axis needs it only without them.
    const showDate = () => {
      this.axes.xAxis.showDateAndTimeOnMostRightXAxisLabel =
        this.timeData.timeEditPosition === AxisRangeEditingPositionEnum.Hidden;
    };
    showDate();
    this.timeData.addSignalListener('timeEditPosition', showDate);
    this.timeData.addSignalListener('sampleInterval', () => {
      this.isIntervalUnconfirmed ||= !this._suspendUpdatesToTrendDataObject;
    });
    this.timeData.addSignalListener('realtime', () => {
      if (this.timeData.realtime && !this._suspendUpdatesToTrendDataObject) this.returnToNewestSample();
    });
    this.dataCache.addSignalListener('clockSetBack', () => {
      this.returnToNewestSample();
      this.fireRequestRuntimeDataForNewDateWindow();
    });
  }

  /** Ends what would still happen later. */
  dispose(): void {
    clearTimeout(this._serverStateUpdateRequestTimer);
    this.askedTime?.dispose();
  }

  get limitsTrendTraces(): LimitsTrendTraceCollectionData {
    return this.traces;
  }

  get limitsTrendTimeData(): LimitsTrendTimeData {
    return this.timeData;
  }

  get limitsTrendTrendLayout(): LimitsTrendTrendLayoutData {
    return this.trendLayout;
  }

  get limitsLegend(): LimitsTrendLegendData {
    return this.legend;
  }

  // What the trend data object sends

  setTrendData(record: TrendDataRecord): void {
    this.takeRuntimePackets();
    this.logTrendData(record);
    this.latestTrendData = record;
    this.withoutUpdatesToTrendDataObject(() => {
      if (!this._gotInitialTrendAndTraceData) this.applyConfiguration(record);
    });
    this.checkIfShouldRequestNewDataForNewDateWindow(record);
  }

  /** The plots of a series take effect together, when the last one is there. */
  setTraceData(record: PlotDataRecord): void {
    this.takeRuntimePackets();
    if (record.traceFlags & TraceFlagEnum.FirstTrace) this._tempServerTraceDataCache = [];
    const series = this._tempServerTraceDataCache;
    if (!series) {
      this.processSingleTraceData(record);
    } else {
      series.push(record);
      if (!(record.traceFlags & TraceFlagEnum.LastTrace)) return;
      this._tempServerTraceDataCache = null;
      this.processSeriesOfTraceData(series);
    }
    // After a resume or a zoom, the next sample may be an hour away.
    this.widenScales();
  }

  /** Packets come in bursts; those of one burst are drawn once. */
  setRuntimeData(packet: RuntimeDataPacket): void {
    this.log.debug`LimitsTrendDataModel::setData .. received data`;
    this.runtimePackets.push(packet);
    if (this.runtimePackets.length === 1) setTimeout(() => this.takeRuntimePackets());
  }

  onOperatorChange(): void {
    this.checkSaveAllowed();
  }

  // What the bridge and the views ask

  /** Whether the trend data object needn't hear of changes: its own, those of the start, and unfinished ones. */
  updatesToTrendDataObjectSuspended(): boolean {
    return this._suspendUpdatesToTrendDataObject;
  }

  /** Makes changes that the trend data object needn't hear of. */
  withoutUpdatesToTrendDataObject<Result>(work: () => Result): Result {
    const wasSuspended = this._suspendUpdatesToTrendDataObject;
    this.suspendUpdatesToTrendDataObject();
    try {
      return work();
    } finally {
      this._suspendUpdatesToTrendDataObject = wasSuspended;
    }
  }

  suspendUpdatesToTrendDataObject(): void {
    this._suspendUpdatesToTrendDataObject = true;
  }

  resumeUpdatesToTrendDataObject(): void {
    this._suspendUpdatesToTrendDataObject = false;
  }

  /** To be called with each change of the time that the trend data object is told; samples follow when it has confirmed it. */
  queueRequestNewDataForNewDateWindow(): void {
    this.log.info`LimitsTrendDataModel::queueRequestNewDataForNewDateWindow`;
    this.askedTime?.ask(this.timeSettings);
  }

  /** Sends the request for the last of such changes. */
  sendLastTimeRequest(request: () => void): void {
    if (this.askedTime) this.askedTime.send(request);
    else request();
  }

  /** Asks the trend data object for all its settings and plots. */
  requestServerStateUpdate(): void {
    clearTimeout(this._serverStateUpdateRequestTimer);
    this._serverStateUpdateRequestTimer = setTimeout(
      () => this.fireRequestServerStateUpdate(),
      STATE_UPDATE_DELAY,
    );
  }

  checkConfigurationChanged(): void {
    if (!this._savedConfiguration) return;
    this.configurationChanged = !isEquivalent(
      this._savedConfiguration,
      this.saveConfiguration(),
      (difference) => this.log.info`LimitsTrendDataModel::isEquivalent .. ${difference}`,
    );
  }

  getSavedConfiguration(): TrendConfiguration | null {
    return this._savedConfiguration;
  }

  saveConfigurationToServer(): void {
    this.log.info`LimitsTrendDataModel::saveConfigurationToServer .. entered`;
    this.previousSavedConfiguration = this._savedConfiguration;
    this._savedConfiguration = this.saveConfiguration();
    this.configurationChanged = false;
    this.signalChanged('requestSaveConfiguration');
  }

  /** The trend data object didn't get the configuration: what was to be saved still is. */
  onSaveFailed(): void {
    this._savedConfiguration = this.previousSavedConfiguration;
    this.checkConfigurationChanged();
  }

  /** A trend of which only the ranges are saved has only these. */
  override saveConfiguration(): TrendConfiguration {
    return this.persistType === TrendPersistTypeEnum.InRangeOnly
      ? this.traces.saveConfiguration()
      : { ...super.saveConfiguration(), targetRangeName: this.targetRangeName };
  }

  override updateData(rows: ChartDataRows | null | undefined): void {
    const hadData = this.chartHasData;
    super.updateData(rows);
    if (!this._firstDataWindowReceived) {
      const [oldest, newest] = this.dataCache.getDateRange();
      const span = oldest == null || newest == null ? 0 : newest - oldest;
      if (span > 0 && span >= (this.timeData.period ?? 0)) {
        this._firstDataWindowReceived = true;
        this.autoScaleByDefault();
      }
    }
    this.widenScales();
    if (!hadData && this.chartHasData) this.signalChanged('firstDataRendered');
  }

  /** What the chart shows, as lines of cells separated by tabs; empty without data. */
  getVisibleDataAsSingleString(newestDataFirst: boolean, useLocalDateTimeFormat: boolean): string {
    const [header, ...rows] = this.getVisibleDataAsStrings(useLocalDateTimeFormat);
    if (!header) return '';
    if (newestDataFirst) rows.reverse();
    return [header, ...rows].map((cells) => cells.join('\t')).join('\r\n');
  }

  copyStringToClipboard(text: string, event: ClipboardEvent): void {
    this.log.debug`Copying string to clipboard`;
    const older = (globalThis as { clipboardData?: DataTransfer }).clipboardData;
    if (event.clipboardData) event.clipboardData.setData('text/plain', text);
    else older?.setData('Text', text);
  }

  fireRequestRuntimeDataForNewDateWindow(): void {
    this.signalChanged('requestRuntimeDataForNewDateWindow');
  }

  fireRequestRuntimeDataForNewPlots(): void {
    this.signalChanged('requestRuntimeDataForNewPlots');
  }

  fireRequestServerStateUpdate(): void {
    this.signalChanged('requestServerStateUpdate');
  }

  // Settings of the trend

  private applyConfiguration(record: TrendDataRecord): void {
    this.trendId = record.sysDisplayNum;
    if (this.systemTrend) {
      this.trendTitle = record.sysDisplayName;
      this.trendType = record.trendTypeName;
    }
    this.persistType = record.persistType ?? 0;
    this.targetRangeName = record.targetRangeName;
    this.unitsInPercentage = (record.trendFlags & TrendFlagEnum.Percent) !== 0;
    this.setScaleMode(record.trendFlags);
    this.timeData.setAvailableSampleIntervals(record.intervals ?? []);
    this.timeData.setAvailablePeriods(record.periods ?? []);
    this.traces.singleYAxisInfo.setYAxisScale(record.lowTrace, record.highTrace);
    if (record.trendFlags & TrendFlagEnum.CurrentPlotSelected) {
      this._initialSelectedTraceId = record.currentTrace;
    }
    this._initialZoomPerc = [record.xZoomStart, record.xZoomEnd, record.yZoomStart, record.yZoomEnd];
    this.setLegendPosition(record.viewFlags, record.splitterPosX, record.splitterPosY);
    this._savePermissionLevel = record.securityLevel ?? Number.NEGATIVE_INFINITY;
    this.checkSaveAllowed();
  }

  private applyTime(record: TrendDataRecord): void {
    const { timeData } = this;
    const { firstSampleDate, interval, numSamples } = record;
    this.withoutUpdatesToTrendDataObject(() => {
      // Before its first sample, a trend data object may have no date yet.
      if (
        Number.isFinite(firstSampleDate) &&
        (timeData.rightDate == null || firstSampleDate > timeData.rightDate)
      ) {
        timeData.rightDate = firstSampleDate;
      }
      timeData.setSampleInterval(interval, (record.trendFlags & TrendFlagEnum.Average) !== 0);
      // A single sample has no period, so the window stays.
      const period = numSamples > 1 ? interval * (numSamples - 1) : null;
      if (timeData.rightDate != null) timeData.setPeriod(record.periodId, period);
      // Last, since a moved window may pause the trend.
      timeData.realtime = (record.trendFlags & TrendFlagEnum.Realtime) !== 0;
    });
    this.askedTime?.settle(this.timeSettings);
  }

  private checkIfShouldRequestNewDataForNewDateWindow(record: TrendDataRecord): void {
    const { askedTime, dataCache, timeData } = this;
    const kind = askedTime?.judge(this.timeSettingsOf(record)) ?? 'unasked';
    this.log.info`LimitsTrendDataModel::checkIfShouldRequestNewDataForNewDateWindow .. ${kind}`;
    if (kind === 'answer') this.onTimeConfirmed(record);
    if (kind !== 'unasked') return;
    // The trend data object may change window and samples by itself, maybe to what isn't cached.
    const before = JSON.stringify(this.timeSettings);
    this.applyTime(record);
    const isChanged = JSON.stringify(this.timeSettings) !== before;
    if (askedTime && isChanged && dataCache.measureMissing(timeData.dateWindow) > 0) {
      this.fireRequestRuntimeDataForNewDateWindow();
    }
  }

  private onTimeConfirmed(record: TrendDataRecord): void {
    this.applyTime(record);
    if (this.isIntervalUnconfirmed) this.dataCache.clear();
    this.isIntervalUnconfirmed = false;
    this.fireRequestRuntimeDataForNewDateWindow();
  }

  private get timeSettings(): TimeSettings {
    const { timeData } = this;
    return {
      isLive: timeData.realtime,
      date: timeData.rightDate,
      period: timeData.period,
      interval: timeData.getSampleInterval(),
      isAveraged: timeData.areSamplesAveraged(),
    };
  }

  private timeSettingsOf({
    trendFlags,
    firstSampleDate,
    periodId,
    interval,
    numSamples,
  }: TrendDataRecord): TimeSettings {
    return {
      isLive: (trendFlags & TrendFlagEnum.Realtime) !== 0,
      date: firstSampleDate,
      period:
        periodId === 0
          ? interval * (numSamples - 1)
          : (this.timeData.getAvailablePeriods()[periodId]?.value ?? null),
      interval,
      isAveraged: (trendFlags & TrendFlagEnum.Average) !== 0,
    };
  }

  /** A window that reaches into the future would wait for samples, maybe for years. */
  private returnToNewestSample(): void {
    const { dataCache, timeData } = this;
    const newest = dataCache.getDateRange()[1];
    if (newest == null || timeData.rightDate == null || timeData.rightDate <= newest) return;
    this.withoutUpdatesToTrendDataObject(() => {
      timeData.realtime = false;
      timeData.rightDate = newest;
      timeData.realtime = true;
    });
  }

  private setScaleMode(trendFlags: number): void {
    const { All, None, Stacked } = LimitsTrendAutoScaleMode;
    this.multiScale = (trendFlags & TrendFlagEnum.Multirange) !== 0;
    if (trendFlags & TrendFlagEnum.ScaleToVisibleData) {
      this.traces.autoScaleByDefault = All;
    } else if (trendFlags & TrendFlagEnum.ScaleStacked) {
      this.traces.autoScaleByDefault = Stacked;
    } else {
      if (trendFlags & TrendFlagEnum.ScaleToTargetRange) {
        this.log.error`LimitsTrendDataModel::setScaleMode .. ScaleToTargetRange not supported.`;
      }
      this.traces.autoScaleByDefault = None;
    }
  }

  private setLegendPosition(
    viewFlags: number,
    splitterPosX: number | null | undefined,
    splitterPosY: number | null | undefined,
  ): void {
    const { LegendPosition } = TrendConstants;
    this.legend.widthPerc = splitterPosX;
    this.legend.heightPerc = splitterPosY;
    if ((viewFlags & ViewFlagEnum.LegendVisibilityMask) !== ViewFlagEnum.LegendVisible) {
      this.legend.dockPosition = null;
    } else {
      const isLeft = (viewFlags & ViewFlagEnum.LegendPositionMask) === ViewFlagEnum.LegendPositionLeft;
      this.legend.dockPosition = isLeft ? LegendPosition.left : LegendPosition.bottom;
    }
  }

  private checkSaveAllowed(): void {
    const level = askStation('SecurityLevel', (station) => station.operatorSecurityLevel(), 0);
    this.log
      .info`LimitsTrendDataModel::checkSaveAllowed .. savePermissionLevel is  ${this._savePermissionLevel}, current security level is ${level}`;
    this.configurationSaveAllowed = level >= this._savePermissionLevel;
  }

  // Plots

  /** An enabled plot comes with limits of its own, so a change of that asks for the whole series. */
  private processSingleTraceData(record: PlotDataRecord): void {
    const { traceId } = record;
    const stateOf = (trace: LimitsTrendTraceData | null) => trace?.enabled ?? null;
    const before = stateOf(this.traces.trace(traceId));
    const after = this.withoutUpdatesToTrendDataObject(() =>
      stateOf(this.traces.setTraceData(record, false)),
    );
    if (before === after) return;
    this.log
      .info`LimitsTrendDataModel::setTraceData .. id=${traceId} - trace was ${after ? 'enabled' : 'disabled'}.`;
    this.requestServerStateUpdate();
  }

  private processSeriesOfTraceData(series: readonly PlotDataRecord[]): void {
    const received = new Set(series.map(({ traceId }) => traceId));
    // The operator may have changed the units since the series was sent.
    const isInPercent = ((this.latestTrendData?.trendFlags ?? 0) & TrendFlagEnum.Percent) !== 0;
    this.withoutUpdatesToTrendDataObject(() => {
      for (const record of series) this.traces.setTraceData(record, true, isInPercent);
      for (const { id } of this.traces.traces()) {
        if (!received.has(id) && this.traces.remove(id, false)) {
          this.log
            .info`LimitsTrendDataModel::setTraceData .. id=${id} - trace became obsoleted, trace removed.`;
        }
      }
    });
    if (this._gotInitialTrendAndTraceData) {
      this.traces.fireTracesChanged();
      this.fireRequestRuntimeDataForNewPlots();
    } else {
      this.receivedInitialTrendAndTraceData();
    }
  }

  private receivedInitialTrendAndTraceData(): void {
    this._gotInitialTrendAndTraceData = true;
    // The trend data object sends the first samples by itself.
    this.dataCache.expectHistory();
    const { timeData, traces } = this;
    if (timeData.realtime && timeData.rightDate != null) this.dataCache.noteNewSample(timeData.rightDate);
    const selected = traces.trace(this._initialSelectedTraceId);
    if (selected?.visible) traces.select(selected.id);
    // A trend that is to fit its scales to the data holds to none that the settings give.
    if (traces.autoScaleByDefault !== LimitsTrendAutoScaleMode.None) {
      const axes = traces.traces().map(({ yAxisInfo }) => yAxisInfo);
      for (const axis of [traces.singleYAxisInfo, ...axes]) axis.leaveScaleToData();
    }
    this.signalChanged('configurationDataReceived');
    // Only a started chart can be zoomed.
    if (this._initialZoomPerc.some((fraction, index) => fraction !== UNZOOMED[index])) {
      this.traceCanvas.zoomPerc(...this._initialZoomPerc);
    }
    this._savedConfiguration = this.saveConfiguration();
    this.askedTime = new AskedTime(this.timeSettings, (isAwaiting) => {
      if (!isAwaiting) this.requestServerStateUpdate();
      else if (this.latestTrendData) this.onTimeConfirmed(this.latestTrendData);
    });
    this.resumeUpdatesToTrendDataObject();
    // Samples may have come before the chart was there.
    if (this.dataCache.getDateRange()[0] != null) this.updateData(this.dataCache.getTrazelsData());
  }

  // Samples

  /** Called before other settings and plots take effect: the samples that came earlier aren't of these. */
  private takeRuntimePackets(): void {
    const packets = this.runtimePackets;
    if (packets.length === 0) return;
    this.runtimePackets = [];
    this.asyncDataUpdatesCargoWorker(packets);
  }

  private asyncDataUpdatesCargoWorker(packets: readonly RuntimeDataPacket[]): void {
    this.log
      .debug`LimitsTrendDataModel::asyncDataUpdatesCargoWorker .. processing data update packets: ${packets.length}`;
    let needsNewRows = false;
    for (const packet of packets) {
      if (this.dataCache.setData(packet)) needsNewRows = true;
    }
    if (needsNewRows) this.updateData(this.dataCache.getTrazelsData());
    if (this.timeData.realtime && this.timeData.isPastNewestSample) this.returnToNewestSample();
    const { RealTimeUpdate, CurrentValueUpdate } = RuntimeFlagsEnum;
    if (packets.some(({ flags }) => (flags & (RealTimeUpdate | CurrentValueUpdate)) === 0)) {
      this.signalChanged('historyReceived');
    } else if (packets.some(({ flags }) => flags & RealTimeUpdate)) {
      this.signalChanged('liveSamplesReceived');
    }
  }

  private get chartHasData(): boolean {
    return (this.trazel?.rows?.[0]?.length ?? 0) > 0;
  }

  /** Gives the traces the scales with which the trend begins; they count as set by the operator. */
  private autoScaleByDefault(): void {
    const { All, Stacked, TargetRange } = LimitsTrendAutoScaleMode;
    const mode = this.traces.autoScaleByDefault;
    if (mode === All) this.traces.scaleToDataRange();
    else if (mode === Stacked) this.traces.autoScaleToVisibleDataRangeStacked();
    else if (mode === TargetRange)
      this.log.error`LimitsTrendDataModel::autoScaleByDefault .. ScaleToTargetRange not supported.`;
  }

  /** Not while the operator looks at another time, or at a part of the trend. */
  private widenScales(): void {
    const { timeData, traceCanvas, traces } = this;
    if (!this.widensScales || !timeData.realtime) return;
    if (!traceCanvas.isZoomed() && !traceCanvas.zooming && !traceCanvas.panning) traces.widenToData();
  }

  private logTrendData(record: TrendDataRecord): void {
    const { firstSampleDate } = record;
    const fields = Object.entries({
      ...record,
      trendFlags: this._logger.flagsToString(record.trendFlags, TrendFlagEnum),
      persistType: this._logger.flagsToString(record.persistType, TrendPersistTypeEnum),
      firstSampleDate: Number.isFinite(firstSampleDate) ? new Date(firstSampleDate).toISOString() : 'none',
    }).map(([name, value]) => `${name}=${value}`);
    const perLine = Math.ceil(fields.length / 5);
    for (let start = 0; start < fields.length; start += perLine) {
      this.log.info`LimitsTrendDataModel::setTrendData .. ${fields.slice(start, start + perLine).join(', ')}`;
    }
  }
}
