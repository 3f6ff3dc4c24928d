/** No number has more digits that mean anything. */
const MOST_DIGITS = 15;
/** Ticks that differ further behind the decimal point are written with an exponent. */
const MOST_DECIMALS = 6;

/** Where the ticks of a value axis stand between the ends of its range. */
export interface TickSpacing {
  /** From one tick to the next. */
  scale: number;
  /** The lowest and the highest multiple of the step in the range. */
  lowVal: number;
  highVal: number;
  /** Steps between these two; -1 when the range holds no multiple, not-a-number for a range without extent. */
  nTicks: number;
  /** Pixels between two ticks. */
  spacing: number;
}

/** The finest round step whose ticks stand more than `pixelsPerTick` apart. */
export function spaceTicks(
  low: number,
  high: number,
  pixels: number,
  pixelsPerTick: number,
  inPowersOfTwo = false,
): TickSpacing {
  const base = inPowersOfTwo ? 16 : 10;
  const factors = inPowersOfTwo ? [1, 2, 4, 8, 16, 32, 64, 128, 256] : [1, 2, 5, 10, 20, 50, 100];
  const unitsPerTick = Math.abs(high - low) / Math.ceil(pixels / pixelsPerTick);
  const baseScale = base ** Math.floor(Math.log(unitsPerTick) / Math.log(base));
  const spacings = factors.map((factor): TickSpacing => {
    const scale = baseScale * factor;
    const first = Math.ceil(Math.min(low, high) / scale);
    const last = Math.floor(Math.max(low, high) / scale);
    const nTicks = last - first;
    const spacing = nTicks > 0 ? pixels / nTicks : Number.POSITIVE_INFINITY;
    return { scale, lowVal: first * scale, highVal: last * scale, nTicks, spacing };
  });
  return (spacings.find(({ spacing }) => spacing > pixelsPerTick) ?? spacings.at(-1)) as TickSpacing;
}

/** Both ends of a range and the ticks between them, in the range's direction. */
export function ticksBetween(first: number, last: number, { lowVal, scale, nTicks }: TickSpacing): number[] {
  const isEnd = (value: number) =>
    [first, last].some((end) => Math.abs(value - end) < Math.abs(scale) * 1e-6);
  const inner: number[] = [];
  for (let step = 0; step <= nTicks; step++) {
    const value = lowVal + step * scale;
    // An axis without height has no step.
    if (Number.isFinite(value) && !isEnd(value)) inner.push(value);
  }
  return [first, ...(first > last ? inner.reverse() : inner), last];
}

/** The digits that neighbouring ticks need to read differently; of numbers with an exponent, those of the mantissa. */
export function digitsOfTicks(step: number, largest: number, maxNumberWidth: number): number {
  const place = Math.floor(Math.log10(step));
  const ofMantissa = Math.floor(Math.log10(largest)) - place;
  // A number that shows in so many decimals is written without an exponent.
  const isSmall = place < -MOST_DECIMALS && largest < 10 ** -ofMantissa;
  const digits = largest >= 10 ** maxNumberWidth || isSmall ? ofMantissa : -place;
  // A range without extent has no step.
  return Number.isFinite(digits) ? Math.min(Math.max(0, digits), MOST_DIGITS) : 0;
}
