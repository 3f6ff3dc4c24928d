import type { Area, Range } from '#chart/ChartOptions.ts';
import type { CanvasPoint } from '#chart/GestureContext.ts';

/** What a drag zooms: both axes, time alone or the values alone. */
export const ZoomDirection = { Free: 0, Horizontal: 1, Vertical: 2 } as const;
export type ZoomDirection = (typeof ZoomDirection)[keyof typeof ZoomDirection];

/** The directions that are open to a drag. */
export interface ZoomModes {
  horizontal: boolean;
  vertical: boolean;
  free: boolean;
}

/** What a drag marks, in canvas pixels; a direction that stays is null. */
export interface ZoomBand {
  x: Range | null;
  y: Range | null;
}

/** A shorter drag marks nothing. */
const LEAST_LENGTH = 4;
/** A free band this long stays free. */
const LOCK_LENGTH = 8;
/** A drag closer to an axis, in degrees, goes along it. */
const LEAST_FREE_ANGLE = 25;
/** How close to the plot's edge a band snaps to it: so many pixels, but no more than this share of the plot. */
const MOST_SNAP_LENGTH = 20;
const MOST_SNAP_SHARE = 0.2;

/** Follows the angle of the drag, which begins free: a fast first move keeps it so. */
export function chooseDirection(
  press: CanvasPoint,
  pointer: CanvasPoint,
  present: number | null,
  { horizontal, vertical, free }: ZoomModes,
): ZoomDirection {
  const dx = Math.abs(pointer.x - press.x);
  const dy = Math.abs(pointer.y - press.y);
  const along = vertical && (!horizontal || dx < dy / 2) ? ZoomDirection.Vertical : ZoomDirection.Horizontal;
  if (!free) return along;
  if (!horizontal && !vertical) return ZoomDirection.Free;
  const isLocked = present === ZoomDirection.Free && Math.max(dx, dy) > LOCK_LENGTH;
  const angle = (Math.atan2(dy, dx) * 180) / Math.PI;
  const isSlanted = angle > LEAST_FREE_ANGLE && angle < 90 - LEAST_FREE_ANGLE;
  return isLocked || isSlanted ? ZoomDirection.Free : along;
}

/** What lies between the press and the pointer, within the plot; null when that is too little. */
export function markBand(
  press: CanvasPoint,
  pointer: CanvasPoint,
  direction: ZoomDirection,
  plot: Area,
  snaps: boolean,
): ZoomBand | null {
  const reach = snaps ? Math.min(MOST_SNAP_LENGTH, MOST_SNAP_SHARE * Math.min(plot.w, plot.h)) : 0;
  const zoomsX = direction !== ZoomDirection.Vertical;
  const zoomsY = direction !== ZoomDirection.Horizontal;
  const x = zoomsX ? markSpan(press.x, pointer.x, [plot.x, plot.x + plot.w], reach) : null;
  const y = zoomsY ? markSpan(press.y, pointer.y, [plot.y, plot.y + plot.h], reach) : null;
  return (zoomsX && !x) || (zoomsY && !y) ? null : { x, y };
}

function markSpan(press: number, pointer: number, [low, high]: Range, reach: number): Range | null {
  // A drag from within an edge's reach over that edge marks nothing: both of its ends snap there.
  if ((press - reach < low && pointer < low) || (press + reach > high && pointer > high)) return null;
  const from = Math.min(press, pointer);
  const to = Math.max(press, pointer);
  const span: Range = [from - reach < low ? low : from, to + reach > high ? high : to];
  // What the hand moved counts, not what snapping adds to it.
  return Math.min(to - from, span[1] - span[0]) < LEAST_LENGTH ? null : span;
}
