import { drawStyledLine } from '#chart/linePlotter.ts';
import type { PlotterContext } from '#chart/PlotterContext.ts';
import { parseColor } from '#chart/parseColor.ts';
import { sharpenHalf } from '#chart/sharpen.ts';
import { ThinPath } from '#chart/ThinPath.ts';
import { LogLevel } from '#core/logging/LogLevel.ts';
import { LimitTypeEnum, TraceTypeEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTraceCollectionData } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import type { DashPattern } from '#trend/models/TraceData.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type {
  LimitLinePoint,
  TrazelsLimitsTrendCanvasRendererExtended,
} from './TrazelsLimitsTrendCanvasRendererExtended.ts';
import { splitTargetRange, type TargetRangePoint, type TargetRangeRun } from './targetRange.ts';

/** Which limits a value must have left to be inside the clip. */
interface ClipSides {
  low?: boolean;
  high?: boolean;
}

/**
 * Draws the value plots and, around them, what sets them against their limits. The chart calls each plotter for all
 * series before the next one, so every value line lies over every limit.
 */
export class TrazelsLimitsTrendPlotters {
  private readonly traces: LimitsTrendTraceCollectionData;

  constructor(
    dataModel: LimitsTrendDataModel,
    private readonly logger: LimitsTrendLogger,
  ) {
    this.traces = dataModel.limitsTrendTraces;
    trendLog(logger).debug`TrazelsLimitsTrendPlotters .. constructed`;
  }

  targetRangePlotter(series: PlotterContext): void {
    this.measure('targetRangePlotter .. drawTargetRange', () => this.drawTargetRange(series));
  }

  exceedanceLinePlotter(series: PlotterContext): void {
    this.measure('exceedanceLinePlotter .. drawExceedanceLine', () => this.drawExceedanceLine(series));
  }

  exceedanceShadingPlotter(series: PlotterContext): void {
    this.measure('exceedanceShadingPlotter .. drawExceedanceShading', () =>
      this.drawExceedanceShading(series),
    );
  }

  limitLinePlotter(series: PlotterContext): void {
    this.measure('limitLinePlotter .. drawLimitLine', () => this.drawLimitLine(series));
  }

  linePlotter(series: PlotterContext): void {
    this.measure('linePlotter .. drawLine', () => this.drawLine(series));
  }

  /** The band between the target limits; of a selected plot only its own. */
  private drawTargetRange(series: PlotterContext): void {
    const trace = this.traceOf(series);
    if (!trace || this.isInBackground(trace)) return;
    const color = trace.targetRangeFillColor || this.traces.targetRangeFillColor;
    const points = targetRangeOf(series);
    if (!color || !points) return;
    const { drawingContext: context } = series;
    for (const run of splitTargetRange(points)) {
      context.fillStyle = fillOf(run, color, context);
      tracePath(run, context);
      context.fill();
    }
  }

  /** A wider line beneath the value line, which leaves it a border on either side. */
  private drawExceedanceLine(series: PlotterContext): void {
    const { exceedanceVisible, exceedanceBorderWidth, exceedanceBorderStyle } = this.traces;
    const trace = this.traceOf(series);
    const points = targetRangeOf(series);
    if (!exceedanceVisible || !exceedanceBorderWidth || !trace?.exceedanceBorderColor || !points) return;
    const { drawingContext: context } = series;
    context.save();
    clipInvertedTargetRangeArea(series, points, { low: true, high: true });
    drawStyledLine(series, {
      color: this.dim(trace, trace.exceedanceBorderColor),
      strokeWidth: this.lineWidthOf(trace) + 2 * exceedanceBorderWidth,
      strokePattern: exceedanceBorderStyle ?? [],
      pointSize: trace.markerSize,
    });
    context.restore();
  }

  /** Shades what lies between the value line and the limit that it has left. */
  private drawExceedanceShading(series: PlotterContext): void {
    const { exceedanceVisible, exceedanceShadingAlpha, nonSelectedTracesAlpha } = this.traces;
    const trace = this.traceOf(series);
    const points = targetRangeOf(series);
    if (!exceedanceVisible || !exceedanceShadingAlpha || !trace || !points) return;
    const alpha = exceedanceShadingAlpha * (this.isDimmed(trace) ? nonSelectedTracesAlpha : 1);
    const color = withAlpha(trace.color, alpha);
    const { drawingContext: context } = series;
    for (const isLow of [true, false]) {
      context.save();
      clipInvertedTargetRangeArea(series, points, { low: isLow, high: !isLow });
      fill(series, color, !isLow);
      context.restore();
    }
  }

