import type { CanvasRenderer } from '#chart/CanvasRenderer.ts';
import { Chart, type SeriesExtremes } from '#chart/Chart.ts';
import type { ChartLayout } from '#chart/ChartLayout.ts';
import type { Area, ChartOptions, Range } from '#chart/ChartOptions.ts';
import type { DataHandler } from '#chart/DataHandler.ts';
import type { ChartDataRows } from '#chart/DataTable.ts';
import { floatFormat } from '#chart/formats.ts';
import type { CanvasPoint } from '#chart/GestureContext.ts';
import { firstRowFrom } from '#chart/rows.ts';
import type { ZoomView } from '#chart/ZoomAnimation.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { ChartAxis, TrendChart } from '#trend/models/TrendChart.ts';
import { type ClosestTraceHit, findClosestTrace } from './closestTrace.ts';
import { TouchInteractionKind } from './TouchInteractionKind.ts';
import type { TrendGestureContext } from './TrendGestureContext.ts';

export type TrazelRendererType = new (
  dataModel: DataModel,
  chart: TrazelExtended,
  canvas: HTMLCanvasElement,
  context: CanvasRenderingContext2D,
  layout: ChartLayout,
) => CanvasRenderer;

export interface TrazelOptions extends ChartOptions {
  /** Made anew by every full redraw. */
  dataHandler: new (
    dataModel: DataModel,
  ) => DataHandler;
}

/** How far a finger may move along each axis, and how long it may stay, for a tap. */
const TAP_DISTANCE = 2;
const TAP_DURATION = 500;

/**
 * The trend's chart. It draws nothing until the trend's models start it, tells them which ranges it shows, and finds the
 * rows, values and traces at a time or under the pointer.
 */
export class TrazelExtended extends Chart implements TrendChart {
  /** Whether the chart counts as panned: `x` along the time axis, `y` along the value axes. */
  panned_x_ = false;
  panned_y_ = false;
  private readonly _dataHandlerType: TrazelOptions['dataHandler'];
  private _trazelsReady = false;
  private _redrawsSuspended = false;
  /** The zoom reset under way, and along which axes. */
  private reset: { x: boolean; y: boolean } | null = null;

  constructor(
    private readonly _dataModel: DataModel,
    private readonly _canvasRendererType: TrazelRendererType,
    private readonly _localisation: SorvikTsLocalisation,
    element: HTMLElement,
    data: ChartDataRows | null,
    { dataHandler, ...options }: TrazelOptions,
  ) {
    super(element, { ...options, data });
    this._dataHandlerType = dataHandler;
    this.initialise();
  }

  get dataModel(): DataModel {
    return this._dataModel;
  }

  /** True from `start` on; before it, options, sizes and redraws are ignored. */
  get trazelsReady(): boolean {
    return this._trazelsReady;
  }

  start(optionSets: readonly ChartOptions[], width: number, height: number): void {
    this._trazelsReady = true;
    for (const options of optionSets) this.updateOptions(options, true);
    if (this.width !== width || this.height !== height) this.resize(width, height);
    else this.redrawGraph();
  }

  suspendRedraws(): void {
    this._redrawsSuspended = true;
  }

  resumeRedraws(redraw = true): void {
    this._redrawsSuspended = false;
    if (redraw) this.redrawGraph();
  }

  override updateOptions(options?: ChartOptions | null, blockRedraw = false): void {
    if (this._trazelsReady) super.updateOptions(options ?? {}, blockRedraw || this._redrawsSuspended);
  }

  /** Lays the chart out again and draws it. */
  redrawGraph(): void {
    if (this._trazelsReady && !this._redrawsSuspended) this.predraw_();
  }

  override resize(width: number, height: number): void {
    if (this._trazelsReady && !this._redrawsSuspended) super.resize(width, height);
  }

  hasData(): boolean {
    return (this.rows?.[0]?.length ?? 0) > 0;
  }

  /** A number with so many significant digits and the operator's decimal separator. */
  floatFormat(x: number, precision?: number | null): string {
    return floatFormat(x, precision, this._localisation.getDecimalSeparator());
  }

  // Drawing

  /** The models learn which range each trace's axis shows. */
  override computeYAxisRanges_(extremes: SeriesExtremes): void {
    super.computeYAxisRanges_(extremes);
    if (!this.hasData()) return;
    const ranges = this.yRanges;
    for (const { axisInfo, index } of this.axisInfos()) {
      const range = ranges[index];
      if (range) axisInfo.setYAxisScaleFromTrazels(...range);
    }
  }

