import type { AxisOptionLookup } from '#chart/ChartOptions.ts';
import {
  fixedFormat,
  floatFormat,
  KMB_SUFFIXES,
  KMG2_SMALL_SUFFIXES,
  KMG2_SUFFIXES,
} from '#chart/formats.ts';

/**
 * A number with at most so many digits after the decimal point and none grouped; with an exponent where it is too large
 * for the options' `maxNumberWidth` or too small to show a digit.
 */
export function formatNumber(
  x: number,
  digitsAfterDecimal: number | null,
  separator: string,
  options: AxisOptionLookup,
): string {
  const significantDigits = options('sigFigs');
  if (significantDigits !== null) return floatFormat(x, significantDigits, separator);

  const digits = digitsAfterDecimal ?? options('digitsAfterDecimal') ?? 0;
  const size = Math.abs(x);
  const isSmall = size < 10 ** -digits && !(digits === 0 && size < 1);
  const needsExponent = x !== 0 && (size >= 10 ** (options('maxNumberWidth') ?? 0) || isSmall);
  const text =
    withSuffix(x, digits, options) ?? (needsExponent ? x.toExponential(digits) : fixedFormat(x, digits));
  return text.replace('.', separator);
}

/** Shortened by a suffix if the options ask for that and the number has one. */
function withSuffix(x: number, digits: number, options: AxisOptionLookup): string | null {
  const binary = options('labelsKMG2');
  const decimal = options('labelsKMB');
  if (!binary && !decimal) return null;
  if (binary && decimal) console.warn('Setting both labelsKMB and labelsKMG2. Pick one!');

  const base = binary ? 1024 : 1000;
  const suffixes = binary ? KMG2_SUFFIXES : KMB_SUFFIXES;
  for (let power = suffixes.length; power > 0; power--) {
    const unit = base ** power;
    if (Math.abs(x) >= unit) return fixedFormat(x / unit, digits) + suffixes[power - 1];
  }
  if (!binary) return null;
  const [mantissa, exponent] = x.toExponential().split('e').map(Number) as [number, number];
  if (exponent > -3 || exponent < -24) return null;
  const rest = -exponent % 3;
  const short = rest === 0 ? mantissa.toFixed(2) : fixedFormat(mantissa / 10 ** rest, digits);
  return short + KMG2_SMALL_SUFFIXES[Math.floor(-exponent / 3) - 1];
}
