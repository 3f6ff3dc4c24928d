import type { GestureContext } from '#chart/GestureContext.ts';
import type { ClosestTraceHit } from './closestTrace.ts';

/** What the trend's gestures remember besides the chart's own; unset until the first of them. */
export interface TrendGestureContext extends GestureContext {
  /** When a touch with one finger began. */
  startTimeForTap?: number;
  /** The trace near the hovering pointer. */
  closestTrace?: ClosestTraceHit | null;
  /** The first double click after a drag zoom is taken for a part of it. */
  cancelNextDblclick?: boolean;
}
