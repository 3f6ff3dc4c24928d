import type { ComplexAttributeConverter } from 'lit';

/** A value of any kind, written as JSON; what isn't JSON is a text. */
export const AnyConverter: ComplexAttributeConverter<unknown> = {
  fromAttribute(text) {
    if (text == null) return null;
    try {
      const value: unknown = JSON.parse(text);
      // A text such as "1.10" or "1E5" must not change its look by being read as a number.
      return typeof value === 'number' && String(value) !== text ? text : value;
    } catch {
      return text;
    }
  },
  toAttribute: (value) => (typeof value === 'string' ? value : JSON.stringify(value)),
};
