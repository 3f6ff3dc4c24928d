import type { ChartOptions } from '#chart/ChartOptions.ts';
import type { ChartDataRows } from '#chart/DataTable.ts';

export type { ChartDataRows, ChartOptions };

/** Low and high end of a value range or, in milliseconds since 1970 UTC, of a time window; null is not set. */
export type TrendRange = [low: number | null, high: number | null];

export type ChartAxis = 'x' | 'y';

/** What the trend's models ask of the chart that draws them. */
export interface TrendChart {
  /** False until `start`; before it, the chart ignores options, sizes and redraws. */
  readonly trazelsReady: boolean;
  start(options: readonly ChartOptions[], width: number, height: number): void;
  updateOptions(options?: ChartOptions | null, blockRedraw?: boolean): void;
  suspendRedraws(): void;
  resumeRedraws(redraw?: boolean): void;
  redrawGraph(): void;
  resize(width: number, height: number): void;

  /** Calls the completion exactly once, also when nothing was zoomed. */
  resetZoom(completion?: (() => void) | null): void;
  /** Ends are fractions of the present view. */
  doZoomByPerc(xStart: number, xEnd: number, yStart: number, yEnd: number): void;
  /** Whether the view is zoomed along one kind of axis; without a kind, along any. */
  isZoomed(axis?: ChartAxis | null): boolean;
  isPanned(axis?: ChartAxis | null): boolean;
  /** Drops what a pan or zoom left on the y axes of these traces, or on all; it overrides their `valueRange`. */
  deleteValueWindow(traceIds?: readonly number[] | null): void;

  getClosestValue(traceId: number, time: number): { xval: number | null; yval: number | null } | null;
  /** The index of the row nearest in time, -1 without rows. */
  findClosestRowByXVal(time: number): number;

  /** The rows last handed over as data. */
  readonly rows: ChartDataRows | null;
  rowTime(row: number): number | null;
  readonly yAxisCount: number;
  readonly yRanges: readonly TrendRange[];
  readonly xRange: TrendRange;
  /** In pixels. */
  readonly plotArea: { x: number; y: number; w: number; h: number };
}
