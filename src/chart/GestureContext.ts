import type { Chart } from './Chart.ts';
import type { Range } from './ChartOptions.ts';

export interface CanvasPoint {
  x: number;
  y: number;
}

/** What is remembered of the press, drag or touch under way; one for each chart, kept from gesture to gesture. */
export class GestureContext {
  /** Start and end of the drag in canvas pixels. */
  dragStartX: number | null = null;
  dragStartY: number | null = null;
  dragEndX: number | null = null;
  dragEndY: number | null = null;
  /** Which way a zoom goes, in a code that only the gestures that set it read. */
  dragDirection: number | null = null;
  isPanning = false;
  isZooming = false;
  /** The pan moves the value axes too. */
  is2DPan = false;
  /** The chart's touches when the last finger came down, in page coordinates. */
  initialTouches: { pageX: number; pageY: number }[] = [];
  /** Along which axes touches move and zoom the view. */
  touchDirections = { x: true, y: true };
  /** What the chart showed when the pan or touch began. */
  initialView: { x: Range; y: Range[] } | null = null;
  /** Where the touches began, in canvas pixels. */
  initialPoints: CanvasPoint[] = [];

  /** A pan, a touch or the band of a zoom holds the view. */
  get isHoldingView(): boolean {
    return this.isPanning || this.isZooming || this.initialPoints.length > 0;
  }

  /** Remembers where a mouse button or a finger came down and prepares a drag. */
  press(event: MouseEvent | TouchEvent, chart: Chart): void {
    // Keeps the drag from selecting text.
    event.preventDefault();
    const { x, y } = chart.toCanvasPoint(event);
    this.dragStartX = x;
    this.dragStartY = y;
  }

  /** Ends the drag. */
  destroy(): void {
    this.dragStartX = null;
    this.dragStartY = null;
    this.isPanning = false;
    this.isZooming = false;
    this.initialPoints = [];
  }
}
