import { announced } from '#trend/models/announced.ts';
import type { TrendConfiguration } from '#trend/models/DataModel.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import { TraceCollectionData } from '#trend/models/TraceCollectionData.ts';
import type { DashPattern } from '#trend/models/TraceData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import {
  LimitTypeEnum,
  TraceFlagEnum,
  TraceTypeEnum,
  TraceTypeProtocolEnum,
  TrendPersistTypeEnum,
  ViewLimitsEnum,
} from './LimitsTrendConstants.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import { LimitsTrendTraceData } from './LimitsTrendTraceData.ts';
import type { PlotDataRecord } from './PlotDataRecord.ts';

/** How the traces are scaled once the first full window of data is there. */
export const LimitsTrendAutoScaleMode = {
  None: 0,
  /** Each to its visible data. */
  All: 1,
  /** Each in a strip of its own. */
  Stacked: 2,
  /** Not supported. */
  TargetRange: 3,
} as const;
export type LimitsTrendAutoScaleMode =
  (typeof LimitsTrendAutoScaleMode)[keyof typeof LimitsTrendAutoScaleMode];

/** Receives the names as one text, separated by `|`. */
export type ParamsListCallback = (names: string | null | undefined) => void;

/** What the host puts on its clipboard for points that are dragged or copied. */
interface ClipboardCustomData {
  context?: { items?: ({ tag?: { itemName?: string } | null } | null)[] } | null;
}

interface SavedTrace {
  id?: number;
  visible?: boolean;
  TraceAxisData?: { yAxisScale?: TrendRange };
}

/**
 * The value plots of a limits trend with their aim and limit lines, each in the slot that the host chose for it.
 * Value plots have the lowest slots.
 *
 * Raises, beyond the signals of every trace collection, `point`, `param` and `availableParams` (trace id), `points`
 * and `params`, `requestParamsList` (trace id, callback), `requestRuntimeData` (trace id, with its limits) and
 * `autoScaleByDefault` (mode).
 */
export class LimitsTrendTraceCollectionData extends TraceCollectionData {
  @announced autoScaleByDefault: LimitsTrendAutoScaleMode = LimitsTrendAutoScaleMode.None;
  override multiSelectEnabled = false;
  override selectedBorderWidth = 0;
  override defaultMarkerSize = 3;
  override readonly persistSelection: boolean = false;

  /** The border and the shading where a value leaves its target range. Widths are in pixels. */
  exceedanceVisible = true;
  exceedanceBorderWidth = 0.75;
  exceedanceBorderStyle: DashPattern = null;
  exceedanceShadingAlpha = 0.2;
  /** Opacity of the other traces while one is selected. */
  nonSelectedTracesAlpha = 0.3;
  targetRangeFillColor = 'white';
  aimLineWidth = 1;
  aimLineStyle: DashPattern = [10, 5];
  aimLineColor = 'gray';
  /** Target and standard limits. */
  limitLineWidth = 1;
  limitLineColor = 'gray';
  /** Advanced limits. */
  otherLimitLineWidth = 1;
  otherLimitLineColor = 'gray';

  declare protected readonly _logger: LimitsTrendLogger;
  declare protected _dataModel: LimitsTrendContext | null;
  private _visibleLimits: ViewLimitsEnum = ViewLimitsEnum.Standard;

  constructor(logger: LimitsTrendLogger) {
    super(logger);
  }

  override initialize(dataModel: LimitsTrendContext): void {
    super.initialize(dataModel);
    this.addSignalListener('scale', () => {
      if (!dataModel.updatesToTrendDataObjectSuspended()) {
        this.autoScaleByDefault = LimitsTrendAutoScaleMode.None;
      }
    });
  }

  get maxValueTraces(): number {
    return 32;
  }

  /** Each value plot may have an aim line, low limits and high limits. */
  override get maxTraces(): number {
    return this.maxValueTraces * 4;
  }

  override allocateTrace(traceId: number): LimitsTrendTraceData {
    return new LimitsTrendTraceData(traceId, this, this._logger);
  }

  // The traces are those of `allocateTrace`.
  override traces(): LimitsTrendTraceData[] {
    return super.traces() as LimitsTrendTraceData[];
  }