  protected override isPresent(series: string): boolean {
    return this.drawnTraces().some(({ stringId }) => stringId === series);
  }

  protected override isShown(series: string): boolean {
    return this.drawnTraces().some(({ stringId, visible }) => visible && stringId === series);
  }

  protected override createDataHandler_(): DataHandler {
    return new this._dataHandlerType(this._dataModel);
  }

  protected override createRenderer_(): CanvasRenderer {
    const { canvas, drawingContext, layout } = this;
    return new this._canvasRendererType(this._dataModel, this, canvas, drawingContext, layout);
  }

  protected override createInterface_(): void {
    super.createInterface_();
    this.interactiveCanvas.classList.add('interactive-canvas');
    this.canvas.classList.add('drawing-canvas');
  }

  protected override createMouseEventElement_(): HTMLElement {
    const element = super.createMouseEventElement_();
    element.classList.add('mouse-events');
    return element;
  }

  /** The axis data of every series or, on a shared axis, of that axis, with the index of the chart's axis. */
  axisInfos() {
    const { traces, multiScale } = this._dataModel;
    return multiScale
      ? this.drawnTraces().map(({ yAxisInfo, stringId }) => ({
          axisInfo: yAxisInfo,
          index: this.axisOf(stringId).index,
        }))
      : [{ axisInfo: traces.singleYAxisInfo, index: 0 }];
  }

  /** Until the next data, the chart keeps the series of traces that have gone, and lacks those that have come. */
  private drawnTraces(): TraceData[] {
    return this._dataModel.traces.trazelsTraces().filter((trace) => this._dataModel.hasRowsOf(trace));
  }

  // Areas on the canvas

  getTraceArea(): Area {
    return this.plotArea;
  }

  /** The plot area and the event lane below it. */
  getInsideAxesArea(): Area {
    const { x, y, w, h } = this.plotArea;
    return { x, y, w, h: h + this._dataModel.trendLayout.bottomLaneHeight };
  }

  getEventArea(): Area {
    const { x, y, w, h } = this.plotArea;
    return { x, y: y + h, w, h: this._dataModel.trendLayout.bottomLaneHeight };
  }

  // Rows, values and traces

  /** The rows around a time that hold a value in a column; a row at exactly that time is both. */
  findPrevNextRows(time: number, column: number): [previous: number | null, next: number | null] {
    const samples = this.samplesOf(this.labels[column] ?? '');
    if (!samples) return [null, null];
    const { times, absent, end } = samples;
    let next = firstRowFrom(times, time, end);
    let previous = next - 1;
    while (next < end && absent[next]) next++;
    if (next < end && times[next] === time) return [next, next];
    while (previous >= 0 && absent[previous]) previous--;
    return [previous >= 0 ? previous : null, next < end ? next : null];
  }

  /** A trace's value at a time, read off its line; outside the data that of its first or last sample. */
  getClosestValue(traceId: number, time: number): { xval: number | null; yval: number | null } | null {
    const trace = this.drawnTraces().find(({ id }) => id === traceId);
    const samples = trace && this.samplesOf(trace.stringId);
    if (!samples) return null;
    const [before, after] = this.findPrevNextRows(time, this.labels.indexOf(trace.stringId));
    const previous = before ?? after;
    const next = after ?? before;
    if (previous === null || next === null) return { xval: null, yval: null };

    const [from, to] = [samples.times[previous] as number, samples.times[next] as number];
    const [low, high] = [samples.values[previous] as number, samples.values[next] as number];
    const share = trace.step || previous === next ? 0 : (time - from) / (to - from);
    return {
      xval: before === null || after === null ? from : time,
      yval: share === 0 ? low : share * high + (1 - share) * low,
    };
  }

  closestTraceIdToPoint(canvasX: number, canvasY: number): ClosestTraceHit | null {
    return findClosestTrace(this, { x: canvasX, y: canvasY });
  }

