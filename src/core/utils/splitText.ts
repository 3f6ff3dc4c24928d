/** Cuts a text into pieces by count alone; an empty text has none. */
export function splitText(text: string, lineLength = 500): string[] {
  const count = Math.ceil(text.length / lineLength);
  return Array.from({ length: count }, (_, i) => text.slice(i * lineLength, (i + 1) * lineLength));
}