  override trazelsTraces(): LimitsTrendTraceData[] {
    return super.trazelsTraces() as LimitsTrendTraceData[];
  }

  override trace(traceId: number | null | undefined): LimitsTrendTraceData | null {
    return super.trace(traceId) as LimitsTrendTraceData | null;
  }

  override add(traceId: number | null = null, fireAddedEvent = true): LimitsTrendTraceData | null {
    return super.add(traceId, fireAddedEvent) as LimitsTrendTraceData | null;
  }

  valueTraces(): LimitsTrendTraceData[] {
    return this.traces().filter(({ traceType }) => traceType === TraceTypeEnum.Value);
  }

  /** The limits that are shown besides the target range. */
  get visibleLimits(): ViewLimitsEnum {
    return this._visibleLimits;
  }

  set visibleLimits(limits: ViewLimitsEnum) {
    if (limits === this._visibleLimits) return;
    this._visibleLimits = limits;
    this._dataModel?.hairlines.refreshValues(this._dataModel.timeData.visibleDateWindow);
    this.updateOptions();
  }

  /**
   * Takes over the host's settings of one plot, which may add or remove the trace. Returns the trace, if there is one
   * now. With events suspended, the caller announces the change.
   */
  setTraceData(
    record: PlotDataRecord,
    suspendEvents: boolean,
    isInPercent = this.unitsInPercentage,
  ): LimitsTrendTraceData | null {
    const suspended = this._updateEventsSuspended;
    this._updateEventsSuspended = suspendEvents;
    try {
      return this.applyPlot(record, isInPercent);
    } finally {
      this._updateEventsSuspended = suspended;
    }
  }

  /** Value plots have the colour that the host gives them. */
  getTraceColor(traceType: TraceTypeEnum, limitType: LimitTypeEnum | null, color: string): string {
    if (traceType === TraceTypeEnum.Value) return color;
    if (traceType === TraceTypeEnum.Aim) return this.aimLineColor;
    if (limitType === LimitTypeEnum.Standard) return this.limitLineColor;
    return limitType === LimitTypeEnum.Advanced ? this.otherLimitLineColor : '';
  }

  /** Shows the points of a text of `ClipboardCustomData` in the value plots that have none yet. */
  addTracesFromClipboard(json: string): void {
    const log = (level: 'debug' | 'info' | 'error', text: string) =>
      this._logger[level](
        LogGroups.Trend,
        `LimitsTrendTraceCollectionData::addTracesFromClipboard .. ${text}`,
      );
    log('debug', `entered. clipboard data JSON: ${json}`);
    let data: ClipboardCustomData | null;
    try {
      data = JSON.parse(json);
    } catch (error) {
      log('error', `error while parsing the clipboard data JSON: ${error}`);
      return;
    }
    const items = data?.context?.items;
    for (const item of Array.isArray(items) ? items : []) {
      const itemName = item?.tag?.itemName;
      if (typeof itemName !== 'string' || !itemName) continue;
      log('debug', `itemName ${itemName}`);
      const dot = itemName.indexOf('.');
      if (dot < 0) {
        log('error', `invalid itemName ${itemName}`);
        continue;
      }
      const point = itemName.slice(0, dot);
      const param = itemName.slice(dot + 1);
      if (!point || !param) {
        log('error', 'point or param is null or empty');
        continue;
      }
      const trace = this.findFirstUnconfiguredTrace();
      if (!trace) {
        log('error', 'no more unconfigured traces available');
        return;
      }
      log('info', `adding new trace id ${trace.id}, point ${point}, param ${param}`);
      trace.point = point;
      trace.param = param;
    }
  }

  findFirstUnconfiguredTrace(): LimitsTrendTraceData | null {
    return this.traces().find(({ id, point, param }) => id < this.maxValueTraces && !point && !param) ?? null;
  }

