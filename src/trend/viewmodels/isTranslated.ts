/** Tells a text from the marker that comes back where nobody has translated one. */
export function isTranslated(text: string): boolean {
  return !text.startsWith('I18N(');
}
