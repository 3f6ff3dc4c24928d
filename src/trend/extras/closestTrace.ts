import type { CanvasPoint } from '#chart/GestureContext.ts';
import { firstRowFrom } from '#chart/rows.ts';
import type { TrazelExtended } from './TrazelExtended.ts';

export interface ClosestTraceHit {
  traceId: number;
  /** Canvas x of the point on the trace's line that is nearest to the pointer. */
  closestX: number;
}

/** How far from a line's edge it is still picked. */
const TOLERANCE = 4;

/** The trace whose line is nearest to a place on the canvas, if the pointer there can mean it. */
export function findClosestTrace(chart: TrazelExtended, pointer: CanvasPoint): ClosestTraceHit | null {
  let hit: ClosestTraceHit | null = null;
  let best = Number.POSITIVE_INFINITY;
  for (const points of chart.layout.points) {
    const trace = chart.dataModel.traces.traceByStringId(points.name);
    if (!trace) continue;
    const strokeWidth = chart.seriesOption('strokeWidth', points.name) ?? 0;
    const reach = strokeWidth + TOLERANCE;
    const measure = (from: CanvasPoint, to: CanvasPoint) => {
      const { distance, closestPoint } = distanceToLine(pointer, from, to);
      if (distance > reach || !(distance < best)) return;
      best = distance;
      hit = { traceId: trace.id, closestX: closestPoint.x };
    };

    // From the last sample that is out of reach on the left to the first one on the right.
    const { times, absent, start, end } = points.samples;
    let row = Math.max(start, firstRowFrom(times, chart.toTime(pointer.x - reach), end) - 1);
    while (row > start && absent[row]) row--;
    let previous: CanvasPoint | null = null;
    for (; row < end; row++) {
      if (absent[row]) continue;
      // A value that is not a number has no place: whatever is measured to it counts as out of reach.
      const point = { x: points.canvasx(row - start), y: points.canvasy(row - start) };
      if (previous && strokeWidth > 0) {
        const corner = trace.step ? { x: point.x, y: previous.y } : previous;
        measure(previous, corner);
        measure(corner, point);
      }
      measure(point, point);
      if (point.x > pointer.x + reach) break;
      previous = point;
    }
  }
  return hit;
}

/** The point of a segment that is nearest to another point, and its distance. */
export function distanceToLine(
  p: CanvasPoint,
  a: CanvasPoint,
  b: CanvasPoint,
): { distance: number; closestPoint: CanvasPoint } {
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  const lengthSquared = dx * dx + dy * dy;
  const foot = lengthSquared > 0 ? ((p.x - a.x) * dx + (p.y - a.y) * dy) / lengthSquared : 0;
  const share = Math.min(Math.max(foot, 0), 1);
  const closestPoint = { x: a.x + share * dx, y: a.y + share * dy };
  return { distance: Math.hypot(p.x - closestPoint.x, p.y - closestPoint.y), closestPoint };
}
