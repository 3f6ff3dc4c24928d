import { TraceTypeEnum, TrendQueryType } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type {
  TrendNumberCallback,
  TrendTitlesCallback,
} from '#limitstrend/models/LimitsTrendDataModelBase.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { ParamsListCallback } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { OVERDUE } from '#limitstrend/models/LimitsTrendTraceDataCache.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { QueryQueue } from './QueryQueue.ts';
import type { TrendDataObjectRequests } from './TrendDataObjectRequests.ts';

/** How long a zoom must stand before what it shows is asked for, in milliseconds: a wheel makes many in a row. */
const ZOOM_DELAY = 300;

/**
 * Decides which changes of a limits trend's models its trend data object has to hear of. Requests go out one task later,
 * after all that a change brings about, and say what is true by then.
 */
export class ModelChangeHandlers {
  readonly paramsQueries: QueryQueue<Parameters<ParamsListCallback>>;
  readonly trendsQueries: QueryQueue<Parameters<TrendTitlesCallback>>;
  readonly trendNumberQueries: QueryQueue<Parameters<TrendNumberCallback>>;

  /**
   * How much had no history when the last answer came, in milliseconds, and where the window began at the first one. A live
   * one moves on, which alone would leave less to ask for.
   */
  private missingBefore: { from: number | null; duration: number } | null = null;
  /** Where the last hole ended that live samples have left. */
  private lastHoleEnd = Number.NEGATIVE_INFINITY;
  private lastTimeRequest: (() => void) | null = null;
  private zoomTimer: ReturnType<typeof setTimeout> | undefined;
  private historyTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly log = trendLog(this.logger);

  constructor(
    private readonly dataModel: LimitsTrendDataModel,
    private readonly requests: TrendDataObjectRequests,
    private readonly later: (task: () => void) => void,
    private readonly logger: LimitsTrendLogger,
  ) {
    this.paramsQueries = new QueryQueue(later);
    this.trendsQueries = new QueryQueue(later);
    this.trendNumberQueries = new QueryQueue(later);
  }

  /** To be called before the models listen to one another, so that requests keep the order of the changes. */
  addListeners(): void {
    const { dataModel } = this;
    const { traceCanvas, timeData, axes, traces, legend } = dataModel;
    traceCanvas.addSignalListener('zoomed', this.onZoomChanged, this);
    traceCanvas.addSignalListener('panned', this.onPanChanged, this);
    timeData.addSignalListener('sampleInterval', this.onSampleIntervalChanged, this);
    timeData.addSignalListener('dateWindow', this.onDateWindowChanged, this);
    timeData.addSignalListener('realtime', this.onResume, this);
    timeData.addSignalListener('timeEditPosition', this.onTimeEditPositionChanged, this);
    dataModel.addSignalListener('unitsInPercentage', this.onUnitsModeChanged, this);
    axes.addSignalListener('axisMode', this.onScalesModeChanged, this);
    dataModel.addSignalListener(
      'requestRuntimeDataForNewDateWindow',
      this.onRequestRuntimeDataForNewDateWindow,
      this,
    );
    dataModel.addSignalListener('requestRuntimeDataForNewPlots', this.onRequestRuntimeDataForNewPlots, this);
    dataModel.addSignalListener('historyReceived', this.onHistoryReceived, this);
    dataModel.addSignalListener('liveSamplesReceived', this.onLiveSamplesReceived, this);
    dataModel.addSignalListener('requestServerStateUpdate', this.onRequestServerStateUpdate, this);
    traces.addSignalListener('requestParamsList', this.onRequestParamsList, this);
    dataModel.addSignalListener('requestTrendsList', this.onRequestTrendsList, this);
    dataModel.addSignalListener('requestTrendNumberForName', this.onRequestTrendNumber, this);
    traces.addSignalListener('point', this.onTracePointChanged, this);
    traces.addSignalListener('param', this.onTraceParamChanged, this);
    traces.addSignalListener('color', this.onTraceColorChanged, this);
    traces.addSignalListener('visible', this.onTraceVisibleChanged, this);
    traces.addSignalListener('scale', this.onTraceScaleChanged, this);
    traces.addSignalListener('selection', this.onSelectionChanged, this);
    traces.addSignalListener('autoScaleByDefault', this.onScalesModeChanged, this);
    dataModel.addSignalListener('requestSaveConfiguration', this.onRequestSaveConfiguration, this);
    legend.addSignalListener(['visible', 'position'], this.onLegendPositionChanged, this);
    legend.addSignalListener(['widthPerc', 'heightPerc'], this.onLegendSizeChanged, this);
    this.addSessionListeners();
  }

  dispose(): void {
    clearTimeout(this.zoomTimer);
    clearTimeout(this.historyTimer);
    this.paramsQueries.dispose();
    this.trendsQueries.dispose();
    this.trendNumberQueries.dispose();
  }

