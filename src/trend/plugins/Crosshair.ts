import type { GestureEvent } from '#chart/ChartPlugin.ts';
import { throttle } from '#core/utils/throttle.ts';
import type { ClosestTraceHit } from '#trend/extras/closestTrace.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendGestureContext } from '#trend/extras/TrendGestureContext.ts';
import type { CrosshairData } from '#trend/models/CrosshairData.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { HairlinesViewModel } from '#trend/viewmodels/HairlinesViewModel.ts';
import { contains } from './contains.ts';
import { positionedDiv } from './positionedDiv.ts';
import type { ValueDivs, ValueLabels } from './ValueLabels.ts';

const MOVE_INTERVAL_MS = 50;
/** A time label this close to the end of the axis, in pixels, sticks to it. */
const SNAP_DISTANCE = 10;

const { fadeInTime, fadeOutTime } = TrendConstants.Hairline;

/**
 * The line that follows the pointer, with the time and the values under it. It shows once the pointer rests on the plot.
 * Near a trace it becomes a tooltip: that trace's nearest point alone, without a line.
 */
export class Crosshair {
  /** What belongs to the hairlines lies beneath it. */
  readonly _crosshairLine = positionedDiv('line crosshair-line');
  private readonly _crosshairDateTime = positionedDiv('crosshair-datetime');
  private readonly _crosshairValues: ValueDivs = new Map();
  /** The time label's width by the length of its text: to measure each text would lay the page out at every move. */
  private readonly _crosshairDateTimeByLength = new Map<number, number>();
  private _crosshairVisible = false;
  private _showCrosshairTimer: number | undefined;
  private _hideCrosshairTimer: number | undefined;
  /** Where the pointer was last seen on the canvas. */
  private pointer: { x: number; y: number } | null = null;
  private isUpToDate = false;

  constructor(
    private readonly _viewModel: HairlinesViewModel,
    private readonly valueLabels: ValueLabels,
    private readonly isHairlineDragged: () => boolean,
  ) {
    this._crosshairDateTime.append(document.createElement('span'));
    for (const { style } of [this._crosshairLine, this._crosshairDateTime]) style.display = 'none';
  }

  attach(chart: TrazelExtended): void {
    chart.mouseEventElement.before(this._crosshairLine);
    chart.graphElement.append(this._crosshairDateTime);
  }

  destroy(): void {
    clearTimeout(this._showCrosshairTimer);
    clearTimeout(this._hideCrosshairTimer);
    this._crosshairLine.remove();
    this._crosshairDateTime.remove();
    this.valueLabels.removeValueDivs(this._crosshairValues);
  }

  // The pointer

  /** Follows the pointer over the plot until it leaves. */
  mouseEnter(e: GestureEvent<TrazelExtended>): void {
    const { trazel } = e;
    const layer = trazel.mouseEventElement;
    const move = throttle((event: MouseEvent) => this.mouseMove({ ...e, event }), MOVE_INTERVAL_MS);
    const leave = () => {
      move.cancel();
      trazel.removeTrackedEvent(layer, 'mousemove', move);
      trazel.removeTrackedEvent(layer, 'mouseleave', leave);
      this.mouseOut();
    };
    trazel.addAndTrackEvent(layer, 'mousemove', move);
    trazel.addAndTrackEvent(layer, 'mouseleave', leave);
  }

  mouseMove({ event, context, trazel }: GestureEvent<TrazelExtended>): void {
    // With a button held, something is being dragged. A move from before the press may come late.
    if ((event as MouseEvent).buttons !== 0 || context.isHoldingView || this.isHairlineDragged()) return;
    const update = () => {
      this._showCrosshairTimer = undefined;
      this.movePointer(trazel.toCanvasPoint(event));
      this.setCrosshair((context as TrendGestureContext).closestTrace);
    };
    clearTimeout(this._showCrosshairTimer);
    if (this._crosshairVisible) update();
    else this._showCrosshairTimer = window.setTimeout(update, fadeInTime);
  }

  mouseOut(): void {
    if (this.isHairlineDragged()) return;
    clearTimeout(this._showCrosshairTimer);
    // Also without a crosshair: a click tells the pointer's place before one shows.
    this.pointer = null;
    if (this._viewModel.getCrosshair().date != null) this._viewModel.hideCrosshair();
    else if (this._crosshairVisible) this.hideCrosshairDivs();
  }

  /** Tells where the pointer is; null stops redraws from moving the crosshair along. */
  movePointer(pointer: { x: number; y: number } | null): void {
    this.pointer = pointer;
  }

  // The crosshair's time