  wasTouchInteractionTapOrPress(event: TouchEvent, context: TrendGestureContext): TouchInteractionKind {
    const [start] = context.initialTouches;
    const [end] = event.changedTouches;
    if (context.initialTouches.length !== 1 || event.changedTouches.length !== 1 || !start || !end) {
      return TouchInteractionKind.Other;
    }
    const moved = Math.max(Math.abs(end.pageX - start.pageX), Math.abs(end.pageY - start.pageY));
    if (moved > TAP_DISTANCE) return TouchInteractionKind.Other;
    const duration = Date.now() - (context.startTimeForTap ?? 0);
    return duration < TAP_DURATION ? TouchInteractionKind.Tap : TouchInteractionKind.Press;
  }

  /** A pointer's place relative to the canvas, in the page's pixels. */
  dragGetXY(event: MouseEvent): CanvasPoint {
    const { left, top } = this.interactiveCanvas.getBoundingClientRect();
    return { x: event.pageX - (left + window.scrollX), y: event.pageY - (top + window.scrollY) };
  }

  // Pan and zoom

  /** Whether a pan is under way, as the trend's models know it; a value tells them. */
  isPanning(panning = this._dataModel.traceCanvas.panning): boolean {
    this._dataModel.traceCanvas.panning = panning;
    return panning;
  }

  isZooming(zooming = this._dataModel.traceCanvas.zooming): boolean {
    this._dataModel.traceCanvas.zooming = zooming;
    return zooming;
  }

  /** Also true while a zoom is being reset, until the value axes are back on their own scales. */
  override isZoomed(axis?: ChartAxis | null): boolean {
    return super.isZoomed(axis) || (axis !== 'x' && this.reset?.y === true);
  }

  /** Whether the chart was panned along one kind of axis; without a kind, along any. */
  isPanned(axis?: ChartAxis | null): boolean {
    if (axis == null) return this.panned_x_ || this.panned_y_;
    if (axis === 'x') return this.panned_x_;
    if (axis === 'y') return this.panned_y_;
    throw new Error(`axis parameter is [${axis}] must be null, 'x' or 'y'.`);
  }

  /** Drops what a pan or zoom left on the axes of these traces, those without data yet included, or on all. */
  deleteValueWindow(traceIds?: readonly number[] | null): void {
    const axes = traceIds
      ? this._dataModel.traces
          .trazelsTraces()
          .filter(({ id, stringId }) => traceIds.includes(id) && this.labels.includes(stringId))
          .map(({ stringId }) => this.axisOf(stringId))
      : this.valueAxes;
    for (const axis of axes) axis.valueWindow = null;
  }

  /** Returns to the unzoomed time window and the traces' default ranges. The callback runs exactly once. */
  resetZoom(callback?: (() => void) | null): void {
    const { traceCanvas } = this._dataModel;
    // A zoom that is taken back needs no announcement of its own; an earlier reset does.
    this.endAnimation(this.reset === null);
    this.releaseView();
    const target = this.defaultDateWindow();
    // A zoom to the whole time has changed nothing, but whoever heard of it must hear of its end.
    const x = this.zoomed_x_ || (this.dateWindow !== null && !isSameRange(this.dateWindow, target));
    // A scale that was set during the zoom goes with it, although it has taken the zoomed one's place.
    const y = this.zoomed_y_ || this.valueAxes.some(({ valueWindow }) => valueWindow);
    this.clearHighlight();
    this.zoomed_x_ = false;
    this.zoomed_y_ = false;
    if (!x && !y) {
      callback?.();
      return;
    }
    traceCanvas.zooming = true;
    this.reset = { x, y };
    const to = { x: x ? (target ?? this.dataRange) : null, y: y ? this.defaultValueRanges() : null };
    this.animateZoom(to, (isReplaced) => {
      this.finishReset(isReplaced);
      callback?.();
    });
  }

  /** Takes the view out of the operator's hand: a drag would go on from what is no longer on show. */
  private releaseView(): void {
    const { traceCanvas } = this._dataModel;
    this.gestureContext.destroy();
    this.clearInteractiveCanvas();
    traceCanvas.panning = false;
    traceCanvas.zooming = false;
  }

  /** Every reset ends here, also one that a press or another zoom cuts short. */
  private finishReset(isReplaced: boolean): void {
    const { axes, traceCanvas } = this._dataModel;
    // Live data may have moved the time window on during the animation, and the plant may have sent other scales.
    if (this.reset?.x) this.dateWindow = this.defaultDateWindow();
    if (this.reset?.y) {
      for (const { axisInfo } of this.axisInfos()) {
        axisInfo.setYAxisScale(...axisInfo.getDefaultVisibleRange(), false);
      }
    }
    this.reset = null;
    // From now on the axes follow their traces again.
    this.deleteValueWindow();
    if (!isReplaced) traceCanvas.fireZoomed(this.dateWindow, this.yRanges);
    traceCanvas.zooming = false;
    this.updateOptions(axes.trazelOptions);
  }

