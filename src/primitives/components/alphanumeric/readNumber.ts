const WORDS = new Map([
  ['inf', Number.POSITIVE_INFINITY],
  ['+inf', Number.POSITIVE_INFINITY],
  ['-inf', Number.NEGATIVE_INFINITY],
  ['nan', Number.NaN],
]);

/** The number that a value is or reads as; a blank text is none. */
export function toNumber(value: unknown): number {
  return typeof value === 'string' && value.trim() === '' ? Number.NaN : Number(value);
}

/** What an operator typed for a number; null when it isn't one. */
export function readNumber(typed: string, decimalSeparator: string): number | null {
  const text = typed.trim().toLowerCase();
  const word = WORDS.get(text);
  if (word !== undefined) return word;
  const number = toNumber(text.replace(decimalSeparator, '.'));
  return Number.isNaN(number) ? null : number;
}
