import type { Chart } from './Chart.ts';
import type { Area, ChartTick, Range } from './ChartOptions.ts';
import { firstRowFrom } from './rows.ts';
import type { SeriesPoints } from './SeriesPoints.ts';
import { valueAxisName } from './ValueAxis.ts';

export interface TimeTick {
  /** Place in the plot area's width: 0 at its left edge, 1 at its right. */
  position: number;
  label: string;
}

export interface ValueTick {
  /** Index of the value axis. */
  axis: number;
  /** Place in the plot area's height: 0 at its top, 1 at its bottom. */
  position: number;
  label: string;
}

/** The data's rows by the screen's pixel columns. */
export interface PixelColumns {
  /** Screen pixels in a page pixel. */
  ratio: number;
  /** The screen's column at which the plot area begins. */
  first: number;
  /** The first row of each column, then the first row after the last column. */
  starts: Int32Array;
  /** Room in which each line that is drawn keeps the lowest and the highest value of each column. */
  lows: Float64Array;
  highs: Float64Array;
}

/** Where everything is on the canvas. */
export class ChartLayout {
  plotArea: Area = { x: 0, y: 0, w: 0, h: 0 };
  /** The time at the plot area's left and right edge. */
  timeRange: Range = [0, 1];
  /** From left to right. */
  xTicks: TimeTick[] = [];
  /** Axis by axis, from the lowest value up. */
  yTicks: ValueTick[] = [];
  /** One entry for each series that is drawn, in the series' order. */
  points: SeriesPoints[] = [];
  columns!: PixelColumns;

  /** Takes a strip from an edge of the plot area. */
  reserve(edge: 'left' | 'top' | 'right' | 'bottom', pixels: number): Area {
    const { x, y, w, h } = this.plotArea;
    const upright = edge === 'left' || edge === 'right';
    const size = Math.max(0, Math.min(pixels, upright ? w : h));
    const rest = upright ? { x, y, w: w - size, h } : { x, y, w, h: h - size };
    const strip = upright ? { x, y, w: size, h } : { x, y, w, h: size };
    if (edge === 'left') rest.x += size;
    else if (edge === 'top') rest.y += size;
    else if (edge === 'right') strip.x += rest.w;
    else strip.y += rest.h;
    this.plotArea = rest;
    return strip;
  }

  /** Has the axes' tickers choose their ticks; there are none without data. */
  findTicks(chart: Chart): void {
    this.xTicks = [];
    this.yTicks = [];
    if (!chart.rows?.length) return;
    const { w, h } = this.plotArea;
    const [from, to] = this.timeRange;
    this.xTicks = tick(chart, 'x', this.timeRange, w).map(({ v, label }) => ({
      position: (v - from) / (to - from),
      label,
    }));
    for (const axis of chart.valueAxes) {
      for (const { v, label } of tick(chart, valueAxisName(axis.index), axis.computedRange, h)) {
        this.yTicks.push({ axis: axis.index, position: axis.toFraction(v), label });
      }
    }
  }

  /** Finds the first row of every screen pixel column. */
  findColumns(times: Float64Array, rows: number, ratio: number): void {
    const { x, w } = this.plotArea;
    const [from, to] = this.timeRange;
    const first = Math.floor(x * ratio);
    const count = Math.ceil((x + w) * ratio) - first;
    const starts = new Int32Array(count + 1);
    const step = (to - from) / (w * ratio || 1);
    const left = from + (first - x * ratio) * step;
    let row = firstRowFrom(times, left, rows);
    for (let column = 0; column <= count; column++) {
      const begin = left + column * step;
      while (row < rows && (times[row] as number) < begin) row++;
      starts[column] = row;
    }
    this.columns = { ratio, first, starts, lows: new Float64Array(count), highs: new Float64Array(count) };
  }
}

/** An axis whose ticker fails has no ticks; the chart is drawn all the same. */
function tick(chart: Chart, axis: string, [low, high]: Range, pixels: number): ChartTick[] {
  const options = chart.axisOptions(axis);
  try {
    return options('ticker')?.(low, high, pixels, options, chart) ?? [];
  } catch (error) {
    console.warn(`The axis ${axis} has no ticks:`, error);
    return [];
  }
}
