export interface Rect {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Pixels between a field and its dialog. */
const VERTICAL_SPACING = 4;

/** Where a dialog opens: below its field or above it, wherever the most of it can be seen, and inside the viewport. */
export function placeBeside(
  field: Rect,
  { width, height }: Rect,
  viewport: Rect,
): { left: number; top: number } {
  const lefts = [field.left + field.width - width, field.left];
  const tops = [field.top + field.height + VERTICAL_SPACING, field.top - height - VERTICAL_SPACING];
  const places = tops.flatMap((top) => lefts.map((left) => ({ left, top })));
  const overlap = (start: number, size: number, from: number, length: number) =>
    Math.max(Math.min(start + size, from + length) - Math.max(start, from), 0);
  const visibleArea = ({ left, top }: { left: number; top: number }) =>
    overlap(left, width, viewport.left, viewport.width) * overlap(top, height, viewport.top, viewport.height);
  // Of equal places the first counts.
  const best = places.reduce((one, other) => (visibleArea(other) > visibleArea(one) ? other : one));
  const constrain = (start: number, size: number, from: number, length: number) =>
    Math.min(Math.max(start, from), from + length - size);
  return {
    left: constrain(best.left, width, viewport.left, viewport.width),
    top: constrain(best.top, height, viewport.top, viewport.height),
  };
}
