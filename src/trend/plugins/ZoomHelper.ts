import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendGestureContext } from '#trend/extras/TrendGestureContext.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { PlotInteractionViewModel } from '#trend/viewmodels/PlotInteractionViewModel.ts';
import { contains } from './contains.ts';
import { canvasPosition, xAxisHitTest, yAxisHitTest } from './hitTests.ts';
import { chooseDirection, markBand, type ZoomBand, ZoomDirection, type ZoomModes } from './zoomBand.ts';

/** A drag that goes this far outside the chart, in pixels, is given up. */
const DRAG_EDGE_MARGIN = 100;
const DOUBLE_CLICK_ZOOM = 0.75;
/** A wheel's notch, which counts 120, zooms by 6 percent. */
const WHEEL_ZOOM = 0.06 / 120;
/** A wheel that spins freely reports many notches at once: they halve the view or double it. */
const MOST_WHEEL_ZOOM = 0.5;
const MOST_WHEEL_WIDENING = 1;

/** Zooms to a band that is drawn with the mouse, or around the pointer by its wheel or a double click. */
export class ZoomHelper {
  constructor(private readonly viewModel: PlotInteractionViewModel) {}

  initialize(chart: TrazelExtended): void {
    if (!this.viewModel.dataModel.traceCanvas.escResetZoomEnabled) return;
    chart.addAndTrackEvent(document, 'keydown', (event: KeyboardEvent) => this.onKeyDown(event, chart));
  }

  // The band

  startZoom(event: MouseEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    const { x, y } = chart.toCanvasPoint(event);
    const isAnyModeOpen = Object.values(this.openModes()).includes(true);
    if (event.button !== 0 || !isAnyModeOpen || !contains(chart.getInsideAxesArea(), x, y)) return;
    chart.fireEvent('startZoom', {});
    this.viewModel.zooming = true;
    context.isZooming = true;
    context.dragDirection = ZoomDirection.Free;
  }

  moveZoom(event: MouseEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    if (!context.isZooming) return;
    if (!this.viewModel.zooming || distanceFromChart(event, chart) >= DRAG_EDGE_MARGIN) {
      this.stopZoom(chart, context);
      return;
    }
    chart.clearInteractiveCanvas();
    const band = this.markBand(event, chart, context);
    if (band) this.drawZoomRect(chart, band);
  }

  endZoom(event: MouseEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    if (!context.isZooming) return;
    const band = this.viewModel.zooming ? this.markBand(event, chart, context) : null;
    this.stopZoom(chart, context);
    if (!band) return;
    context.cancelNextDblclick = true;
    const [left, right] = band.x ?? [];
    const [top, bottom] = band.y ?? [];
    this.viewModel.doAnimatedZoom(left, right, top, bottom);
  }

  onKeyDown(event: KeyboardEvent, chart: TrazelExtended): void {
    if (event.keyCode !== TrendConstants.KeyCode.Escape) return;
    const { gestureContext } = chart;
    if (gestureContext.isZooming) this.stopZoom(chart, gestureContext);
    else if (chart.isZoomed() && !gestureContext.isHoldingView) {
      this.viewModel.dataModel.traceCanvas.resetZoom();
    }
  }

  private stopZoom(chart: TrazelExtended, context: TrendGestureContext): void {
    context.isZooming = false;
    this.viewModel.zooming = false;
    chart.clearInteractiveCanvas();
  }

  private openModes(): ZoomModes {
    const { dataModel, horizontalZoomEnabled, verticalZoomEnabled, rubberBandZoomEnabled } = this.viewModel;
    const isStacked = dataModel.axes.isStackedYAxis;
    return {
      horizontal: horizontalZoomEnabled,
      vertical: verticalZoomEnabled && !isStacked,
      free: rubberBandZoomEnabled && !isStacked,
    };
  }

  /** With Ctrl, the band is free and doesn't snap. Without, one that begins in the event lane spans time only. */
  private markBand(event: MouseEvent, chart: TrazelExtended, context: TrendGestureContext): ZoomBand | null {
    const { plotArea } = chart;
    const pointer = chart.toCanvasPoint(event);
    const press = { x: context.dragStartX ?? pointer.x, y: context.dragStartY ?? pointer.y };
    const modes = this.openModes();
    if (event.ctrlKey && modes.free) modes.horizontal = modes.vertical = false;
    else if (modes.horizontal && !contains(plotArea, press.x, press.y)) modes.free = modes.vertical = false;
    const direction = chooseDirection(press, pointer, context.dragDirection, modes);
    context.dragDirection = direction;
    return markBand(press, pointer, direction, plotArea, this.viewModel.snapZoomEnabled && !event.ctrlKey);
  }

  private drawZoomRect(chart: TrazelExtended, { x, y }: ZoomBand): void {
    const { zoomRectFillColor, zoomRectStrokeColor, zoomRectStrokeWidth } = this.viewModel;
    const area = chart.getInsideAxesArea();
    const [left, right] = x ?? [area.x, area.x + area.w];
    const [top, bottom] = y ?? [area.y, area.y + area.h];
    const context = chart.interactiveContext;
    context.fillStyle = zoomRectFillColor;
    context.fillRect(left, top, right - left, bottom - top);
    if (zoomRectStrokeWidth <= 0) return;
    context.strokeStyle = zoomRectStrokeColor;
    context.lineWidth = zoomRectStrokeWidth;
    context.beginPath();
    for (const edge of x ?? []) {
      context.moveTo(edge, top);
      context.lineTo(edge, bottom);
    }
    for (const edge of y ?? []) {
      context.moveTo(left, edge);
      context.lineTo(right, edge);
    }
    context.stroke();
  }

  // Around the pointer

  dblClickZoom(event: MouseEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    const isOfDrag = context.cancelNextDblclick;
    context.cancelNextDblclick = false;
    if (isOfDrag) return;
    const { x, y } = chart.toCanvasPoint(event);
    if (!chart.fireEvent('dblclick', { canvasx: x, canvasy: y }))
      this.zoomAt(event, chart, DOUBLE_CLICK_ZOOM);
  }

  wheelZoom(event: WheelEvent, chart: TrazelExtended): void {
    // The same for each notch, however far the page would scroll by it; positive away from the operator.
    const { wheelDelta } = event as WheelEvent & { wheelDelta?: number };
    const delta = wheelDelta || -event.deltaY;
    const share = Math.max(Math.min(delta * WHEEL_ZOOM, MOST_WHEEL_ZOOM), -MOST_WHEEL_WIDENING);
    this.zoomAt(event, chart, share);
  }

  /** Over an axis, only that one is zoomed. */
  private zoomAt(event: MouseEvent, chart: TrazelExtended, share: number): void {
    const position = canvasPosition(event, chart);
    const [x, y] = this.viewModel.offsetToPercentage(position.xPx, position.yPx);
    const keepsValues = xAxisHitTest(position, chart) || this.viewModel.dataModel.axes.isStackedYAxis;
    this.viewModel.doPercZoom(
      share,
      yAxisHitTest(position, chart) ? null : x || 0.5,
      keepsValues ? null : y || 0.5,
    );
  }
}

/** How far the pointer is outside the chart, in the page's pixels along either axis; 0 inside. */
function distanceFromChart(event: MouseEvent, chart: TrazelExtended): number {
  const { left, right, top, bottom } = chart.interactiveCanvas.getBoundingClientRect();
  const { clientX: x, clientY: y }: { clientX: number; clientY: number } = event;
  return Math.max(left - x, x - right, top - y, y - bottom, 0);
}
