import type { Range } from '#chart/ChartOptions.ts';
import type { ZoomView } from '#chart/ZoomAnimation.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { SignalBase } from '#trend/models/SignalBase.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { TrazelsPlotInteractionPlugin } from '#trend/plugins/TrazelsPlotInteractionPlugin.ts';
import type { CanvasPosition } from './CanvasPosition.ts';
import type { PlotInteractionRegion } from './PlotInteractionRegion.ts';

/**
 * The narrowest and the widest time window of a zoom, in milliseconds. The models keep whole ones, so that a still narrower
 * view would wander; a still wider one would leave the calendar.
 */
const LEAST_WINDOW = 10;
const MOST_WINDOW = 100 * 366 * 24 * 3_600_000;
/** The least value range, as a share of its values: beyond it, their digits run out. */
const LEAST_VALUE_SHARE = 1e-9;

/**
 * Turns finished gestures on the plot into changes of the models, and carries out the zooms that the models ask for.
 *
 * Raises `showTraceConfig` and `showTrendConfig` (flag, position) for a host that shows a menu, and `leftClickOrTap` (region,
 * position).
 */
export class PlotInteractionViewModel extends SignalBase {
  /** Set before `initialize`, it gives the chart an element that receives the browser's copy command. */
  participateInCopyEvent = false;
  hiddenCopyInput: HTMLTextAreaElement | null = null;
  protected _plugin: TrazelsPlotInteractionPlugin | null = null;

  private readonly log = trendLog(this._logger);

  constructor(
    readonly dataModel: DataModel,
    protected readonly _logger: TrendLogger,
  ) {
    super();
    dataModel.traceCanvas.addSignalListener(
      'zoom',
      (_name, window: Range, ranges?: readonly Range[] | null) => this.zoomTo(window, ranges?.[0]),
    );
  }

  initialize(plugin: TrazelsPlotInteractionPlugin): void {
    this._plugin = plugin;
    if (this.participateInCopyEvent) this.createHiddenCopyElement();
  }

  get plugin(): TrazelsPlotInteractionPlugin | null {
    return this._plugin;
  }

  signalShowTraceConfig(show: boolean, position: CanvasPosition): void {
    this.signalChanged('showTraceConfig', show, position);
  }

  signalShowTrendConfig(show: boolean, position: CanvasPosition): void {
    this.signalChanged('showTrendConfig', show, position);
  }

  signalLeftClickOrTap(region: PlotInteractionRegion, position: CanvasPosition): void {
    this.signalChanged('leftClickOrTap', region, position);
  }

  // Gestures under way, and those that are open to the operator

  get panning(): boolean {
    return this.dataModel.traceCanvas.panning;
  }

  set panning(panning: boolean) {
    this.dataModel.traceCanvas.panning = panning;
  }

  get zooming(): boolean {
    return this.dataModel.traceCanvas.zooming;
  }

  set zooming(zooming: boolean) {
    this.dataModel.traceCanvas.zooming = zooming;
  }

  get verticalPanEnabled(): boolean {
    return this.dataModel.traceCanvas.verticalPanEnabled;
  }

  get horizontalPanEnabled(): boolean {
    return this.dataModel.traceCanvas.horizontalPanEnabled;
  }

  get verticalZoomEnabled(): boolean {
    return this.dataModel.traceCanvas.verticalZoomEnabled;
  }

  get horizontalZoomEnabled(): boolean {
    return this.dataModel.traceCanvas.horizontalZoomEnabled;
  }

  get rubberBandZoomEnabled(): boolean {
    return this.dataModel.traceCanvas.rubberBandZoomEnabled;
  }

  get snapZoomEnabled(): boolean {
    return this.dataModel.traceCanvas.snapZoomEnabled;
  }

  get zoomRectFillColor(): string {
    return this.dataModel.traceCanvas.zoomRectFillColor;
  }

  get zoomRectStrokeColor(): string {
    return this.dataModel.traceCanvas.zoomRectStrokeColor;
  }

  get zoomRectStrokeWidth(): number {
    return this.dataModel.traceCanvas.zoomRectStrokeWidth;
  }

  // Pan and zoom

  /** After a pan. The models' window follows it, or the next data would take the view back. */
  pan(xRange: Range, yRanges: readonly Range[]): void {
    const { timeData, traceCanvas } = this.dataModel;
    // Both ends are rounded alike, which keeps the period.
    const window: Range = [Math.round(xRange[0]), Math.round(xRange[1])];
    if (traceCanvas.isZoomed('x')) timeData.zoomedDateWindow = window;
    else timeData.dateWindow = window;
    traceCanvas.pan(window, yRanges);
  }