  private drawLimitLine(series: PlotterContext): void {
    if (!this.traceOf(series)?.selected) return;
    const { drawingContext: context } = series;
    for (const [limitId, points] of rendererOf(series).selectedTraceLimitPoints) {
      const limit = this.traces.traceByStringId(limitId) as LimitsTrendTraceData | null;
      const { width, color, pattern } = this.limitStyleOf(limit);
      if (!points || !color) continue;
      context.lineWidth = width;
      context.strokeStyle = color;
      context.setLineDash([...(pattern ?? [])]);
      traceSteps(points, width, context);
      context.stroke();
    }
    context.setLineDash([]);
  }

  private drawLine(series: PlotterContext): void {
    const trace = this.traceOf(series);
    if (!trace) return;
    drawStyledLine(series, {
      color: this.dim(trace, trace.color),
      strokeWidth: this.lineWidthOf(trace),
      strokePattern: trace.lineStyle ?? [],
      pointSize: trace.markerSize,
    });
  }

  private limitStyleOf(limit: LimitsTrendTraceData | null): {
    width: number;
    color: string | null;
    pattern?: DashPattern;
  } {
    const { traces } = this;
    if (limit?.traceType === TraceTypeEnum.Aim) {
      return { width: traces.aimLineWidth, color: traces.aimLineColor, pattern: traces.aimLineStyle };
    }
    if (limit?.limitType === LimitTypeEnum.Advanced) {
      return { width: traces.otherLimitLineWidth, color: traces.otherLimitLineColor };
    }
    return { width: traces.limitLineWidth, color: limit && traces.limitLineColor };
  }

  private traceOf({ setName }: PlotterContext): LimitsTrendTraceData | null {
    return this.traces.traceByStringId(setName) as LimitsTrendTraceData | null;
  }

  private lineWidthOf({ lineWidth, selected }: LimitsTrendTraceData): number {
    return lineWidth + (selected ? 2 * this.traces.selectedBorderWidth : 0);
  }

  /** Another plot is selected. */
  private isInBackground({ selected }: LimitsTrendTraceData): boolean {
    return !selected && this.traces.anyTraceSelected;
  }

  private isDimmed(trace: LimitsTrendTraceData): boolean {
    return this.isInBackground(trace) && this.traces.nonSelectedTracesAlpha != null;
  }

  private dim(trace: LimitsTrendTraceData, color: string): string {
    return this.isDimmed(trace) ? withAlpha(color, this.traces.nonSelectedTracesAlpha) : color;
  }

  /** At the level of debugging: with every render, these lines would bury all others. */
  private measure(step: string, draw: () => void): void {
    const start = this.logger.measureStart();
    draw();
    this.logger.measureEnd(LogGroups.Trend, `TrazelsLimitsTrendPlotters::${step}`, start, LogLevel.debug);
  }
}

function rendererOf({ trazel }: PlotterContext): TrazelsLimitsTrendCanvasRendererExtended {
  return trazel.renderer as TrazelsLimitsTrendCanvasRendererExtended;
}

function targetRangeOf(series: PlotterContext): TargetRangePoint[] | null {
  return rendererOf(series).targetRangePoints.get(series.setName) ?? null;
}

/** The colour in another opacity; unchanged where it can't be read. */
function withAlpha(color: string, alpha: number): string {
  const rgb = parseColor(color);
  return rgb ? `rgba(${rgb.r},${rgb.g},${rgb.b},${alpha})` : color;
}

/** Where only one limit is known, the band fades away from it. */
function fillOf(
  { points }: TargetRangeRun,
  color: string,
  context: CanvasRenderingContext2D,
): string | CanvasGradient {
  const { canvasyLo, canvasyHi, yLoIsNullOrNaN, yHiIsNullOrNaN } = points[0] as TargetRangePoint;
  if (!yLoIsNullOrNaN && !yHiIsNullOrNaN) return color;
  const transparent = parseColor(color) ? withAlpha(color, 0) : 'rgba(127,127,127,0)';
  const gradient = context.createLinearGradient(0, canvasyLo, 0, canvasyHi);
  gradient.addColorStop(0, yLoIsNullOrNaN ? transparent : color);
  gradient.addColorStop(1, yHiIsNullOrNaN ? transparent : color);
  return gradient;
}

