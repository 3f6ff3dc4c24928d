import type { Area } from '#chart/ChartOptions.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { CanvasPosition } from '#trend/viewmodels/CanvasPosition.ts';

/** Left of the plot, over the value axes. */
export function yAxisHitTest({ xPx }: CanvasPosition, chart: TrazelExtended): boolean {
  return xPx < chart.plotArea.x;
}

/** Below the plot. */
export function xAxisHitTest({ yPx }: CanvasPosition, chart: TrazelExtended): boolean {
  return yPx > chart.plotArea.y + chart.plotArea.h;
}

export function traceAreaHitTest(position: CanvasPosition, chart: TrazelExtended): boolean {
  return isWithin(chart.getTraceArea(), position);
}

export function eventAreaHitTest(position: CanvasPosition, chart: TrazelExtended): boolean {
  return isWithin(chart.getEventArea(), position);
}

/** Edges count as outside, so that nothing lies in an event lane without a height. */
function isWithin({ x, y, w, h }: Area, { xPx, yPx }: CanvasPosition): boolean {
  return xPx > x && xPx < x + w && yPx > y && yPx < y + h;
}

export function canvasPosition(event: MouseEvent | TouchEvent, chart: TrazelExtended): CanvasPosition {
  const { x, y } = chart.toCanvasPoint(event);
  return { xPx: x, yPx: y };
}
