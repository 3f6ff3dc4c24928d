import type { PointCallback } from './ChartOptions.ts';
import { drawCircle } from './drawCircle.ts';
import { LineTrace } from './LineTrace.ts';
import type { PlotterContext } from './PlotterContext.ts';

/** The looks of a series' line. */
export interface LineStyle {
  color: string;
  strokeWidth: number;
  strokePattern: readonly number[] | null;
  /** Marks every sample, not only those that no line reaches. */
  drawPoints: boolean;
  drawPointCallback: PointCallback;
  pointSize: number;
}

/** The chart's standard plotter: the series' line as its options style it. */
export function linePlotter(series: PlotterContext): void {
  drawStyledLine(series);
}

/** Draws a series' line and markers; the series' options give what the style leaves out. */
export function drawStyledLine(series: PlotterContext, style: Partial<LineStyle> = {}): void {
  const { trazel, setName, drawingContext: context, points, plotArea } = series;
  const {
    color = series.color,
    strokeWidth = series.strokeWidth,
    strokePattern = trazel.seriesOption('strokePattern', setName),
    drawPoints = trazel.seriesOption('drawPoints', setName),
    drawPointCallback = trazel.seriesOption('drawPointCallback', setName) ?? drawCircle,
    pointSize = trazel.seriesOption('pointSize', setName) ?? 0,
  } = style;

  context.strokeStyle = color;
  // A mitred corner would stand out beyond the value that it marks.
  context.lineJoin = 'round';
  const trace = new LineTrace(context, points, plotArea, trazel.layout.columns, {
    strokeWidth,
    strokePattern: strokePattern ?? [],
    step: trazel.seriesOption('stepPlot', setName) ?? false,
    bridge: trazel.seriesOption('connectSeparatedPoints', setName) ?? false,
    markAll: drawPoints ?? false,
  });
  trace.draw();
  // Markers have no dashes.
  context.setLineDash([]);
  for (const { x, y } of trace.marks) drawPointCallback(trazel, setName, context, x, y, color, pointSize);
}
