/** Of 16 digits and more, which may be too many for a number; those of a fraction are no matter. */
const LONG_INTEGER = /(?<![\d.])\d{16}/;

/** Reads JSON. An integer that a number can't hold stays a text, so that no digit of it is lost. */
export function parseExactly(json: string): unknown {
  return LONG_INTEGER.test(json) ? JSON.parse(json, keepDigits) : JSON.parse(json);
}

/** A browser that doesn't tell how a value was written leaves the nearest number. */
function keepDigits(_name: string, value: unknown, written?: { source?: string }): unknown {
  const isExact = !Number.isInteger(value) || Number.isSafeInteger(value);
  return !isExact && /^-?\d+$/.test(written?.source ?? '') ? written?.source : value;
}
