import type { PointCallback } from './ChartOptions.ts';

/** The marker of series that name none. */
export const drawCircle: PointCallback = (_chart, _series, context, x, y, color, radius) => {
  context.beginPath();
  context.fillStyle = color;
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
};
