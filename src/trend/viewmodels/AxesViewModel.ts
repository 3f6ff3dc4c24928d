import type { ValueTick } from '#chart/ChartLayout.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { Signal } from '#core/utils/Signal.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { AxisCollectionData } from '#trend/models/AxisCollectionData.ts';
import type { AxisDataX } from '#trend/models/AxisDataX.ts';
import type { AxisDataY } from '#trend/models/AxisDataY.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TraceCanvasData } from '#trend/models/TraceCanvasData.ts';
import type { TraceCollectionData } from '#trend/models/TraceCollectionData.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsAxesPlugin } from '#trend/plugins/TrazelsAxesPlugin.ts';
import type { AxisTickX, AxisTickY } from './AxisTick.ts';
import type { FormatHelper } from './FormatHelper.ts';

export interface AxisTicks {
  x: AxisTickX[];
  /** The ticks of each value axis on view, from the lowest on the screen up; absent without any. */
  y: (AxisTickY[] | undefined)[];
  /** The ticks may look different although they stand where they stood. */
  forceRedraw: boolean;
}

/** Decides whose scale the value axis shows, and hands the chart's ticks to the axes plugin. */
export class AxesViewModel {
  /** Tells whether the labels of the value axis are shown; they are not where there is no room. */
  readonly yTickLabelsVisibilityChanged = new Signal<[show: boolean]>();

  protected _plugin: TrazelsAxesPlugin | null = null;
  protected _parentDiv: HTMLElement | null = null;
  protected _formatHelper!: FormatHelper;
  /** What the ticks looked like when they were last asked for. */
  private shown: {
    traceIds: number[] | null;
    inPercentage: boolean;
    xColor: string;
    yColor: string;
  } | null = null;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(plugin: TrazelsAxesPlugin, parentDiv: HTMLElement, formatHelper: FormatHelper): void {
    this._plugin = plugin;
    this._parentDiv = parentDiv;
    this._formatHelper = formatHelper;
  }

  get trazel(): TrazelExtended {
    return chartOf(this._dataModel);
  }

  get plugin(): TrazelsAxesPlugin | null {
    return this._plugin;
  }

  /** The element in which the chart is built. */
  get parentDiv(): HTMLElement | null {
    return this._parentDiv;
  }

  get dataModel(): DataModel {
    return this._dataModel;
  }

  get traces(): TraceCollectionData {
    return this._dataModel.traces;
  }

  get axes(): AxisCollectionData {
    return this._dataModel.axes;
  }

  get xAxis(): AxisDataX {
    return this.axes.xAxis;
  }

  get yAxis(): AxisDataY {
    return this.axes.yAxis;
  }

  get traceCanvas(): TraceCanvasData {
    return this._dataModel.traceCanvas;
  }

  get formatHelper(): FormatHelper {
    return this._formatHelper;
  }

  setYTickLabelsVisibility(show: boolean): void {
    this.yTickLabelsVisibilityChanged.dispatch(show);
  }

  requestRedrawGraph(): void {
    this.trazel.redrawGraph();
  }

  /** The traces whose scales the value axis shows: every visible one when stacked; null for the scale that all share. */
  get yAxisTraceIds(): number[] | null {
    if (!this._dataModel.multiScale) return null;
    if (this.axes.isStackedYAxis) return this.traces.visibleIds;
    const trace = this.traces.firstSelected ?? this.traces.firstVisible;
    return trace && [trace.id];
  }

  /** The chart's indexes of the value axes on view; null for an axis without a scale. */
  get yAxisIdxs(): number[] | null {
    return this.yAxisTraceIds?.map((id) => this.traces.getYAxesIdx(id) ?? 0) ?? [0];
  }

  get yAxisTraces(): TraceData[] | null {
    const ids = this.yAxisTraceIds;
    if (!ids) return null;
    return ids.length === 1 ? this.traces.traces().filter(({ id }) => id === ids[0]) : this.traces.traces();
  }

  /** The trace of the value axis at this position among those on view. */
  getYAxisTraceId(position: number): number | null {
    return this.yAxisTraceIds?.[position] ?? null;
  }

  getYAxisTrace(position: number): TraceData | null {
    return this.traces.trace(this.getYAxisTraceId(position));
  }

  getTicks(chart: TrazelExtended): AxisTicks {
    if (!chart.hasData()) return { x: [], y: [], forceRedraw: false };
    const { xAxis, yAxis, shown: previous } = this;
    const shown = {
      traceIds: this.yAxisTraceIds,
      inPercentage: this._dataModel.unitsInPercentage,
      xColor: xAxis.labelColor,
      yColor: yAxis.labelColor,
    };
    this.shown = shown;
    const { xTicks, yTicks } = chart.layout;
    return {
      x:
        xAxis.visible || xAxis.gridLinesVisible
          ? xTicks.map(({ position, label }) => ({ x: position, text: label }))
          : [],
      y: yAxis.visible || yAxis.gridLinesVisible ? this.collectTicksForYAxis(this.yAxisIdxs, yTicks) : [],
      forceRedraw:
        shown.traceIds !== null ||
        (previous?.traceIds ?? null) !== null ||
        shown.inPercentage !== previous?.inPercentage ||
        shown.xColor !== previous.xColor ||
        shown.yColor !== previous.yColor,
    };
  }

  collectTicksForYAxis(
    indexes: readonly number[] | null,
    layout: readonly ValueTick[],
  ): (AxisTickY[] | undefined)[] {
    if (!indexes) return [this.ticksWithoutScale()];
    const ticks: (AxisTickY[] | undefined)[] = [];
    for (const { axis, position, label } of layout) {
      const index = indexes.indexOf(axis);
      if (index < 0) continue;
      ticks[index] ??= [];
      ticks[index].push({ y: position, text: label });
    }
    return ticks;
  }

  /** Gives some series, or all, a value range as the operator typed it; an end that is no number stays. */
  setCustomRangeY(
    names: string | readonly string[] | null,
    min: string | null | undefined,
    max: string | null | undefined,
  ): void {
    const seriesNames = typeof names === 'string' ? [names] : names;
    const [low, high] = [min, max].map((text) =>
      text == null ? null : this._localisation.parseLocaleFloat(text),
    ) as [number | null, number | null];
    if (this.trazel.isZoomed('y')) {
      this.trazel.doAnimatedZoomY(seriesNames, low, high);
      return;
    }
    const traces = (seriesNames ?? []).map((name) => this.traces.traceByStringId(name));
    this.traces.setYAxisScale(
      low,
      high,
      traces.flatMap((trace) => trace?.id ?? []),
    );
  }

  private ticksWithoutScale(): AxisTickY[] {
    const { plotArea } = this.trazel;
    const options = this.trazel.axisOptions('y');
    const { lowVal, scale, nTicks } = this._formatHelper.getTicksSpacing(0, 100, plotArea.h, false, options);
    return Array.from({ length: Math.max(0, nTicks + 1) || 0 }, (_, index) => ({
      y: (lowVal + (nTicks - index) * scale) / 100,
      text: '',
    }));
  }
}