  /** What was set earlier in the station session is asked for at once: the answer decides on the next request. */
  private addSessionListeners(): void {
    const { requests } = this;
    const { sessionConfigData: session, timeData, traces } = this.dataModel;
    session.addSignalListener(
      'sessionSampleInterval',
      (_name, interval: number, date: number | null, flags: number) =>
        requests.fireRequestChangeSampleInterval(interval, date, flags),
    );
    session.addSignalListener('sessionCustomPeriod', (_name, date: number | null, numSamples: number) =>
      requests.fireRequestCustomTimePeriod(timeData.timeEditPosition, date, numSamples),
    );
    session.addSignalListener(
      'sessionPeriod',
      (_name, periodId: number, date: number | null, flags: number) =>
        requests.fireRequestChangeTimePeriod(periodId, date, flags),
    );
    session.addSignalListener('sessionRightDate', (_name, date: number) =>
      timeData.setDateWindow(null, date),
    );
    session.addSignalListener('sessionRequestRuntime', (_name, date: number, numSamples: number) =>
      this.later(() => requests.fireRequestRuntimeData(null, date, numSamples)),
    );
    session.addSignalListener('sessionSelectTrace', (_name, traceId: number) => traces.select(traceId));
    session.addSignalListener('sessionClearTraceSelection', () => traces.clearSelection());
    session.addSignalListener('sessionEnablePlot', (_name, traceId: number, enabled: boolean) =>
      requests.firePlotRequestChangeEnabled(traceId, enabled),
    );
    session.addSignalListener('sessionChangeColor', (_name, traceId: number, color: string) =>
      requests.firePlotRequestChangeColor(traceId, color),
    );
  }

  // Time and zoom

  private onZoomChanged(): void {
    if (this.passOn(() => this.requests.fireZoomLevelChanged())) this.requestZoomedWindow();
  }

  private onPanChanged(): void {
    if (this.isZoomed('x')) this.onZoomChanged();
    // The time window moves with it, which is told by itself.
    else this.passOn(() => {});
  }

  /** A zoom may show more than the time window, which it leaves as it is. */
  private requestZoomedWindow(): void {
    clearTimeout(this.zoomTimer);
    this.zoomTimer = setTimeout(() => this.onRequestRuntimeDataForNewDateWindow(), ZOOM_DELAY);
  }

  private onSampleIntervalChanged(): void {
    const { timeData } = this.dataModel;
    this.passOnTime(() =>
      this.requests.fireRequestChangeSampleInterval(timeData.getSampleInterval(), timeData.rightDate),
    );
  }

  /** Not for a zoomed chart, whose zoom is reported instead, nor for the steps of a live window. */
  private onDateWindowChanged(
    _name: string,
    _leftChanged: boolean,
    rightChanged: boolean,
    periodChanged: boolean,
  ): void {
    const { timeData } = this.dataModel;
    if (this.isZoomed('x')) return;
    if (periodChanged) {
      const isOffered = !rightChanged && !timeData.isCustomPeriod();
      this.passOnTime(() => {
        this.info(rightChanged ? 'onRightTimeAndPeriodChanged.' : 'onPeriodChanged.');
        if (isOffered) this.requests.fireRequestChangeTimePeriod(timeData.getPeriodId(), timeData.rightDate);
        else this.requestCustomPeriod();
      });
    } else if (rightChanged && !timeData.realtime) {
      this.passOnTime(() => {
        this.info('onRightTimeChanged.');
        this.requests.fireRightDateTimeChanged(timeData.rightDate);
      });
    }
  }

  private onResume(): void {
    this.passOnTime(() => this.requests.fireTrendFlagsChanged());
  }

  private onTimeEditPositionChanged(): void {
    const { timeData } = this.dataModel;
    this.passOn(() => this.requests.fireTimePickerPositionChanged(timeData.timeEditPosition));
  }

  /** At least two samples: a single one has no period. */
  private requestCustomPeriod(): void {
    const { timeData } = this.dataModel;
    this.requests.fireRequestCustomTimePeriod(
      timeData.timeEditPosition,
      timeData.rightDate,
      Math.max(2, timeData.getNumberOfSamples()),
    );
  }

  // Scales and legend

  private onUnitsModeChanged(): void {
    this.passOn(() => this.requests.fireUnitsModeChanged());
  }

  private onScalesModeChanged(): void {
    this.passOn(() => this.requests.fireTrendFlagsChanged());
  }

  private onLegendPositionChanged(): void {
    this.passOn(() => this.requests.fireViewFlagsChanged());
  }

  private onLegendSizeChanged(): void {
    const { legend } = this.dataModel;
    this.passOn(() => this.requests.fireSplitterPositionChanged(legend.widthPerc, legend.heightPerc));
  }

