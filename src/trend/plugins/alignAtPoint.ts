const DIGIT_BLANK = '\u2007';
const POINT_BLANK = '\u2008';

/**
 * Fills numbers up with blanks as wide as the digits they lack, so that their decimal points stand in one line. Those with an
 * exponent have no such line.
 */
export function alignAtPoint(numbers: readonly string[], separator: string): string[] {
  if (numbers.some((text) => /\de[+-]/.test(text))) return [...numbers];
  const decimals = numbers.map((text) => (text.split(separator)[1] ?? '').length);
  const most = Math.max(...decimals);
  return numbers.map((text, index) => {
    const own = decimals[index] as number;
    return text + (own === 0 && most > 0 ? POINT_BLANK : '') + DIGIT_BLANK.repeat(most - own);
  });
}
