import { TraceTypeEnum, TrendQueryType } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type {
  TrendNumberCallback,
  TrendTitlesCallback,
} from '#limitstrend/models/LimitsTrendDataModelBase.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { ParamsListCallback } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import { QueryQueue } from './QueryQueue.ts';
import type { TrendDataObjectRequests } from './TrendDataObjectRequests.ts';

/**
 * Decides which changes of a limits trend's models its trend data object has to hear of. Requests go out one task later,
 * after all that a change brings about, and say what is true by then.
 */
export class ModelChangeHandlers {
  readonly paramsQueries: QueryQueue<Parameters<ParamsListCallback>>;
  readonly trendsQueries: QueryQueue<Parameters<TrendTitlesCallback>>;
  readonly trendNumberQueries: QueryQueue<Parameters<TrendNumberCallback>>;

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
    if (!this.isOperatorChange()) return;
    this.later(() => this.requests.fireZoomLevelChanged());
  }

  private onPanChanged(): void {
    if (!this.isOperatorChange() || !this.isZoomed('x')) return;
    this.later(() => this.requests.fireZoomLevelChanged());
  }

  private onSampleIntervalChanged(): void {
    if (!this.isOperatorChange()) return;
    const { timeData } = this.dataModel;
    this.changeTime(() =>
      this.requests.fireRequestChangeSampleInterval(timeData.getSampleInterval(), timeData.rightDate),
    );
  }

  /** A zoomed chart reports its zoom instead. */
  private onDateWindowChanged(
    _name: string,
    _leftChanged: boolean,
    rightChanged: boolean,
    periodChanged: boolean,
  ): void {
    if (this.isZoomed('x')) return;
    if (rightChanged && periodChanged) this.onRightTimeAndPeriodChanged();
    else if (rightChanged) this.onRightTimeChanged();
    else if (periodChanged) this.onPeriodChanged();
  }

  private onRightTimeAndPeriodChanged(): void {
    if (!this.isOperatorChange()) return;
    this.info('onRightTimeAndPeriodChanged.');
    this.changeTime(() => this.requestCustomPeriod());
  }

  /** In real time the window moves by itself. */
  private onRightTimeChanged(): void {
    const { dataModel } = this;
    if (dataModel.timeData.realtime || !this.isOperatorChange()) return;
    this.info('onRightTimeChanged.');
    this.changeTime(() => this.requests.fireRightDateTimeChanged(dataModel.timeData.rightDate));
  }

  private onPeriodChanged(): void {
    if (!this.isOperatorChange()) return;
    this.info('onPeriodChanged.');
    const { timeData } = this.dataModel;
    if (timeData.isCustomPeriod()) {
      this.changeTime(() => this.requestCustomPeriod());
    } else {
      this.changeTime(() =>
        this.requests.fireRequestChangeTimePeriod(timeData.getPeriodId(), timeData.rightDate),
      );
    }
  }

  private onResume(): void {
    if (!this.isOperatorChange()) return;
    const writeFlags = () => this.requests.fireTrendFlagsChanged();
    if (this.dataModel.timeData.realtime) this.changeTime(writeFlags);
    else this.later(writeFlags);
  }

  private onTimeEditPositionChanged(): void {
    if (!this.isOperatorChange()) return;
    const { timeData } = this.dataModel;
    this.later(() => this.requests.fireTimePickerPositionChanged(timeData.timeEditPosition));
  }

  private requestCustomPeriod(): void {
    const { timeData } = this.dataModel;
    this.requests.fireRequestCustomTimePeriod(
      timeData.timeEditPosition,
      timeData.rightDate,
      timeData.getNumberOfSamples(),
    );
  }

  // Scales and legend

  private onUnitsModeChanged(): void {
    if (!this.isOperatorChange()) return;
    this.later(() => this.requests.fireUnitsModeChanged());
  }

  private onScalesModeChanged(): void {
    if (!this.isOperatorChange()) return;
    this.later(() => this.requests.fireTrendFlagsChanged());
  }

  private onLegendPositionChanged(): void {
    if (!this.isOperatorChange()) return;
    this.later(() => this.requests.fireViewFlagsChanged());
  }

  private onLegendSizeChanged(): void {
    if (!this.isOperatorChange()) return;
    const { legend } = this.dataModel;
    this.later(() => this.requests.fireSplitterPositionChanged(legend.widthPerc, legend.heightPerc));
  }

  /** Without a trace id, of the scale that all plots share. */
  private onTraceScaleChanged(_name: string, traceId?: number | null): void {
    if (this.isZoomed('y') || !this.isOperatorChange()) return;
    const { traces, unitsInPercentage } = this.dataModel;
    const axis = traceId == null ? traces.singleYAxisInfo : this.valueTrace(traceId)?.yAxisInfo;
    const [low, high] =
      (unitsInPercentage ? axis?.getDefaultVisibleRangeInPerc() : axis?.getDefaultVisibleRange()) ?? [];
    if (low == null || high == null) return;
    this.later(() => this.requests.firePlotRequestChangeRange(traceId ?? null, [low, high]));
  }

  // Plots

  private onTracePointChanged(_name: string, traceId: number): void {
    const trace = this.changedValueTrace(traceId);
    if (!trace) return;
    awaitConfirmation(trace);
    this.later(() => this.requests.firePlotRequestChangePointName(traceId, trace.point));
  }

  private onTraceParamChanged(_name: string, traceId: number): void {
    const trace = this.changedValueTrace(traceId);
    if (!trace) return;
    awaitConfirmation(trace);
    this.later(() => this.requests.firePlotRequestChangeParamName(traceId, trace.param));
  }

  private onTraceColorChanged(_name: string, traceId: number): void {
    const trace = this.changedValueTrace(traceId);
    if (!trace) return;
    this.later(() => this.requests.firePlotRequestChangeColor(traceId, trace.color));
  }

  /** Its limits come and go with a plot. */
  private onTraceVisibleChanged(_name: string, traceId: number): void {
    const trace = this.changedValueTrace(traceId);
    if (!trace) return;
    const { visible } = trace;
    const ids = [traceId, ...this.dataModel.traces.getLimitTracesForTrace(traceId, false)];
    this.later(() => {
      for (const id of ids) this.requests.firePlotRequestChangeEnabled(id, visible);
    });
  }

  /** The trend data object answers no selection, so it is asked for the limits that come with it. */
  private onSelectionChanged(): void {
    if (!this.isOperatorChange()) return;
    const { traces } = this.dataModel;
    const trace = traces.firstSelected ?? traces.firstVisible;
    this.later(() => this.requests.fireSelectedTraceChanged(trace?.id ?? 0, trace?.selected ?? false));
    this.dataModel.requestServerStateUpdate();
  }

  // Requests of the models

  private onRequestRuntimeDataForNewDateWindow(): void {
    if (this.dataModel.updatesToTrendDataObjectSuspended()) return;
    const { dataCache, timeData } = this.dataModel;
    const missing = dataCache.calculateDateRangeForDataRequest(timeData.dateWindow);
    const prefix = 'onRequestRuntimeDataForNewDateWindow ..';
    if (!missing) {
      this.info(`${prefix} no need to request new data. All data are in cache.`);
      return;
    }
    if (missing.gapDetected) {
      this.info(`${prefix} detected gap in data. All data will be cleared.`);
      dataCache.clear();
    }
    const [from, to] = missing.dateRange;
    // Samples of the future would keep later ones from being drawn.
    const rightDate = timeData.rightDate ?? to;
    const end = Math.min(to, timeData.realtime ? rightDate : Math.max(rightDate, Date.now()));
    const numSamples = timeData.getNumberOfSamples([from, end]);
    this.later(() => this.requests.fireRequestRuntimeData(null, end, numSamples));
  }

  private onRequestRuntimeDataForNewPlots(): void {
    const { dataCache, timeData, traces } = this.dataModel;
    const cached = dataCache.getDateRange();
    const range = cached[0] == null || cached[1] == null ? timeData.dateWindow : cached;
    const numSamples = timeData.getNumberOfSamples(range);
    const ids = traces
      .traces()
      .filter(({ id, enabled }) => enabled && dataCache.getTraceDataCache(id)?.getBuffer().length === 0)
      .map(({ id }) => id);
    this.later(() => {
      for (const id of ids) this.requests.fireRequestRuntimeData(id, range[1], numSamples);
    });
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

  /** A change that the trend data object doesn't know yet; it may also be one of the saved configuration. */
  private isOperatorChange(): boolean {
    if (this.dataModel.updatesToTrendDataObjectSuspended()) return false;
    this.dataModel.checkConfigurationChanged();
    return true;
  }

  /** Samples for the new window are requested once the trend data object has confirmed it. */
  private changeTime(request: () => void): void {
    this.later(() => {
      this.dataModel.queueRequestNewDataForNewDateWindow();
      request();
    });
  }

  private changedValueTrace(traceId: number): LimitsTrendTraceData | null {
    return this.isOperatorChange() ? this.valueTrace(traceId) : null;
  }

  private valueTrace(traceId: number): LimitsTrendTraceData | null {
    const trace = this.dataModel.traces.trace(traceId);
    return trace?.traceType === TraceTypeEnum.Value ? trace : null;
  }

  private isZoomed(axis: 'x' | 'y'): boolean {
    return this.dataModel.trazel?.isZoomed(axis) ?? false;
  }

  private info(text: string): void {
    this.logger.info(LogGroups.Trend, `LimitsTrendDataObjectHelper::${text}`);
  }
}

/** The plot counts as disabled until the trend data object has found the new point. */
function awaitConfirmation(trace: LimitsTrendTraceData): void {
  trace.enabled = false;
  trace.isUnconfirmed = true;
}
