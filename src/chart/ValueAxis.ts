import type { AxisOptionLookup, OpenRange, Range } from './ChartOptions.ts';

/** The chart's name of a value axis: "y", "y2", "y3" and so on. */
export function valueAxisName(index: number): string {
  return index === 0 ? 'y' : `y${index + 1}`;
}

/** One value axis and the range that it shows. */
export class ValueAxis {
  /** What a zoom or a pan shows; it comes before every other range. */
  valueWindow: Range | null = null;
  /** What the last draw showed. */
  computedRange: Range = [0, 1];
  readonly isLogarithmic: boolean;

  constructor(
    readonly index: number,
    readonly options: AxisOptionLookup,
  ) {
    this.isLogarithmic = options('logscale') ?? false;
  }

  /** The range that the options give. */
  get valueRange(): OpenRange | null {
    return this.options('valueRange');
  }

  /** Place of a value: 0 at the top of the range, 1 at its bottom. */
  toFraction(value: number): number {
    const low = this.computedRange[0];
    const high = this.computedRange[1];
    return this.isLogarithmic ? Math.log(high / value) / Math.log(high / low) : (high - value) / (high - low);
  }

  /** The value at a place in a range. */
  fromFraction(fraction: number, [low, high]: Range = this.computedRange): number {
    return this.isLogarithmic ? high * (low / high) ** fraction : high + (low - high) * fraction;
  }

  /**
   * Ends that neither a window nor the options set follow the data, with a share of the height left free. While there are
   * none in view, the axis stays as it is.
   */
  computeRange(extremes: readonly OpenRange[], pad: number): void {
    const [low, high] = this.valueWindow ?? this.valueRange ?? [];
    if (isNumber(low) && isNumber(high) && low !== high) {
      this.computedRange = [low, high];
      return;
    }
    const data = unite(extremes);
    if (!data && !isNumber(low) && !isNumber(high)) return;
    let [dataLow, dataHigh] = data ?? [0, 1];
    const margin = pad < 0.5 ? ((dataHigh - dataLow) * pad) / (1 - 2 * pad) : 0;
    dataLow -= margin;
    dataHigh += margin;
    // A logarithmic axis has no place for zero.
    if (this.isLogarithmic && dataLow <= 0) dataLow = dataHigh / 1000;
    const from = isNumber(low) ? low : Math.min(dataLow, high ?? dataLow);
    const to = isNumber(high) ? high : Math.max(dataHigh, from);
    // A flat line runs through the middle.
    const half = from === to ? Math.max(0.5, Math.abs(from) * 1e-6) : 0;
    this.computedRange = [from - half, to + half];
  }
}

function unite(ranges: readonly OpenRange[]): Range | null {
  const lows = ranges.map(([low]) => low).filter(isNumber);
  const highs = ranges.map(([, high]) => high).filter(isNumber);
  return lows.length > 0 && highs.length > 0 ? [Math.min(...lows), Math.max(...highs)] : null;
}

function isNumber(value: number | null | undefined): value is number {
  return Number.isFinite(value);
}