  /** Without a trace id, it is the scale that all plots share. */
  private onTraceScaleChanged(_name: string, traceId?: number | null): void {
    if (this.isZoomed('y')) return;
    const { traces, unitsInPercentage } = this.dataModel;
    const axis = traceId == null ? traces.singleYAxisInfo : this.valueTrace(traceId)?.yAxisInfo;
    const [low, high] =
      (unitsInPercentage ? axis?.getDefaultVisibleRangeInPerc() : axis?.getDefaultVisibleRange()) ?? [];
    if (low == null || high == null) return;
    this.passOn(() => this.requests.firePlotRequestChangeRange(traceId ?? null, [low, high]));
  }

  // Plots

  private onTracePointChanged(_name: string, traceId: number): void {
    this.changeSource(traceId, ({ point }) => this.requests.firePlotRequestChangePointName(traceId, point));
  }

  private onTraceParamChanged(_name: string, traceId: number): void {
    this.changeSource(traceId, ({ param }) => this.requests.firePlotRequestChangeParamName(traceId, param));
  }

  private onTraceColorChanged(_name: string, traceId: number): void {
    const trace = this.valueTrace(traceId);
    if (trace) this.passOn(() => this.requests.firePlotRequestChangeColor(traceId, trace.color));
  }

  /** A plot's limits are shown and hidden with it. */
  private onTraceVisibleChanged(_name: string, traceId: number): void {
    const trace = this.valueTrace(traceId);
    if (!trace) return;
    const { visible } = trace;
    const ids = [traceId, ...this.dataModel.traces.getLimitTracesForTrace(traceId, false)];
    this.passOn(() => {
      for (const id of ids) this.requests.firePlotRequestChangeEnabled(id, visible);
    });
  }

  /** The trend data object answers no selection, so it is asked for the limits that come with it. */
  private onSelectionChanged(): void {
    const { traces } = this.dataModel;
    const trace = traces.firstSelected ?? traces.firstVisible;
    const isPassedOn = this.passOn(() =>
      this.requests.fireSelectedTraceChanged(trace?.id ?? 0, trace?.selected ?? false),
    );
    if (isPassedOn) this.dataModel.requestServerStateUpdate();
  }

  // Requests of the models

  private onRequestRuntimeDataForNewDateWindow(): void {
    if (this.dataModel.updatesToTrendDataObjectSuspended()) return;
    this.missingBefore = null;
    this.lastHoleEnd = Number.NEGATIVE_INFINITY;
    this.requestMissingWindow();
  }

  private onRequestRuntimeDataForNewPlots(): void {
    this.missingBefore = null;
    this.requestMissingPlots();
  }

  /**
   * What was asked for may be of an earlier window, or come without a plot that was shown meanwhile. So the window is looked
   * at again, as long as each answer leaves less to ask for. An answer may come in parts, by time or by plot, of which none
   * need be marked as the last.
   */
  private onHistoryReceived(): void {
    const { dataCache, timeData } = this.dataModel;
    clearTimeout(this.historyTimer);
    if (dataCache.awaitsHistory) this.historyTimer = setTimeout(() => this.onHistoryReceived(), OVERDUE);
    const [left, right] = timeData.visibleDateWindow;
    const from = this.missingBefore?.from ?? left;
    const duration = dataCache.measureMissing([from, right], false);
    if (duration === 0 || (this.missingBefore && duration >= this.missingBefore.duration)) return;
    this.missingBefore = { from, duration };
    this.requestMissingWindow();
    this.requestMissingPlots();
  }

  /** Live samples that were lost, or came before the past was asked for, leave a hole, which is asked for once. */
  private onLiveSamplesReceived(): void {
    const { dataCache, timeData } = this.dataModel;
    if (dataCache.awaitsHistory) return;
    const end = dataCache.lastHoleEnd(timeData.visibleDateWindow);
    if (end == null || end <= this.lastHoleEnd) return;
    this.lastHoleEnd = end;
    this.missingBefore = null;
    this.requestMissingWindow();
  }

  private requestMissingWindow(): void {
    const { dataCache, timeData } = this.dataModel;
    const missing = dataCache.calculateDateRangeForDataRequest(timeData.visibleDateWindow);
    const prefix = 'onRequestRuntimeDataForNewDateWindow ..';
    if (!missing) {
      this.info(`${prefix} no need to request new data. All data are in cache.`);
      return;
    }
    const [numSamples, lastSample] = this.cutToPast(missing.dateRange);
    if (missing.gapDetected) {
      this.info(`${prefix} detected gap in data. All data will be cleared.`);
      dataCache.clear();
    }
    dataCache.expectHistory();
    this.later(() => this.requests.fireRequestRuntimeData(null, lastSample, numSamples));
  }

