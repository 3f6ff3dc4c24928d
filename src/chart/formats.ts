/** Suffixes for powers of 1000, and of 1024; the small ones stand for powers of 1000 below 1. */
export const KMB_SUFFIXES = ['K', 'M', 'B', 'T', 'Q'];
export const KMG2_SUFFIXES = ['k', 'M', 'G', 'T', 'P', 'E', 'Z', 'Y'];
export const KMG2_SMALL_SUFFIXES = ['m', 'u', 'n', 'p', 'f', 'a', 'z', 'y'];

/** A number with at most so many digits after the decimal point, and never an exponent for a small one. */
export function fixedFormat(x: number, digits: number): string {
  const text = x.toFixed(digits);
  return Number(text) === 0 ? '0' : text.replace(/\.0*$|(?<=\.\d*)0+$/, '');
}

/** A number with so many significant digits, with an exponent where that is shorter. */
export function floatFormat(x: number, precision?: number | null, decimalSeparator = '.'): string {
  const digits = Math.min(Math.max(1, precision || 2), 21);
  const text = x !== 0 && Math.abs(x) < 0.001 ? x.toExponential(digits - 1) : x.toPrecision(digits);
  return text.replace('.', decimalSeparator);
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** A time of day; parts that are not given are left out. */
export function hmsString_(hours: number, minutes?: number | null, seconds?: number | null): string {
  return [hours, minutes, seconds]
    .filter((part) => part != null)
    .map(twoDigits)
    .join(':');
}

/** A date and its time of day, to the second. */
export function dateTimeString(time: number): string {
  const date = new Date(time);
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
  return `${day} ${hmsString_(date.getHours(), date.getMinutes(), date.getSeconds())}`;
}