  /** Runs after each move of the pointer and each redraw, which may have moved the canvas under it. */
  setCrosshair(closestTrace: ClosestTraceHit | null = null): void {
    const { _viewModel: viewModel, pointer } = this;
    const { trazel, crosshairLineVisible, crosshairTimeLabelVisible, crosshairValueLabelsVisible } =
      viewModel;
    if (!pointer || trazel.isPanning() || trazel.isZooming() || this.isHairlineDragged()) return;
    const isAnyVisible = crosshairLineVisible || crosshairTimeLabelVisible || crosshairValueLabelsVisible;
    const area = trazel.getInsideAxesArea();
    if (!isAnyVisible || !contains(area, pointer.x, pointer.y)) {
      viewModel.hideCrosshair();
      return;
    }
    this.keepShown();
    const time = closestTrace
      ? trazel.toTime(closestTrace.closestX)
      : viewModel.snapHairlines
        ? trazel.rowTime(trazel.findClosestRow(pointer.x))
        : trazel.toTime(pointer.x);
    const rounded = time === null ? null : Math.round(time);
    const isInside = rounded !== null && contains(area, trazel.toCanvasX(rounded));
    this.isUpToDate = false;
    viewModel.setCrosshair(isInside ? rounded : null, closestTrace?.traceId ?? null);
    // The same time may stand elsewhere on the canvas now.
    if (!this.isUpToDate) this.onCrosshairChanged();
  }

  onCrosshairChanged(): void {
    this.isUpToDate = true;
    const crosshair = this._viewModel.getCrosshair();
    if (crosshair.date == null) this.hideCrosshairDivs();
    else this.updateCrosshairDivs(crosshair);
  }

  // Its elements

  updateCrosshairDivs(crosshair: CrosshairData): void {
    const { _viewModel: viewModel, valueLabels, _crosshairLine: line, _crosshairDateTime: dateTime } = this;
    const { trazel, crosshairTimeLabelVisible } = viewModel;
    const area = trazel.getInsideAxesArea();
    const x = trazel.toCanvasX(crosshair.date ?? Number.NaN);
    if (!contains(area, x)) {
      this.hideCrosshairDivs();
      return;
    }
    this.keepShown();
    line.style.display = viewModel.crosshairLineVisible && !crosshair.isTooltip() ? 'inline' : 'none';
    line.style.left = `${x}px`;
    line.style.top = `${area.y}px`;
    line.style.height = `${area.h}px`;

    const text = viewModel.formatHelper.xHairlineLabelFormatter(crosshair.date);
    (dateTime.firstChild as HTMLElement).textContent = text;
    dateTime.style.display = crosshairTimeLabelVisible ? 'inline' : 'none';

    const values = (viewModel.crosshairValueLabelsVisible && viewModel.getCrosshairValues()) || [];
    valueLabels.updateAndShowValueDivs(values, this._crosshairValues);

    // From here on the page may be laid out.
    if (crosshairTimeLabelVisible) this.placeDateTime(x, this.measureDateTime(text));
    valueLabels.measureAndPositionValueDivs(values, this._crosshairValues);
    this._crosshairVisible = true;
  }

  /** Hides the crosshair after a while, so that a pointer that comes back at once sees no flicker. */
  hideCrosshairDivs(): void {
    this.pointer = null;
    clearTimeout(this._showCrosshairTimer);
    this._hideCrosshairTimer ??= window.setTimeout(() => {
      this._hideCrosshairTimer = undefined;
      this._crosshairVisible = false;
      this._crosshairLine.style.display = 'none';
      this._crosshairDateTime.style.display = 'none';
      this.valueLabels.hideValueDivs(this._crosshairValues);
    }, fadeOutTime);
  }

  private keepShown(): void {
    clearTimeout(this._hideCrosshairTimer);
    this._hideCrosshairTimer = undefined;
  }

  private measureDateTime({ length }: string): number {
    const width = this._crosshairDateTimeByLength.get(length) || this._crosshairDateTime.offsetWidth;
    this._crosshairDateTimeByLength.set(length, width);
    return width;
  }

  /** Under the time axis' line, or at the chart's lower edge where the axis has no labels. */
  private placeDateTime(x: number, width: number): void {
    const { trazel, xAxisLabelsVisible, xAxisLineWidth } = this._viewModel;
    const area = trazel.getInsideAxesArea();
    const { style } = this._crosshairDateTime;
    style.visibility = width > area.w ? 'hidden' : 'visible';
    const right = area.x + area.w;
    const left = x - width / 2;
    const isAtRight = left - area.x >= SNAP_DISTANCE && right - width - left < SNAP_DISTANCE;
    style.left = isAtRight ? '' : `${left - area.x < SNAP_DISTANCE ? area.x : left}px`;
    style.right = isAtRight ? `${trazel.width - right}px` : '';
    const below = area.y + area.h + xAxisLineWidth + 2;
    const lowest = trazel.height - this._crosshairDateTime.offsetHeight;
    style.top = xAxisLabelsVisible ? `${Math.min(below, lowest)}px` : '';
    style.bottom = xAxisLabelsVisible ? '' : '0px';
  }
}