  /** Returns the visible traces to their scales of the saved configuration, if that has any. */
  revertToSavedScales(): void {
    const configuration: TrendConfiguration | null = this._dataModel?.getSavedConfiguration() ?? null;
    const saved = configuration?.[this.persistName] as
      | { traces?: SavedTrace[]; yAxisScale?: TrendRange }
      | undefined;
    if (!saved) return;
    let changed = false;
    // Skips the positions without a trace.
    saved.traces?.forEach((state) => {
      const trace = state?.visible ? this.trace(state.id) : null;
      const scale = state?.TraceAxisData?.yAxisScale;
      if (trace?.visible && scale && trace.yAxisInfo.setYAxisScale(...scale)) changed = true;
    });
    if (saved.yAxisScale && this.singleYAxisInfo.setYAxisScale(...saved.yAxisScale)) changed = true;
    if (changed) this.showScales();
  }

  /** Returns whether any trace changed; absent points leave theirs as it is. */
  setPoints(traceIds: readonly number[], points: readonly (string | null | undefined)[]): boolean {
    const changed = this.setTexts('point', traceIds, points);
    if (changed) this.firePointsChanged();
    return changed;
  }

  setParams(traceIds: readonly number[], params: readonly (string | null | undefined)[]): boolean {
    const changed = this.setTexts('param', traceIds, params);
    if (changed) this.fireParamsChanged();
    return changed;
  }

  /** The traces with the limits between which a value plot should stay. */
  getTargetRangeLoHiForTrace(traceId: number): {
    lo: LimitsTrendTraceData | null;
    hi: LimitsTrendTraceData | null;
  } {
    const limits = this.linesOf(traceId).filter(({ limitType }) => limitType === LimitTypeEnum.Target);
    return {
      lo: limits.find(({ traceType }) => traceType === TraceTypeEnum.LimitLow) ?? null,
      hi: limits.find(({ traceType }) => traceType === TraceTypeEnum.LimitHigh) ?? null,
    };
  }

  /** Ids of the aim and limit lines of a value plot: those that `visibleLimits` asks for, or all. */
  getLimitTracesForTrace(traceId: number, visibleOnly = true): number[] {
    return this.linesOf(traceId)
      .filter((line) => !visibleOnly || this.isLineShown(line))
      .map(({ id }) => id);
  }

  /** Aim and limit lines use the axis of their value plot. */
  override getYAxesIdx(traceId?: number | null): number | null {
    if (!this._dataModel?.multiScale) return 0;
    const trace = this.trace(traceId);
    const plot = trace && trace.traceType !== TraceTypeEnum.Value ? this.trace(trace.reference) : trace;
    return plot ? super.getYAxesIdx(plot.id) : null;
  }

  override getValueForHairline(traceId: number, time: number): number | null {
    const samples = this.trace(traceId) ? this._dataModel?.dataCache.getTraceDataCache(traceId) : null;
    return samples?.getPoint(time)?.value ?? null;
  }

  override saveConfiguration(): Record<string, unknown> {
    if (this._dataModel?.persistType !== TrendPersistTypeEnum.InRangeOnly) {
      return { ...super.saveConfiguration(), autoScaleByDefault: this.autoScaleByDefault };
    }
    const traces: unknown[] = [];
    for (const trace of this.traces()) {
      if (trace.shouldPersist()) traces[trace.id] = trace.saveYAxisInfoConfiguration();
    }
    return { traces };
  }

  firePointChanged(traceId: number): void {
    this.announce('point', traceId);
  }

  fireParamChanged(traceId: number): void {
    this.announce('param', traceId);
  }

  firePointsChanged(): void {
    this.announce('points');
  }

  fireParamsChanged(): void {
    this.announce('params');
  }

  fireAvailableParamsChanged(traceId: number): void {
    this.announce('availableParams', traceId);
  }

  fireRequestParamsList(traceId: number, callback: ParamsListCallback): void {
    this.announce('requestParamsList', traceId, callback);
  }

  fireRequestRuntimeData(traceId: number, withLimits = false): void {
    this.announce('requestRuntimeData', traceId, withLimits);
  }