  /** Zooms to fractions of the present view; a direction whose start is not below its end stays. */
  doZoomByPerc(xStart: number, xEnd: number, yStart: number, yEnd: number, animated = false): void {
    this.endAnimation();
    const part = ([low, high]: Range, start: number, end: number): Range => [
      low + start * (high - low),
      low + end * (high - low),
    ];
    const from = { x: this.xRange, y: this.yRanges };
    const x = xStart < xEnd ? part(from.x, xStart, xEnd) : from.x;
    const y = yStart < yEnd ? from.y.map((range) => part(range, yStart, yEnd)) : from.y;
    const isXChanged = !isSameRange(x, from.x);
    const isYChanged = y.some((range, axis) => !isSameRange(range, from.y[axis]));
    if (!isXChanged && !isYChanged) return;

    this.zoomed_x_ ||= isXChanged;
    this.zoomed_y_ ||= isYChanged;
    if (animated) {
      this.zoomTo({ x: isXChanged ? x : null, y: isYChanged ? y : null });
      return;
    }
    if (isXChanged) this.zoomX(x, false);
    if (isYChanged) this.zoomY(y, false);
    this.draw();
    this._dataModel.traceCanvas.fireZoomed(this.xRange, this.yRanges);
  }

  /** Zooms the axes of some series, or all, in percent if the trend is; an end without a number stays. */
  doAnimatedZoomY(series: readonly string[] | null, low: number | null, high: number | null): void {
    this.endAnimation(true);
    const axes = series?.length ? series.map((name) => this.axisOf(name)) : this.valueAxes;
    const infos = this._dataModel.unitsInPercentage ? this.axisInfos() : [];
    const y = this.valueAxes.map((axis): Range => {
      const [presentLow, presentHigh] = axis.computedRange;
      if (!axes.includes(axis)) return [presentLow, presentHigh];
      const info = infos.find(({ index }) => index === axis.index)?.axisInfo;
      const toUnits = (end: number | null, present: number) => {
        const value = info ? info.convertValueFromPercentage(end) : end;
        return Number.isFinite(value) ? (value as number) : present;
      };
      return [toUnits(low, presentLow), toUnits(high, presentHigh)];
    });
    this.zoomed_y_ = true;
    this.zoomTo({ x: null, y });
  }

  /** Sets the time window without counting it as a zoom or announcing it. */
  zoomX(window: Range, redraw = true): void {
    this.endAnimation();
    this.dateWindow = [...window];
    if (redraw) this.draw();
  }

  /** Sets the value window of each axis without counting it as a zoom or announcing it. */
  zoomY(windows: readonly Range[], redraw = true): void {
    this.endAnimation();
    for (const axis of this.valueAxes) {
      const window = windows[axis.index];
      if (window) axis.valueWindow = [...window];
    }
    if (redraw) this.draw();
  }

  /** Shows the time window that the trend has by now; it may have moved while the operator held the view. */
  followDateWindow(): void {
    const dateWindow = this.defaultDateWindow();
    if (this.isZoomed('x') || isSameRange(dateWindow, this.dateWindow)) return;
    this.updateOptions({ dateWindow, isZoomedIgnoreProgrammaticZoom: true });
  }

  /** The unzoomed time window; null shows all data. */
  private defaultDateWindow(): Range | null {
    const [from, to] = this._dataModel.timeData.dateWindow;
    return from != null && to != null ? [from, to] : null;
  }

  private defaultValueRanges(): Range[] {
    const ranges = this.yRanges;
    for (const { axisInfo, index } of this.axisInfos()) {
      const [low, high] = axisInfo.getDefaultVisibleRange();
      if (low != null && high != null) ranges[index] = [low, high];
    }
    return ranges;
  }

  private zoomTo(to: ZoomView): void {
    this.animateZoom(to, (isReplaced) => {
      if (!isReplaced) this._dataModel.traceCanvas.fireZoomed(this.xRange, this.yRanges);
    });
  }
}

function isSameRange(a: Range | null | undefined, b: Range | null | undefined): boolean {
  return a?.[0] === b?.[0] && a?.[1] === b?.[1];
}
