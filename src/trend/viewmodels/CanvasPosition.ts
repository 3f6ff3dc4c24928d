/** In pixels from the left top corner of the chart's canvas. */
export interface CanvasPosition {
  xPx: number;
  yPx: number;
}
