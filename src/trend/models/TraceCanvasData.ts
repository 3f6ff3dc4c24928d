import type { PointCallback } from '#chart/ChartOptions.ts';
import { TrazelsMarkerStyles } from '#trend/extras/TrazelsMarkerStyles.ts';
import { announced } from './announced.ts';
import type { DataModel } from './DataModel.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';
import type { ChartAxis, ChartOptions, TrendRange } from './TrendChart.ts';
import { TrendConstants } from './TrendConstants.ts';
import type { TrendLogger } from './TrendLogger.ts';

/** Lengths in pixels, alternately drawn and blank. */
const LINE_STYLES: ReadonlyMap<string, number[]> = new Map([
  ['Solid', []],
  ['Dot', [2, 2]],
  ['Dash', [7, 3]],
  ['Dash-Dot', [7, 2, 2, 2]],
  ['Dash-Dot-Dot', [7, 2, 2, 2, 2, 2]],
]);

const { MarkerStyle } = TrendConstants;

const MARKER_STYLES: ReadonlyMap<string, PointCallback> = new Map([
  [MarkerStyle.x, TrazelsMarkerStyles.ex],
  [MarkerStyle.plus, TrazelsMarkerStyles.plus],
  [MarkerStyle.square, TrazelsMarkerStyles.square],
  [MarkerStyle.diamond, TrazelsMarkerStyles.diamond],
  [MarkerStyle.triangle, TrazelsMarkerStyles.triangle],
  [MarkerStyle.downTriangle, TrazelsMarkerStyles.shapeFunction(3, Math.PI)],
  [MarkerStyle.circle, TrazelsMarkerStyles.circle],
  [MarkerStyle.solidSquare, TrazelsMarkerStyles.solidShapeFunction(4, Math.PI / 4)],
  [MarkerStyle.solidDiamond, TrazelsMarkerStyles.solidShapeFunction(4)],
  [MarkerStyle.solidTriangle, TrazelsMarkerStyles.solidShapeFunction(3)],
  [MarkerStyle.solidDownTriangle, TrazelsMarkerStyles.solidShapeFunction(3, Math.PI)],
  [MarkerStyle.solidCircle, TrazelsMarkerStyles.solidCircle],
  [MarkerStyle.none, TrazelsMarkerStyles.solidCircle],
]);

/**
 * The plot: its size in pixels, the gestures it accepts, and the zooms and pans it announces. The zoomed window
 * itself is kept by the time model, the zoomed value ranges by the chart and the traces.
 */
export class TraceCanvasData extends SignalBase implements IPersistConfiguration {
  @announced backgroundColor: string | null = null;
  /** Whether a drag on the plot pans instead of drawing a zoom rectangle. */
  @announced panMode = false;
  readonly lineStyleLookup = LINE_STYLES;
  readonly markerStyleLookup = MARKER_STYLES;

  yRangePad: number | null = 0;
  /** Pixels that the axes keep free above and below the plot. */
  yRangeMargin = 0;
  verticalZoomEnabled = true;
  snapZoomEnabled = true;
  horizontalZoomEnabled = true;
  rubberBandZoomEnabled = true;
  clickToSelectTrace = true;
  dblClickZoomEnabled = false;
  escResetZoomEnabled = true;
  animatedZooms: boolean | null = true;
  zoomRectFillColor = 'rgba(95, 176, 255, 0.33)';
  zoomRectStrokeColor = 'rgba(95, 176, 255, 0.33)';
  zoomRectStrokeWidth = 2;
  verticalPanEnabled = true;
  horizontalPanEnabled = true;

  protected _dataModel!: DataModel;
  private _zooming = false;
  private _panning = false;
  private _width = 0;
  private _height = 0;

  constructor(protected readonly _logger: TrendLogger) {
    super();
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
    dataModel.axes.addSignalListener('yAxisLocked', (_name, locked: boolean) => {
      this.verticalPanEnabled = !locked;
      this.verticalZoomEnabled = !locked;
      this.rubberBandZoomEnabled = !locked;
    });
  }

