import { expect, test } from 'vitest';
import { ColorUtils } from './ColorUtils.ts';

test.each([
  ['#ff0000', 255],
  ['#0000ff', 16711680],
  ['#ffffff', 16777215],
  ['#000102', 0x020100],
])('%s is %i', (text, color) => {
  expect(ColorUtils.hexStringToBGR(text)).toBe(color);
  expect(ColorUtils.bgrToHexString(color)).toBe(text);
});