  private requestMissingPlots(): void {
    const { dataCache, traces } = this.dataModel;
    const [from, to] = dataCache.getDateRangeForNewPlots();
    if (from == null || to == null) return;
    const [numSamples, lastSample] = this.cutToPast([from, to]);
    for (const { id, enabled } of traces.traces()) {
      const samples = dataCache.getTraceDataCache(id);
      if (!enabled || !samples || samples.hasHistory || samples.awaitsHistory) continue;
      samples.expectHistory();
      this.later(() => this.requests.fireRequestRuntimeData(id, lastSample, numSamples));
    }
  }

  /** Samples of the future would keep later ones from being drawn, and a single one draws no line. */
  private cutToPast([from, to]: [number, number]): [numSamples: number, lastSample: number] {
    const { dataCache, timeData } = this.dataModel;
    const rightDate = timeData.rightDate ?? to;
    const now = dataCache.now ?? Math.max(rightDate, Date.now());
    const end = Math.min(to, timeData.realtime ? Math.min(rightDate, now) : now);
    // Of a range that is wholly still to come, the newest samples stand in: a resume or a step back needs them.
    const numSamples = timeData.getNumberOfSamples([from, end < from ? to : end]);
    // A range that was cut short still ends where a sample lies: the answer would fall between those that are there.
    const isCut = from <= end && end < to;
    const newest = dataCache.getDateRange()[1] ?? end;
    const lastSample = isCut ? end - ((end - newest) % timeData.getSampleInterval()) : end;
    return [Math.max(2, numSamples), lastSample];
  }

  private onRequestServerStateUpdate(): void {
    if (this.dataModel.updatesToTrendDataObjectSuspended()) return;
    this.later(() => this.requests.fireRequestServerStateUpdateAndEcho());
  }

  private onRequestParamsList(_name: string, traceId: number, callback: ParamsListCallback): void {
    const trace = this.dataModel.traces.trace(traceId);
    if (!trace?.point) return;
    this.paramsQueries.ask(
      () => this.requests.fireTrendListQuery(traceId, TrendQueryType.ParameterNames, trace.point),
      callback,
    );
  }

  private onRequestTrendsList(_name: string, callback: TrendTitlesCallback): void {
    this.trendsQueries.ask(
      () => this.requests.fireTrendListQuery(null, TrendQueryType.TrendNames, null),
      callback,
    );
  }

  private onRequestTrendNumber(_name: string, title: string, callback: TrendNumberCallback): void {
    this.trendNumberQueries.ask(
      () => this.requests.fireTrendListQuery(null, TrendQueryType.TrendNumberForName, title),
      callback,
    );
  }

  private onRequestSaveConfiguration(): void {
    const { dataModel } = this;
    if (dataModel.updatesToTrendDataObjectSuspended()) {
      dataModel.onSaveFailed();
      return;
    }
    const { realtime, rightDate } = dataModel.timeData;
    this.later(() => {
      if (!this.requests.fireRequestSave(realtime ? null : rightDate)) dataModel.onSaveFailed();
    });
  }

  /**
   * Tells the trend data object of a change, unless the change came from there, and has the models look whether they
   * still are as they were saved. Returns whether it is told.
   */
  private passOn(request: () => void): boolean {
    const { dataModel } = this;
    if (dataModel.updatesToTrendDataObjectSuspended()) return false;
    dataModel.checkConfigurationChanged();
    this.later(request);
    return true;
  }

  /** The samples of another window are requested once the trend data object has confirmed it. */
  private passOnTime(request: () => void): void {
    const isPassedOn = this.passOn(() => {
      if (request === this.lastTimeRequest) this.dataModel.sendLastTimeRequest(request);
      else request();
    });
    if (!isPassedOn) return;
    this.lastTimeRequest = request;
    this.dataModel.queueRequestNewDataForNewDateWindow();
  }

  /**
   * The plot counts as disabled until the trend data object has found the other point or parameter. What was chosen
   * is read now, not when it is sent: if both change together, the answer to the first request still has the old
   * value of the second.
   */
  private changeSource(
    traceId: number,
    request: (source: Pick<LimitsTrendTraceData, 'point' | 'param'>) => void,
  ): void {
    const trace = this.valueTrace(traceId);
    if (!trace) return;
    const { point, param } = trace;
    if (!this.passOn(() => request({ point, param }))) return;
    trace.enabled = false;
    trace.isUnconfirmed = true;
  }

  private valueTrace(traceId: number): LimitsTrendTraceData | null {
    const trace = this.dataModel.traces.trace(traceId);
    return trace?.traceType === TraceTypeEnum.Value ? trace : null;
  }

  private isZoomed(axis: 'x' | 'y'): boolean {
    return this.dataModel.trazel?.isZoomed(axis) ?? false;
  }

  private info(text: string): void {
    this.log.info`LimitsTrendDataObjectHelper::${text}`;
  }
}