  /** Zooms to columns and rows of the canvas; a direction without both ends stays. */
  doAnimatedZoom(
    lowX?: number | null,
    highX?: number | null,
    lowY?: number | null,
    highY?: number | null,
  ): void {
    const chart = chartOf(this.dataModel);
    chart.endAnimation(true);
    this.animateZoom({
      x:
        lowX == null || highX == null
          ? null
          : narrowWindow([chart.toTime(lowX), chart.toTime(highX)], 0, 0.5),
      y:
        lowY == null || highY == null
          ? null
          : chart.valueAxes.map(({ index }) => [chart.toValue(highY, index), chart.toValue(lowY, index)]),
    });
  }

  /**
   * Narrows the view by a share of its spans, or widens it by a negative one. What lies at the bias, a fraction from the left
   * or from the bottom, stays where it is; a direction without a bias, or with 0, stays as a whole.
   */
  doPercZoom(share: number, xBias: number | null, yBias: number | null): void {
    const chart = chartOf(this.dataModel);
    const zoomsY = yBias && this.verticalZoomEnabled;
    if (!xBias && !zoomsY) return;
    chart.endAnimation(true);
    this.zooming = true;
    if (xBias) {
      chart.zoomX(narrowWindow(chart.xRange, share, xBias), false);
      chart.zoomed_x_ = true;
    }
    if (zoomsY) {
      const ranges = chart.valueAxes.map((axis) => axis.valueWindow ?? axis.computedRange);
      chart.zoomY(
        ranges.map((range) => narrowValues(range, share, yBias)),
        false,
      );
      chart.zoomed_y_ = true;
    }
    chart.draw();
    this.finishZoom();
  }

  /** Announces what the chart shows after a zoom. */
  finishZoom(): void {
    const chart = chartOf(this.dataModel);
    // An earlier zoom that this one replaced may have set the window.
    this.fireZoomed(chart.isZoomed('x') ? chart.xRange : null, chart.yRanges);
    this.zooming = false;
  }

  fireZoomed(xRange: Range | null, yRanges: readonly Range[] | null): void {
    this.dataModel.traceCanvas.fireZoomed(xRange, yRanges);
  }

  /** How far a place on the canvas lies from the left and from the bottom of the plot: 0 to 1 inside. */
  offsetToPercentage(offsetX: number, offsetY: number): [x: number, y: number] {
    const { x, y, w, h } = chartOf(this.dataModel).plotArea;
    return [(offsetX - x) / w, 1 - (offsetY - y) / h];
  }

  /** Every value axis is zoomed to the height that the range has on the first one. */
  private zoomTo(window: Range, range?: Range): void {
    const chart = chartOf(this.dataModel);
    chart.endAnimation(true);
    const [bottom, top] = range?.map((value) => chart.toCanvasY(value)) ?? [];
    this.animateZoom({
      x: window,
      y:
        top === undefined || bottom === undefined
          ? null
          : chart.valueAxes.map(({ index }) => [chart.toValue(bottom, index), chart.toValue(top, index)]),
    });
  }

  private animateZoom(to: ZoomView): void {
    const chart = chartOf(this.dataModel);
    if (to.x) this.log.info`Zooming. Old window = ${datesText(chart.xRange)} new window = ${datesText(to.x)}`;
    chart.zoomed_x_ ||= to.x !== null;
    chart.zoomed_y_ ||= to.y !== null;
    this.zooming = true;
    chart.animateZoom(to, (isReplaced) => {
      if (isReplaced) this.zooming = false;
      else this.finishZoom();
    });
  }

  // Copying

  /** A gesture on the chart selects its content, so that the copy command raises "copy" on it. */
  createHiddenCopyElement(): void {
    const input = document.createElement('textarea');
    input.className = 'limits-trend-copy-area CustomCopyProxy';
    input.value = ' ';
    input.readOnly = true;
    input.tabIndex = -1;
    input.ariaHidden = 'true';
    chartOf(this.dataModel).element.append(input);
    this.hiddenCopyInput = input;
  }
}

function narrowWindow(window: Range, share: number, bias: number): Range {
  const span = window[1] - window[0];
  return narrow(window, Math.max(Math.min(share, 1 - LEAST_WINDOW / span), 1 - MOST_WINDOW / span), bias);
}

function narrowValues(range: Range, share: number, bias: number): Range {
  const least = Math.max(...range.map(Math.abs)) * LEAST_VALUE_SHARE;
  return narrow(range, Math.min(share, 1 - least / Math.abs(range[1] - range[0])), bias);
}

function narrow([low, high]: Range, share: number, bias: number): Range {
  const change = (high - low) * share;
  return [low + change * bias, high - change * (1 - bias)];
}

function datesText(range: Range): string {
  return range.map((time) => new Date(time)).join();
}
