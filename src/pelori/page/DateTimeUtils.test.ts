import { expect, test } from 'vitest';
import { DateTimeUtils } from './DateTimeUtils.ts';

test.each([
  [25569, 0],
  [25569.5, 43200000],
  [2, -2208988800000],
])('variant time %d is %d ms', (variantTime, milliseconds) => {
  expect(DateTimeUtils.variantTimeToJsTime(variantTime)).toBe(milliseconds);
  expect(DateTimeUtils.jsTimeToVariantTime(milliseconds)).toBe(variantTime);
});
