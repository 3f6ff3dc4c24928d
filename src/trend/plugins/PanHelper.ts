import type { GestureContext } from '#chart/GestureContext.ts';
import { isStill, movePan, moveTouch, startPan } from '#chart/gestures.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { PlotInteractionViewModel } from '#trend/viewmodels/PlotInteractionViewModel.ts';
import { canvasPosition, yAxisHitTest } from './hitTests.ts';

const { PanDirection } = TrendConstants;
type PanDirection = (typeof PanDirection)[keyof typeof PanDirection];

const CLASS_OF_DIRECTION = [
  ['grabbing-all', PanDirection.All],
  ['grabbing-ew', PanDirection.EastWest],
  ['grabbing-ns', PanDirection.NorthSouth],
] as const;

/** Moves the plot with the mouse or a finger. */
export class PanHelper {
  constructor(private readonly viewModel: PlotInteractionViewModel) {}

  /** Shows that a drag would pan. */
  setPanMode(chart: TrazelExtended, isPan: boolean): void {
    chart.interactiveCanvas.classList.toggle('grab-all', isPan);
  }

  setPanningMode(chart: TrazelExtended, panDirection: PanDirection): void {
    this.viewModel.panning = panDirection !== PanDirection.None;
    for (const [name, direction] of CLASS_OF_DIRECTION) {
      chart.interactiveCanvas.classList.toggle(name, direction === panDirection);
    }
  }

  startPan(event: MouseEvent | TouchEvent, chart: TrazelExtended, context: GestureContext): void {
    if ('button' in event && event.button !== 0) return;
    const { dataModel, verticalPanEnabled } = this.viewModel;
    const { axes, traceCanvas, traces } = dataModel;
    const isOnFreeScale =
      yAxisHitTest(canvasPosition(event, chart), chart) &&
      !traces.areAllTracesInAutoScale &&
      !axes.isStackedYAxis;
    const movesValues = verticalPanEnabled && (traceCanvas.isZoomed('y') || isOnFreeScale);
    this.setPanningMode(chart, movesValues ? PanDirection.All : PanDirection.EastWest);
    chart.panned_x_ = false;
    chart.panned_y_ = false;
    chart.fireEvent('startPan', {});
    startPan(event, chart, context);
    context.is2DPan &&= movesValues;
  }

  movePan(event: MouseEvent | TouchEvent, chart: TrazelExtended, context: GestureContext): void {
    if (!context.isPanning || !this.viewModel.panning) {
      this.stopPan(chart, context);
      return;
    }
    // A click or tap must not shift the plot: that would take a live trend out of real time.
    if (!chart.isPanned() && isStill(event, chart, context)) return;
    if (event instanceof MouseEvent) movePan(event, chart, context);
    else moveTouch(event, chart, context);
    chart.panned_x_ = true;
    chart.panned_y_ = true;
  }

  endPan(chart: TrazelExtended, context: GestureContext): void {
    const isMoved = context.isPanning && this.viewModel.panning && chart.isPanned();
    this.stopPan(chart, context);
    if (isMoved) this.viewModel.pan(chart.xRange, chart.yRanges);
  }

  private stopPan(chart: TrazelExtended, context: GestureContext): void {
    context.isPanning = false;
    this.setPanningMode(chart, PanDirection.None);
  }
}
