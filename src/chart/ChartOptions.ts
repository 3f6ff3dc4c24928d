import type { Chart } from './Chart.ts';
import type { ChartPlugin } from './ChartPlugin.ts';
import type { ChartDataRows } from './DataTable.ts';
import type { InteractionModel } from './InteractionModel.ts';
import type { Plotter } from './PlotterContext.ts';

/** The low and the high end. */
export type Range = [low: number, high: number];
export type OpenRange = readonly [low: number | null | undefined, high: number | null | undefined];

/** A rectangle in canvas pixels. */
export interface Area {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** A tick's value and its text. */
export interface ChartTick {
  v: number;
  label: string;
}

/** Draws one marker; the radius is the series' point size. */
export type PointCallback = (
  chart: Chart,
  series: string,
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  color: string,
  radius: number,
) => void;

/** Chooses an axis's ticks; called with its range and its length in pixels whenever the chart draws. */
export type Ticker = (
  low: number,
  high: number,
  pixels: number,
  options: AxisOptionLookup,
  chart: Chart,
) => ChartTick[];

/** Writes a tick's text; `granularity` is an index of the table of time granularities, 0 on a value axis. */
export type AxisLabelFormatter = (
  value: number,
  granularity: number,
  options: AxisOptionLookup,
  chart: Chart,
) => string;

/** Gives an axis's option, the chart's where the axis has none, the default where neither has one, else null. */
export type AxisOptionLookup = <Name extends keyof AxisOptions>(
  name: Name,
) => NonNullable<AxisOptions[Name]> | null;

/** Options of one axis. Set on the chart itself, they hold for every axis. */
export interface AxisOptions {
  /** What the axis shows unless it is zoomed; an end that is null follows the data in view. */
  valueRange?: OpenRange | null;
  ticker?: Ticker | null;
  axisLabelFormatter?: AxisLabelFormatter | null;
  /** Least distance of two labels. */
  pixelsPerLabel?: number | null;
  digitsAfterDecimal?: number | null;
  /** Significant digits, in place of digits after the decimal point. */
  sigFigs?: number | null;
  /** Whole digits beyond which a number is written with an exponent. */
  maxNumberWidth?: number | null;
  /** Shortens numbers by suffixes for powers of 1000 (KMB) or 1024 (KMG2). */
  labelsKMB?: boolean | null;
  labelsKMG2?: boolean | null;
  labelsUTC?: boolean | null;
  logscale?: boolean | null;
}

/** Options of one series. Set on the chart itself, they hold for every series. */
export interface SeriesOptions {
  /** Index of the value axis: 0 is "y", 1 is "y2" and so on. */
  axis?: number | null;
  color?: string | null;
  strokeWidth?: number | null;
  /** Dash and gap lengths in pixels; none is a solid line. */
  strokePattern?: readonly number[] | null;
  /** Each value holds until the next sample. */
  stepPlot?: boolean | null;
  /** Draws the line across rows without a value; a value that is not a number always leaves a gap. */
  connectSeparatedPoints?: boolean | null;
  /** Marks every sample, not only those that no line reaches. */
  drawPoints?: boolean | null;
  /** Radius of a marker. */
  pointSize?: number | null;
  drawPointCallback?: PointCallback | null;
  drawHighlightPointCallback?: PointCallback | null;
  plotter?: Plotter | readonly Plotter[] | null;
  /** Draws beneath the lines of all series. */
  prePlotter?: Plotter | readonly Plotter[] | null;
}

/** What a chart is told. Updates are merged, for each axis and each series too; null brings a default back. */
export interface ChartOptions extends AxisOptions, SeriesOptions {
  /** Rows in ascending time. */
  data?: ChartDataRows | null;
  /** Column names: the time's, then one for each series. */
  labels?: readonly string[];
  /** Whether each series is drawn, in their order. */
  visibility?: readonly boolean[] | null;
  /** The time window in milliseconds; none shows all data. */
  dateWindow?: OpenRange | null;
  /** Keeps a `dateWindow` of the same update from counting as a zoom. */
  isZoomedIgnoreProgrammaticZoom?: boolean;
  /** Options of the axes "x", "y", "y2" and so on. */
  axes?: Record<string, AxisOptions>;
  series?: Record<string, SeriesOptions>;
  animatedZooms?: boolean;
  /** Pixels left free above and below the data of an axis that follows them. */
  yRangePad?: number | null;
  /** Pixels left free on the right of the plot area. */
  rightGap?: number;
  /** Radius of the marks on the samples nearest to the pointer; 0 draws none. */
  highlightCircleSize?: number;
  /** Paints the ground on which everything else is drawn. */
  underlay?: ((context: CanvasRenderingContext2D, plotArea: Area, chart: Chart) => void) | null;
  /** Read once, when the chart is built. */
  plugins?: readonly ChartPlugin[];
  interactionModel?: InteractionModel;
}
