import type { AxisOptionLookup, ChartTick } from '#chart/ChartOptions.ts';

/** Turns the values of the axes into ticks and texts. */
export interface AxisFormatter {
  xAxisLabelFormatter(value: number, granularity: number, options: AxisOptionLookup): string;
  xAxisTicker(
    low: number,
    high: number,
    pixels: number,
    options: AxisOptionLookup,
    chart: unknown,
  ): ChartTick[];
  /** The text of a tick on a trace's axis or, without a trace id, on the axis that all traces share. */
  yAxisLabelFormatter(value: number, traceId: number | null, options: AxisOptionLookup): string;
  yAxisTicker(
    low: number,
    high: number,
    pixels: number,
    options: AxisOptionLookup,
    chart: unknown,
    traceId: number | null,
  ): ChartTick[];
}
