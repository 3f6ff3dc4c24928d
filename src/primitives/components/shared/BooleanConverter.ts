import type { ComplexAttributeConverter } from 'lit';

/** A flag that bindings write as a text: every text but "false" and the empty one is true, "0" too. */
export const BooleanConverter: ComplexAttributeConverter<boolean> = {
  fromAttribute: (text) => text != null && text !== '' && text !== 'false',
  toAttribute: (flag) => String(flag),
};