  getWidth(): number {
    return this._width;
  }

  getHeight(): number {
    return this._height;
  }

  setSize(width: number, height: number, force = false): void {
    if (width === this._width && height === this._height && !force) return;
    this._width = width;
    this._height = height;
    this.signalChanged('size', width, height);
    this._dataModel.trazel?.resize(width, height);
  }

  /** Asks the views for a zoom unless the plot already shows it. */
  zoom(xRange: TrendRange | null, yRanges?: readonly TrendRange[] | null): void {
    if (xRange && this.differsFromPresentZoom(xRange, yRanges ?? [])) {
      this.signalChanged('zoom', xRange, yRanges);
    }
  }

  /** Announces a zoom that the chart has carried out; listeners always get the chart's own value ranges. */
  fireZoomed(xRange: TrendRange | null, _yRanges?: readonly TrendRange[] | null): void {
    const { timeData, trazel } = this._dataModel;
    if (xRange) timeData.zoomedDateWindow = floorRange(xRange);
    this.signalChanged('zoomed', timeData.zoomedDateWindow, trazel?.yRanges);
  }

  /** Ends are fractions from 0 to 1 of the present time window and value ranges. */
  zoomPerc(xStart: number, xEnd: number, yStart: number, yEnd: number): void {
    this._dataModel.trazel?.doZoomByPerc(xStart, xEnd, yStart, yEnd);
  }

  zoomIn(): void {}

  zoomOut(): void {}

  /** The callback runs in any case, after the animation if there is one. */
  resetZoom(callback?: (() => void) | null): void {
    const { timeData, trazel } = this._dataModel;
    if (trazel?.trazelsReady) {
      timeData.zoomedDateWindow = [null, null];
      trazel.resetZoom(callback);
    } else {
      callback?.();
    }
  }

  isZoomed(axis?: ChartAxis | null): boolean {
    return this._dataModel.trazel?.isZoomed(axis) ?? false;
  }

  pan(xRange: TrendRange, yRanges: readonly TrendRange[]): void {
    this.signalChanged('panned', xRange, yRanges);
  }

  /** Whether a zoom gesture or animation is under way. */
  get zooming(): boolean {
    return this._zooming;
  }

  set zooming(zooming: boolean) {
    if (zooming === this._zooming) return;
    this._zooming = zooming;
    this.signalChanged('zooming', zooming);
  }

  get panning(): boolean {
    return this._panning;
  }

  set panning(panning: boolean) {
    if (panning === this._panning) return;
    this._panning = panning;
    this.signalChanged('panning', panning);
  }

  /** Width of the plot area, without the axes. */
  get width(): number {
    return this._dataModel.trazel?.plotArea.w ?? 0;
  }

  get trazelOptions(): ChartOptions {
    const { animatedZooms, yRangePad } = this;
    return { ...(animatedZooms != null && { animatedZooms }), ...(yRangePad != null && { yRangePad }) };
  }

  loadConfiguration(): void {}

  saveConfiguration(): object {
    return { backgroundColor: this.backgroundColor };
  }

  get persistName(): string {
    return 'TraceCanvas';
  }

  private differsFromPresentZoom(xRange: TrendRange, yRanges: readonly TrendRange[]): boolean {
    const { timeData, trazel } = this._dataModel;
    const present = trazel?.yRanges ?? [];
    return (
      !sameRange(xRange, floorRange(timeData.zoomedDateWindow)) ||
      yRanges.some((range, axis) => present[axis] && !sameRange(range, present[axis]))
    );
  }
}

/** The zoomed window is kept in whole milliseconds. */
function floorRange([low, high]: TrendRange): TrendRange {
  return [low == null ? null : Math.floor(low), high == null ? null : Math.floor(high)];
}

function sameRange(a: TrendRange, b: TrendRange): boolean {
  return a[0] === b[0] && a[1] === b[1];
}
