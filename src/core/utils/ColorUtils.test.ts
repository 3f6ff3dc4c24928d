/*
 * Checks colour numbers and texts in both directions, and the texts that are refused.
 */
import { expect, test } from 'vitest';
import { ColorUtils } from './ColorUtils.ts';

test.each([
  [0xa5ff, 'rgb(255, 165, 0)'],
  [0xff0000, 'rgb(0, 0, 255)'],
  [0, 'rgb(0, 0, 0)'],
])('colour number %i is %s', (number, text) => {
  // In 0xa5ff the lowest byte, 0xff, is red and the next, 0xa5 or 165, is green.
  expect(ColorUtils.bgrNumToRgbString(number)).toBe(text);
  expect(ColorUtils.stringToBgrNum(text)).toBe(number);
});

test('reads hexadecimal colours and refuses what is none', () => {
  expect(ColorUtils.stringToRgb('#FFa500')).toEqual({ r: 255, g: 165, b: 0 });
  expect(ColorUtils.hexStringToBGR('#ffa500cc'), 'with a transparency').toBe(0xa5ff);
  for (const text of ['', 'inherit', 'rgb(1, 2)', 'rgb(256, 0, 0)']) {
    expect(() => ColorUtils.stringToBgrNum(text)).toThrow('Not a colour');
  }
});