/** Along the high limit and back along the low one, both in steps. */
function tracePath({ points, endX }: TargetRangeRun, context: CanvasRenderingContext2D): void {
  const last = points.at(-1) as TargetRangePoint;
  let right = endX ?? last.canvasx;
  traceSteps(
    points.map(({ canvasx, canvasyHi }) => ({ canvasx, canvasy: canvasyHi })),
    1,
    context,
  );
  context.lineTo(right, sharpenHalf(last.canvasyHi, 1));
  for (const { canvasx, canvasyLo } of points.toReversed()) {
    const y = sharpenHalf(canvasyLo, 1);
    context.lineTo(right, y);
    context.lineTo(canvasx, y);
    right = canvasx;
  }
  context.closePath();
}

/** Begins a path in which each value holds until the next point; one without a value ends the line. */
function traceSteps(
  points: readonly LimitLinePoint[],
  width: number,
  context: CanvasRenderingContext2D,
): void {
  context.beginPath();
  let previous: number | null = null;
  for (const { canvasx, canvasy } of points) {
    const y: number | null = canvasy === null ? null : sharpenHalf(canvasy, width);
    if (previous !== null) context.lineTo(canvasx, previous);
    if (y !== null && previous !== null) context.lineTo(canvasx, y);
    else if (y !== null) context.moveTo(canvasx, y);
    previous = y;
  }
}

/** Keeps drawing to where values are outside their target range: below the low limit, above the high one or both. */
function clipInvertedTargetRangeArea(
  { plotArea: { x, y, w, h }, drawingContext: context }: PlotterContext,
  points: readonly TargetRangePoint[],
  { low, high }: ClipSides,
): void {
  if (points.length === 0) return;
  const [left, right] = [x, x + w];
  context.beginPath();
  // The sides run in opposite directions, so that limits which have crossed leave no area to both.
  for (const [isWanted, edge, name] of [
    [low, y + h, 'canvasyLo'],
    [high, y, 'canvasyHi'],
  ] as const) {
    if (!isWanted) continue;
    context.moveTo(right, sharpenHalf(edge, 1));
    context.lineTo(left, sharpenHalf(edge, 1));
    let previous = sharpenHalf((points[0] as TargetRangePoint)[name], 1);
    context.lineTo(left, previous);
    for (const point of points) {
      const limit = sharpenHalf(point[name], 1);
      context.lineTo(point.canvasx, previous);
      context.lineTo(point.canvasx, limit);
      previous = limit;
    }
    context.lineTo(right, previous);
    context.closePath();
  }
  context.clip();
}

/** Fills between the value line and the plot's bottom or top. */
function fill(
  { trazel, setName, points, plotArea, drawingContext: context }: PlotterContext,
  color: string,
  fillDown: boolean,
): void {
  const baseline = fillDown ? plotArea.y + plotArea.h : plotArea.y;
  const isStepped = trazel.seriesOption('stepPlot', setName);
  const bridges = trazel.seriesOption('connectSeparatedPoints', setName);
  const path = new ThinPath(context, trazel.layout.columns.ratio);
  let x: number | null = null;
  let top = baseline;
  context.beginPath();
  for (let index = 0; index < points.length; index++) {
    const y = points.canvasy(index);
    const isMissing = Number.isNaN(y);
    if (isMissing && bridges && points.value(index) === null) continue;
    if (isMissing && !isStepped) {
      if (x !== null) path.lineTo(x, baseline);
      x = null;
      continue;
    }
    const nextX = points.canvasx(index);
    if (x === null) path.moveTo(nextX, baseline);
    else if (isStepped) path.lineTo(nextX, top);
    x = nextX;
    top = isMissing ? baseline : y;
    path.lineTo(x, top);
  }
  if (x !== null) path.lineTo(x, baseline);
  path.end();
  context.fillStyle = color;
  context.fill();
}
