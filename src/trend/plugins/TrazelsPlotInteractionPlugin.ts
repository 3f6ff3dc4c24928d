import type { ChartEventHandlers, ClickEvent, DrawEvent, GestureEvent } from '#chart/ChartPlugin.ts';
import { clickIfStill, endTouch, moveTouch, startTouch } from '#chart/gestures.ts';
import type { InteractionModel } from '#chart/InteractionModel.ts';
import { throttle } from '#core/utils/throttle.ts';
import type { ClosestTraceHit } from '#trend/extras/closestTrace.ts';
import { TouchInteractionKind } from '#trend/extras/TouchInteractionKind.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendGestureContext } from '#trend/extras/TrendGestureContext.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { CanvasPosition } from '#trend/viewmodels/CanvasPosition.ts';
import { PlotInteractionRegion } from '#trend/viewmodels/PlotInteractionRegion.ts';
import type { PlotInteractionViewModel } from '#trend/viewmodels/PlotInteractionViewModel.ts';
import { canvasPosition, eventAreaHitTest, traceAreaHitTest, yAxisHitTest } from './hitTests.ts';
import { PanHelper } from './PanHelper.ts';
import type { TrendPlugin } from './TrendPlugin.ts';
import { ZoomHelper } from './ZoomHelper.ts';

const MOVE_INTERVAL_MS = 50;
const MAIN_BUTTON = 0;
const SECONDARY_BUTTON = 2;

/**
 * Everything that the mouse and fingers do on the chart passes through here: drags pan or zoom, clicks and taps select
 * traces. It stands last in the list of plugins and so hears of a click first; one that picks a trace goes no further.
 */
export class TrazelsPlotInteractionPlugin implements TrendPlugin {
  /** Without it, the wheel scrolls the page unless Shift is held. */
  mouseWheelZoomWithoutModifier = true;
  /** Where the pointer or finger is; null while none is over the chart. */
  mouseOrTouchPosition: CanvasPosition | null = null;
  private readonly panHelper: PanHelper;
  private readonly zoomHelper: ZoomHelper;
  private readonly throttledWheelZoom = throttle(
    (event: WheelEvent, chart: TrazelExtended) => this.zoomHelper.wheelZoom(event, chart),
    MOVE_INTERVAL_MS,
  );
  private readonly log = trendLog(this._logger);

  constructor(
    protected readonly _viewModel: PlotInteractionViewModel,
    protected readonly _logger: TrendLogger,
  ) {
    this.panHelper = new PanHelper(_viewModel);
    this.zoomHelper = new ZoomHelper(_viewModel);
  }

  initialize(chart: TrazelExtended): void {
    this.zoomHelper.initialize(chart);
  }

  toString(): string {
    return 'Custom Options Plot Interaction';
  }

  activate(chart: TrazelExtended): ChartEventHandlers<TrazelExtended> {
    const { traceCanvas } = this._viewModel.dataModel;
    traceCanvas.addSignalListener('panMode', (_name, isPan: boolean) =>
      this.panHelper.setPanMode(chart, isPan),
    );
    this.panHelper.setPanMode(chart, traceCanvas.panMode);
    Object.assign(chart.mouseEventElement, { tabIndex: 0, role: 'group', ariaLabel: 'Chart' });
    return { didDrawChart: this.didDrawChart, click: this.click, mouseenter: this.mouseEnter };
  }

  get interactionModel(): InteractionModel {
    return {
      willDestroyContextMyself: true,
      mouseenter: (event, chart, context) => void chart.fireEvent('mouseenter', { event, context }),
      mousedown: (event, chart: TrazelExtended, context) => this.startDrag(event, chart, context),
      mousewheel: (event, chart: TrazelExtended, context) => {
        if (!this.mouseWheelZoomWithoutModifier && !event.shiftKey) return;
        event.preventDefault();
        if (!context.isHoldingView) this.throttledWheelZoom(event, chart);
      },
      contextmenu: (event) => {
        event.preventDefault();
        event.stopPropagation();
      },
      dblclick: (event, chart: TrazelExtended, context) => {
        const { axes, traceCanvas } = this._viewModel.dataModel;
        if (!traceCanvas.dblClickZoomEnabled || axes.isStackedYAxis) return;
        if (event.ctrlKey) chart.resetZoom();
        else this.zoomHelper.dblClickZoom(event, chart, context);
      },
      touchstart: (event, chart: TrazelExtended, context) => this.startTouch(event, chart, context),
      touchmove: (event, chart: TrazelExtended, context) => this.moveTouch(event, chart, context),
      touchend: (event, chart: TrazelExtended, context) => this.endTouch(event, chart, context),
      touchcancel: (event, chart: TrazelExtended, context) => this.finishTouch(event, chart, context),
    };
  }

