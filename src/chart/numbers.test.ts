/*
 * Pins the number and time-of-day formats and the snapping of lines to pixels. The literal
 * positions hold where a page pixel is one screen pixel; the last table stubs other ratios into
 * the global that the snapping functions read on each call.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { floatFormat, hmsString_ } from './formats.ts';
import { sharpenHalf, sharpenHalfDown, sharpenHalfUp, sharpenRound, sharpenWidth } from './sharpen.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  { x: 0.000123456, precision: 3, text: '1,23e-4' },
  { x: 1234.5, precision: 3, text: '1,23e+3' },
  { x: 12.345, precision: 3, text: '12,3' },
  { x: 0, precision: undefined, text: '0,0' },
  { x: 5, precision: 1, text: '5' },
  { x: 0.5, precision: 30, text: '0,500000000000000000000' },
])('$x with $precision significant digits reads $text', ({ x, precision, text }) => {
  expect(floatFormat(x, precision, ',')).toBe(text);
});

test('a time of day leaves out only what is not given', () => {
  expect(hmsString_(9, 5, 0)).toBe('09:05:00');
  expect(hmsString_(9, 5)).toBe('09:05');
  expect(hmsString_(23)).toBe('23');
});

test('lines lie on pixels', () => {
  const placed = {
    oddWidthDown: sharpenHalfDown(10.4, 1),
    oddWidthUp: sharpenHalfUp(10.4, 1),
    evenWidth: sharpenHalfUp(10.4, 2),
    inItsPixel: sharpenHalf(10.9, 1),
  };
  // 10.4 rounds to 10 and an odd width shifts it by half a pixel either way. 10.9 stays in pixel
  // 10, since sharpenHalf rounds down first.
  expect(placed).toEqual({ oddWidthDown: 9.5, oddWidthUp: 10.5, evenWidth: 10, inItsPixel: 10.5 });
  expect(sharpenRound(-2.5)).toBe(-2);
  expect(sharpenRound(2.5)).toBe(3);
});

test.each([1.25, 1.5, 2, 3])(
  'both edges of a line lie between screen pixels where a page pixel has %s',
  (ratio) => {
    vi.stubGlobal('devicePixelRatio', ratio);
    for (const lineWidth of [1, 2, 3]) {
      for (const snap of [sharpenHalfDown, sharpenHalfUp, sharpenHalf]) {
        // At ratio 1.5 a width of 1 becomes 2 screen pixels and 10.4 snaps to screen pixel 16, so
        // the edge is 16 - 1 = 15.
        const edge = (snap(10.4, lineWidth) - sharpenWidth(lineWidth) / 2) * ratio;
        expect(edge).toBeCloseTo(Math.round(edge), 9);
      }
    }
  },
);
