/** What an entry of the station's session dictionary holds; what was read back has its numbers as texts. */
export type SessionValues = Map<string, string | number | boolean>;

/** Reads `Interval=5000;RealTime=true`. */
export function getSessionValues(text: string): SessionValues {
  const values: SessionValues = new Map();
  for (const pair of text.split(';')) {
    const [key, value = ''] = pair.split('=');
    if (key) values.set(key, value === 'true' || (value === 'false' ? false : value));
  }
  return values;
}

export function convertToDictionaryValue(values: SessionValues): string {
  return [...values].map(([key, value]) => `${key}=${value}`).join(';');
}

/** Whether both hold the same under these keys, be it read back or not. */
export function isSameSession(a: SessionValues, b: SessionValues, keys: Iterable<string>): boolean {
  return [...keys].every((key) => String(a.get(key)) === String(b.get(key)));
}