  // The mouse

  /** A press pans or draws a zoom's band until it is released, wherever that is. */
  private startDrag(event: MouseEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    // Another button is pressed during a drag.
    if (context.isHoldingView) return;
    // The drag begins on what the last zoom leads to.
    chart.endAnimation();
    context.press(event, chart);
    if (chart.fireEvent('mousedown', { event, context })) return;
    const { panHelper, zoomHelper } = this;
    if (this._viewModel.dataModel.traceCanvas.panMode !== event.shiftKey) {
      panHelper.startPan(event, chart, context);
    } else {
      zoomHelper.startZoom(event, chart, context);
    }

    const pan = throttle((event: MouseEvent) => panHelper.movePan(event, chart, context), MOVE_INTERVAL_MS);
    const move = (event: MouseEvent) => {
      // The release went to another window.
      if (event.buttons === 0) release(event);
      else if (context.isPanning) pan(event);
      else zoomHelper.moveZoom(event, chart, context);
    };
    const release = (event: MouseEvent) => {
      chart.removeTrackedEvent(document, 'mousemove', move);
      chart.removeTrackedEvent(document, 'mouseup', release);
      pan.cancel();
      clickIfStill(event, chart, context);
      if (context.isPanning) panHelper.movePan(event, chart, context);
      panHelper.endPan(chart, context);
      zoomHelper.endZoom(event, chart, context);
      this.endGesture(chart, context);
    };
    chart.addAndTrackEvent(document, 'mousemove', move);
    chart.addAndTrackEvent(document, 'mouseup', release);
  }

  private mouseEnter(e: GestureEvent<TrazelExtended>): void {
    const { trazel } = e;
    const layer = trazel.mouseEventElement;
    const move = (event: MouseEvent) => this.mouseMove({ ...e, event }, trazel);
    const leave = () => {
      trazel.removeTrackedEvent(layer, 'mousemove', move);
      trazel.removeTrackedEvent(layer, 'mouseleave', leave);
      this.mouseOut(e);
    };
    trazel.addAndTrackEvent(layer, 'mousemove', move);
    trazel.addAndTrackEvent(layer, 'mouseleave', leave);
  }

  mouseMove({ event, context }: GestureEvent<TrazelExtended>, chart: TrazelExtended): void {
    this.mouseOrTouchPosition = canvasPosition(event, chart);
    // With a button held, something is being dragged.
    const hit = (event as MouseEvent).buttons ? null : this.hitAt(this.mouseOrTouchPosition, chart);
    (context as TrendGestureContext).closestTrace = hit;
    this.updateCursorClassBasedOnClosestTraceId(hit, chart);
  }

  mouseOut({ context, trazel }: GestureEvent<TrazelExtended>): void {
    this.mouseOrTouchPosition = null;
    (context as TrendGestureContext).closestTrace = null;
    this.updateCursorClassBasedOnClosestTraceId(null, trazel);
  }

  /** The traces moved under a pointer that rests. */
  didDrawChart({ trazel }: DrawEvent<TrazelExtended>): void {
    if (!this.mouseOrTouchPosition || trazel.gestureContext.isHoldingView) return;
    const hit = this.hitAt(this.mouseOrTouchPosition, trazel);
    (trazel.gestureContext as TrendGestureContext).closestTrace = hit;
    this.updateCursorClassBasedOnClosestTraceId(hit, trazel);
  }

  updateCursorClassBasedOnClosestTraceId(hit: ClosestTraceHit | null, chart: TrazelExtended): void {
    chart.graphElement.classList.toggle('pointer', hit !== null);
  }

  // Fingers

  /** One finger pans, two zoom. */
  startTouch(event: TouchEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    startTouch(event, chart, context);
    const { dataModel, panning, verticalZoomEnabled } = this._viewModel;
    const { isStackedYAxis } = dataModel.axes;
    if (event.targetTouches.length === 1) {
      context.startTimeForTap = Date.now();
      context.press(event, chart);
      this.panHelper.startPan(event, chart, context);
      const isOnValueAxis = yAxisHitTest(canvasPosition(event, chart), chart);
      context.touchDirections.y = context.is2DPan && isOnValueAxis && !isStackedYAxis;
      return;
    }
    if (panning) this.panHelper.endPan(chart, context);
    this._viewModel.zooming = true;
    context.touchDirections.y = verticalZoomEnabled && !isStackedYAxis;
  }

  moveTouch(event: TouchEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    if (context.isPanning) {
      this.panHelper.movePan(event, chart, context);
    } else if (context.initialPoints.length > 1) {
      moveTouch(event, chart, context);
      chart.zoomed_x_ = true;
      chart.zoomed_y_ ||= context.touchDirections.y;
    }
  }

