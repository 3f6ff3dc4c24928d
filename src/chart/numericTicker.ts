import type { AxisLabelFormatter, Ticker } from './ChartOptions.ts';
import { fixedFormat } from './formats.ts';

/** Ticks at round numbers; on a logarithmic axis at the powers of ten, or at round numbers where those are few. */
export const numericTicker: Ticker = (low, high, pixels, options, chart) => {
  const most = Math.max(1, Math.floor(pixels / (options('pixelsPerLabel') ?? 1)));
  const powers = options('logscale') ? powersOfTen(low, high, most) : [];
  const values = powers.length > 1 ? powers : roundNumbers(low, high, most);
  return values.map((v) => ({ v, label: options('axisLabelFormatter')?.(v, 0, options, chart) ?? '' }));
};

export const numberLabel: AxisLabelFormatter = (value, _granularity, options) =>
  fixedFormat(value, options('digitsAfterDecimal') ?? 0);

/** The multiples of 1, 2 or 5 times a power of ten in a range, the finest of which there are not too many. */
function roundNumbers(low: number, high: number, most: number): number[] {
  const least = Math.abs(high - low) / most;
  const power = 10 ** Math.floor(Math.log10(least));
  const step = power * ([1, 2, 5].find((factor) => factor * power >= least) ?? 10);
  const first = Math.ceil(Math.min(low, high) / step);
  const count = Math.floor(Math.max(low, high) / step) - first + 1;
  return Array.from({ length: Math.max(0, count) }, (_, index) => (first + index) * step);
}

function powersOfTen(low: number, high: number, most: number): number[] {
  const first = Math.ceil(Math.log10(low));
  const count = Math.floor(Math.log10(high)) - first + 1;
  const step = Math.ceil(count / most);
  return Array.from(
    { length: Math.max(0, Math.ceil(count / step)) },
    (_, index) => 10 ** (first + index * step),
  );
}
