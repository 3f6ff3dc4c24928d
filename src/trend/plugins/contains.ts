import type { Area } from '#chart/ChartOptions.ts';

/** Edges count as inside; without a height, only the time counts. */
export function contains({ x, y, w, h }: Area, pointX: number, pointY = y): boolean {
  return pointX >= x && pointX <= x + w && pointY >= y && pointY <= y + h;
}
