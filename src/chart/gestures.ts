import type { Chart } from './Chart.ts';
import type { Range } from './ChartOptions.ts';
import type { CanvasPoint, GestureContext } from './GestureContext.ts';

/** A press that moved no further, in pixels along each axis, is a click. */
const CLICK_DISTANCE = 3;
/** Fingers this close along an axis don't zoom it: their distance there is chance. */
const LEAST_FINGER_DISTANCE = 30;

/** Whether a press may still become a click: the pointer is where it came down. */
export function isStill(event: MouseEvent | TouchEvent, chart: Chart, context: GestureContext): boolean {
  const { x, y } = chart.toCanvasPoint(event);
  const { dragStartX, dragStartY } = context;
  if (dragStartX === null || dragStartY === null) return false;
  return Math.max(Math.abs(x - dragStartX), Math.abs(y - dragStartY)) <= CLICK_DISTANCE;
}

/** After a release: raises "click" unless the press became a drag. */
export function clickIfStill(event: MouseEvent | TouchEvent, chart: Chart, context: GestureContext): void {
  if (!isStill(event, chart, context)) return;
  const { x, y } = chart.toCanvasPoint(event);
  chart.fireEvent('click', { canvasx: x, canvasy: y, mouseEvent: event });
}

/** Begins a pan. It moves the value axes too where one of them has a range of its own, not the data's. */
export function startPan(_event: MouseEvent | TouchEvent, chart: Chart, context: GestureContext): void {
  chart.endAnimation();
  context.isPanning = true;
  context.is2DPan = chart.valueAxes.some(({ valueWindow, valueRange }) => valueWindow ?? valueRange);
  context.initialView = { x: chart.xRange, y: chart.yRanges };
}

/** Moves the view with the pointer. */
export function movePan(event: MouseEvent | TouchEvent, chart: Chart, context: GestureContext): void {
  const { dragStartX, dragStartY, is2DPan } = context;
  if (!context.isPanning || dragStartX === null || dragStartY === null) return;
  const point = chart.toCanvasPoint(event);
  context.dragEndX = point.x;
  context.dragEndY = point.y;
  moveView(chart, context, [{ x: dragStartX, y: dragStartY }], [point], { x: true, y: is2DPan });
}

/** Begins to move the view with one finger or to zoom it with two; fingers elsewhere on the page don't count. */
export function startTouch(event: TouchEvent, chart: Chart, context: GestureContext): void {
  // Keeps the browser from sending the touch again as a mouse's press and click.
  event.preventDefault();
  chart.endAnimation();
  const { targetTouches } = event;
  context.initialTouches = [...targetTouches].map(({ pageX, pageY }) => ({ pageX, pageY }));
  context.initialPoints = chart.toCanvasPoints(targetTouches);
  context.initialView = { x: chart.xRange, y: chart.yRanges };
  context.touchDirections = { x: true, y: true };
}

export function moveTouch(event: TouchEvent, chart: Chart, context: GestureContext): void {
  event.preventDefault();
  const points = chart.toCanvasPoints(event.targetTouches);
  if (points.length !== context.initialPoints.length) return;
  moveView(chart, context, context.initialPoints, points, context.touchDirections);
}

/** The gesture ends with the first finger that is lifted; those left no longer move the view. */
export function endTouch(_event: TouchEvent, _chart: Chart, context: GestureContext): void {
  context.initialPoints = [];
}

/** Keeps what was under the fingers under them. */
function moveView(
  chart: Chart,
  { initialView }: GestureContext,
  from: readonly CanvasPoint[],
  to: readonly CanvasPoint[],
  directions: { x: boolean; y: boolean },
): void {
  if (!initialView) return;
  const { x, y, w, h } = chart.plotArea;
  if (directions.x) {
    const [left, right] = initialView.x;
    const [start, end] = moveEnds(
      from.map((point) => (point.x - x) / w),
      to.map((point) => (point.x - x) / w),
      w,
    );
    chart.dateWindow = [left + start * (right - left), left + end * (right - left)];
  }
  if (directions.y) {
    const [top, bottom] = moveEnds(
      from.map((point) => (point.y - y) / h),
      to.map((point) => (point.y - y) / h),
      h,
    );
    for (const [index, axis] of chart.valueAxes.entries()) {
      const range = initialView.y[index] as Range;
      axis.valueWindow = [axis.fromFraction(bottom, range), axis.fromFraction(top, range)];
    }
  }
  chart.draw();
}

/** Which fractions of the old view the ends of the new one are, given the fingers' old and new fractions. */
function moveEnds(
  from: readonly number[],
  to: readonly number[],
  pixels: number,
): [start: number, end: number] {
  const middle = (fractions: readonly number[]) =>
    fractions.reduce((sum, value) => sum + value, 0) / fractions.length;
  const spread = (fractions: readonly number[]) => Math.abs((fractions[1] ?? 0) - (fractions[0] ?? 0));
  const least = LEAST_FINGER_DISTANCE / pixels;
  const zooms = from.length > 1 && spread(from) >= least;
  const scale = zooms ? spread(from) / Math.max(spread(to), least) : 1;
  return [middle(from) - middle(to) * scale, middle(from) + (1 - middle(to)) * scale];
}
