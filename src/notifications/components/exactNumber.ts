/** A 64-bit integer as a number; one that a number can't hold stays a text. */
export function exactNumber(text: string): number | string {
  const number = Number(text);
  return Number.isSafeInteger(number) ? number : text;
}