  private applyPlot(record: PlotDataRecord, isInPercent: boolean): LimitsTrendTraceData | null {
    const { traceId } = record;
    const { TraceTypeMask, LimitTypeMask, LimitTypeShift } = TraceTypeProtocolEnum;
    const traceType = (record.traceTypeProt & TraceTypeMask) as TraceTypeEnum;
    const isValue = traceType === TraceTypeEnum.Value;
    const limitType = isValue
      ? null
      : (((record.traceTypeProt & LimitTypeMask) >> LimitTypeShift) as LimitTypeEnum);
    const prefix = `LimitsTrendTraceCollectionData::setTraceData .. id=${traceId}`;
    this.log.info`${prefix}${this.describe(record, traceType, limitType)}`;

    if (!(record.traceFlags & TraceFlagEnum.Valid)) {
      if (this.remove(traceId)) {
        this.log.info`${prefix} - trace is not valid, trace removed.`;
      }
      return null;
    }
    const present = this.trace(traceId);
    const trace = present ?? this.add(traceId, false);
    if (!trace) {
      this.log.error`${prefix} - trace could not be added.`;
      return null;
    }

    trace.traceType = traceType;
    trace.limitType = limitType;
    trace.reference = isValue ? null : (record.traceRef ?? null);
    trace.flags = record.traceFlags;
    trace.isUnconfirmed = false;
    trace.connectSeparatedPoints = !isValue;
    trace.visible = isValue && trace.enabled;
    trace.point = record.traceName;
    trace.param = record.paramName;
    trace.description = record.description;
    trace.units = record.paramUnits;
    trace.color = this.getTraceColor(traceType, limitType, record.color);
    trace.step = !isValue;

    this.applyScale(trace, record, isInPercent);

    if (trace.selected && !trace.visible) this.clearSelection();
    if (present) this.fireTraceUpdated(traceId);
    else this.fireTraceAdded(traceId);
    return trace;
  }

  private applyScale(
    { id, yAxisInfo: axis }: LimitsTrendTraceData,
    record: PlotDataRecord,
    isInPercent: boolean,
  ): void {
    axis.setSourceRange(record.pointYRangeLow, record.pointYRangeHigh);
    const toUnits = (end: number | null | undefined) =>
      isInPercent ? axis.convertValueFromPercentage(end ?? null) : end;
    const hasChanged = axis.setYAxisScale(
      toUnits(record.displayYRangeLow),
      toUnits(record.displayYRangeHigh),
    );
    // What a pan left would hide the new scale.
    if (hasChanged) this.clearValueWindow([id]);
  }

  private describe(
    record: PlotDataRecord,
    traceType: TraceTypeEnum,
    limitType: LimitTypeEnum | null,
  ): string {
    const details = {
      point: record.traceName,
      param: record.paramName,
      description: record.description,
      units: record.paramUnits,
      traceTypeProt: record.traceTypeProt,
      traceType: this._logger.enumToString(traceType, TraceTypeEnum),
      limitType: this._logger.enumToString(limitType, LimitTypeEnum),
      reference: record.traceRef,
      displayRange: `[${record.displayYRangeLow}, ${record.displayYRangeHigh}]`,
      pointRange: `[${record.pointYRangeLow}, ${record.pointYRangeHigh}]`,
      flags: this._logger.flagsToString(record.traceFlags, TraceFlagEnum),
      color: record.color,
    };
    return Object.entries(details)
      .map(([name, value]) => `, ${name}=${value}`)
      .join('');
  }

  private linesOf(traceId: number): LimitsTrendTraceData[] {
    return this.trace(traceId)
      ? this.traces().filter(({ id, reference }) => id !== traceId && reference === traceId)
      : [];
  }

  private isLineShown({ traceType, limitType }: LimitsTrendTraceData): boolean {
    if (limitType === LimitTypeEnum.Target) return true;
    if (traceType !== TraceTypeEnum.LimitLow && traceType !== TraceTypeEnum.LimitHigh) return false;
    return (
      limitType === LimitTypeEnum.Standard ||
      (limitType === LimitTypeEnum.Advanced && this._visibleLimits === ViewLimitsEnum.Advanced)
    );
  }

  private setTexts(
    property: 'point' | 'param',
    traceIds: readonly number[],
    texts: readonly (string | null | undefined)[],
  ): boolean {
    let changed = false;
    for (const [index, id] of traceIds.entries()) {
      const trace = this.trace(id);
      const text = texts[index];
      if (trace && text != null && text !== trace[property]) {
        trace[property] = text;
        changed = true;
      }
    }
    return changed;
  }
}
