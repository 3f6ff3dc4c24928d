import type { Area, Range } from './ChartOptions.ts';
import type { Samples } from './DataTable.ts';
import type { ValueAxis } from './ValueAxis.ts';

/**
 * The samples of one series that reach into the view, and their places on the canvas. Places are worked out when asked
 * for, so a draw makes nothing for samples that share a pixel column.
 */
export class SeriesPoints {
  readonly length: number;
  private readonly pixelsPerTime: number;
  /** The value at the plot area's upper edge. */
  private readonly highest: number;
  /** Not-a-number on a logarithmic axis, where a value's height in pixels varies. */
  private readonly pixelsPerValue: number;

  constructor(
    readonly name: string,
    readonly samples: Samples,
    readonly axis: ValueAxis,
    private readonly plotArea: Area,
    private readonly timeRange: Range,
  ) {
    this.length = samples.end - samples.start;
    this.pixelsPerTime = plotArea.w / (timeRange[1] - timeRange[0]);
    const [low, high] = axis.computedRange;
    this.highest = high;
    this.pixelsPerValue = axis.isLogarithmic ? Number.NaN : plotArea.h / (high - low);
  }

  time(index: number): number {
    return this.samples.times[this.samples.start + index] as number;
  }

  /** The sample's value: a number, not-a-number, or null where the row has none. */
  value(index: number): number | null {
    const row = this.samples.start + index;
    return this.samples.absent[row] ? null : (this.samples.values[row] as number);
  }

  canvasx(index: number): number {
    return this.plotArea.x + (this.time(index) - this.timeRange[0]) * this.pixelsPerTime;
  }

  /** The sample's height on the canvas; not-a-number where it has no number. */
  canvasy(index: number): number {
    return this.placeOf(this.samples.values[this.samples.start + index] as number);
  }

  /** The height on the canvas at which a value stands. */
  placeOf(value: number): number {
    const { pixelsPerValue, plotArea } = this;
    return !Number.isNaN(pixelsPerValue)
      ? plotArea.y + (this.highest - value) * pixelsPerValue
      : plotArea.y + this.axis.toFraction(value) * plotArea.h;
  }
}
