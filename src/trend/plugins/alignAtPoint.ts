const DIGIT_BLANK = '\u2007';
const POINT_BLANK = '\u2008';

/** Fills numbers up with blanks as wide as the digits they lack, so that their decimal points stand in one line. */
export function alignAtPoint(numbers: readonly string[], separator: string): string[] {
  const decimals = numbers.map((text) => (text.split(separator)[1] ?? '').length);
  const most = Math.max(...decimals);
  return numbers.map((text, index) => {
    const own = decimals[index] as number;
    return text + (own === 0 && most > 0 ? POINT_BLANK : '') + DIGIT_BLANK.repeat(most - own);
  });
}
