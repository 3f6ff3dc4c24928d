import type { Range } from '#chart/ChartOptions.ts';
import { LimitTypeEnum, TraceTypeEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { TrazelCanvasRendererExtended } from '#trend/extras/TrazelCanvasRendererExtended.ts';
import {
  type LimitPlaces,
  type LimitSample,
  mergeTargetRange,
  type TargetRangePoint,
} from './targetRange.ts';

export interface LimitLinePoint {
  canvasx: number;
  /** Null where the limit has no value. */
  canvasy: number | null;
}

/** Finds the canvas places of the limits, which are no series of the chart, once for all plotters of a render. */
export class TrazelsLimitsTrendCanvasRendererExtended extends TrazelCanvasRendererExtended {
  declare protected readonly _dataModel: LimitsTrendDataModel;
  /** The limit lines of the selected plot, by the limit's string id; null without samples. */
  selectedTraceLimitPoints = new Map<string, LimitLinePoint[] | null>();
  /** The target range of every plot that has one, by the plot's string id; null without samples. */
  targetRangePoints = new Map<string, TargetRangePoint[] | null>();

  get limitsTrendDataModel(): LimitsTrendDataModel {
    return this._dataModel;
  }

  override updatePoints(): void {
    this.selectedTraceLimitPoints = new Map();
    this.targetRangePoints = new Map();
    super.updatePoints();
    const window = this.getDateWindow();
    if (!window) return;
    this.setSelectedTraceLimitLinePoints(window);
    for (const { name } of this.layout.points) this.setTargetRangePoints(name, window);
  }

  /** The part of the view in which value plots have samples; null where they have none. */
  getDateWindow(): Range | null {
    const [oldest, newest] = this._dataModel.dataCache.getDateRange();
    if (oldest == null || newest == null) return null;
    const [from, to] = this.layout.timeRange;
    const window: Range = [Math.max(from, oldest), Math.min(to, newest)];
    return window[0] <= window[1] ? window : null;
  }

  setSelectedTraceLimitLinePoints(window: Range): void {
    const traces = this._dataModel.limitsTrendTraces;
    const selected = traces.firstSelected;
    if (!selected) return;
    const places = this.placesFor(selected as LimitsTrendTraceData);
    for (const id of traces.getLimitTracesForTrace(selected.id)) {
      const limit = traces.trace(id);
      if (!limit || isTargetRange(limit)) continue;
      this.selectedTraceLimitPoints.set(limit.stringId, this.collectPointsForLimitLine(id, window, places));
    }
  }

  setTargetRangePoints(seriesName: string, window: Range): void {
    const traces = this._dataModel.limitsTrendTraces;
    const trace = traces.traceByStringId(seriesName) as LimitsTrendTraceData | null;
    if (!trace) return;
    const { lo, hi } = traces.getTargetRangeLoHiForTrace(trace.id);
    if (!lo && !hi) return;
    const low = this.samplesOf(lo?.id, window);
    const high = this.samplesOf(hi?.id, window);
    const none = window.map((date): LimitSample => ({ date, value: null }));
    const points = low || high ? mergeTargetRange(low ?? none, high ?? none, this.placesFor(trace)) : null;
    this.targetRangePoints.set(trace.stringId, points);
  }

  private collectPointsForLimitLine(
    limitId: number,
    window: Range,
    places: LimitPlaces,
  ): LimitLinePoint[] | null {
    const samples = this.samplesOf(limitId, window);
    return (
      samples?.map(({ date, value }) => ({
        canvasx: places.x(date),
        canvasy: value === null || Number.isNaN(value) ? null : places.y(value),
      })) ?? null
    );
  }

  private samplesOf(limitId: number | undefined, window: Range): LimitSample[] | null {
    return this._dataModel.dataCache.getTraceDataCache(limitId)?.getData(window) ?? null;
  }

  /** Limits stand on the value axis of their plot. */
  private placesFor(trace: LimitsTrendTraceData): LimitPlaces {
    const { chart, area } = this;
    const axis = chart.axisOf(trace.stringId);
    const y = (value: number) => area.y + axis.toFraction(value) * area.h;
    const [lowest, highest] = trace.yAxisInfo.getSourceRange();
    return {
      x: (date) => chart.toCanvasX(date),
      y,
      // Without a source range, the plot's edges stand in for its ends.
      lowest: lowest == null ? area.y + area.h : y(lowest),
      highest: highest == null ? area.y : y(highest),
    };
  }
}

/** Drawn as a band, not as lines. */
function isTargetRange({ limitType, traceType }: LimitsTrendTraceData): boolean {
  return limitType === LimitTypeEnum.Target && traceType !== TraceTypeEnum.Aim;
}
