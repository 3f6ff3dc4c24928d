import type { AxisOptionLookup, AxisOptions, ChartOptions, SeriesOptions } from './ChartOptions.ts';
import { linePlotter } from './linePlotter.ts';
import { numberLabel, numericTicker } from './numericTicker.ts';
import { timeLabel, timeTicker } from './timeTicker.ts';

const DEFAULTS: ChartOptions = {
  plotter: linePlotter,
  color: 'gray',
  strokeWidth: 1,
  pointSize: 2,
  axis: 0,
  pixelsPerLabel: 60,
  digitsAfterDecimal: 2,
  // Values up to a billion are written without an exponent.
  maxNumberWidth: 9,
};
const TIME_AXIS: AxisOptions = { ticker: timeTicker, axisLabelFormatter: timeLabel };
const VALUE_AXIS: AxisOptions = { ticker: numericTicker, axisLabelFormatter: numberLabel };

/** The chart's merged options; an option that is nowhere set reads null. */
export class OptionStore {
  private readonly chart: ChartOptions = {};
  private readonly series = new Map<string, SeriesOptions>();
  private readonly axes = new Map<string, AxisOptions>();

  merge({ data: _data, series = {}, axes = {}, ...chart }: ChartOptions): void {
    Object.assign(this.chart, chart);
    for (const [name, options] of Object.entries(series)) {
      this.series.set(name, { ...this.series.get(name), ...options });
    }
    for (const [name, options] of Object.entries(axes)) {
      this.axes.set(name, { ...this.axes.get(name), ...options });
    }
  }

  ofChart<Name extends keyof ChartOptions>(name: Name): NonNullable<ChartOptions[Name]> | null {
    return this.chart[name] ?? DEFAULTS[name] ?? null;
  }

  ofSeries<Name extends keyof SeriesOptions>(
    name: Name,
    series: string,
  ): NonNullable<SeriesOptions[Name]> | null {
    return this.series.get(series)?.[name] ?? (this.ofChart(name) as NonNullable<SeriesOptions[Name]> | null);
  }

  /** The options of the axis "x", "y", "y2" and so on. */
  ofAxis(axis: string): AxisOptionLookup {
    const defaults = axis === 'x' ? TIME_AXIS : VALUE_AXIS;
    return (name) =>
      this.axes.get(axis)?.[name] ?? this.chart[name] ?? defaults[name] ?? DEFAULTS[name] ?? null;
  }
}