  endTouch(event: TouchEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    if (chart.wasTouchInteractionTapOrPress(event, context) !== TouchInteractionKind.Other) {
      const { xPx, yPx } = canvasPosition(event, chart);
      chart.fireEvent('click', { canvasx: xPx, canvasy: yPx, mouseEvent: event });
    }
    this.finishTouch(event, chart, context);
  }

  /** The first finger that is lifted ends the gesture. */
  private finishTouch(event: TouchEvent, chart: TrazelExtended, context: TrendGestureContext): void {
    const isPinch = context.initialPoints.length > 1;
    endTouch(event, chart, context);
    this.panHelper.endPan(chart, context);
    if (isPinch) this._viewModel.finishZoom();
    this.endGesture(chart, context);
  }

  private endGesture(chart: TrazelExtended, context: TrendGestureContext): void {
    context.destroy();
    chart.followDateWindow();
    this.selectHiddenCopyElement();
  }

  // Clicks and taps

  click(e: ClickEvent<TrazelExtended>): void {
    const { canvasx, canvasy, mouseEvent, trazel } = e;
    const position = { xPx: canvasx, yPx: canvasy };
    const trace = this.traceAt(position, trazel);
    const button = buttonOf(mouseEvent, trazel);
    if (button === MAIN_BUTTON) {
      this.handleLeftClickOrTap(e, position, trace);
    } else {
      if (button === SECONDARY_BUTTON) this.handleRightClickOrLongPress(position, trace);
      // The hairlines hear of a click after this plugin, and would add one.
      e.stopPropagation();
    }
    // Whoever has stopped the input event wants nothing more to come of it.
    if (mouseEvent.cancelBubble) mouseEvent.preventDefault();
    trazel.mouseEventElement.focus({ preventScroll: true, focusVisible: false });
  }

  handleLeftClickOrTap(
    clickEvent: ClickEvent<TrazelExtended>,
    position: CanvasPosition,
    trace: TraceData | null,
  ): void {
    const { _viewModel: viewModel } = this;
    const { traces } = viewModel.dataModel;
    if (trace) {
      const isAdded = clickEvent.mouseEvent.ctrlKey && traces.multiSelectEnabled;
      if (trace.selected) traces.unselect(trace.id);
      else traces.select(trace.id, !isAdded);
      traces.lastSelected = trace.id;
      clickEvent.preventDefault();
      clickEvent.stopPropagation();
    } else if (eventAreaHitTest(position, clickEvent.trazel)) {
      viewModel.signalLeftClickOrTap(PlotInteractionRegion.Event, position);
    }
    viewModel.signalShowTrendConfig(false, position);
    viewModel.signalShowTraceConfig(false, position);
  }

  /** Asks for the menu of the trace or, away from all traces, of the trend. */
  handleRightClickOrLongPress(position: CanvasPosition, trace: TraceData | null): void {
    const { _viewModel: viewModel } = this;
    const { traces } = viewModel.dataModel;
    if (trace) {
      if (!trace.selected) traces.select(trace.id);
      traces.lastSelected = trace.id;
      viewModel.signalShowTrendConfig(false, position);
      viewModel.signalShowTraceConfig(true, position);
    } else {
      viewModel.signalShowTraceConfig(false, position);
      viewModel.signalShowTrendConfig(true, position);
    }
  }

  /** Once the input event has been handled; the browser's copy command then goes to the element. */
  selectHiddenCopyElement(): void {
    const { hiddenCopyInput } = this._viewModel;
    if (!hiddenCopyInput) return;
    this.log.debug`Selecting hidden copy element`;
    setTimeout(() => hiddenCopyInput.select());
  }

  private traceAt(position: CanvasPosition, chart: TrazelExtended): TraceData | null {
    const { traceCanvas, traces } = this._viewModel.dataModel;
    return traceCanvas.clickToSelectTrace ? traces.trace(this.hitAt(position, chart)?.traceId) : null;
  }

  private hitAt(position: CanvasPosition, chart: TrazelExtended): ClosestTraceHit | null {
    return traceAreaHitTest(position, chart) ? chart.closestTraceIdToPoint(position.xPx, position.yPx) : null;
  }
}

/** A long press stands for the secondary button. */
function buttonOf(event: MouseEvent | TouchEvent, chart: TrazelExtended): number {
  if (event instanceof MouseEvent) return event.button;
  const kind = chart.wasTouchInteractionTapOrPress(event, chart.gestureContext);
  return kind === TouchInteractionKind.Tap ? MAIN_BUTTON : SECONDARY_BUTTON;
}
