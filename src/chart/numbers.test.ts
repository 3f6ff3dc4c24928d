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
  expect([hmsString_(9, 5, 0), hmsString_(9, 5), hmsString_(23)]).toEqual(['09:05:00', '09:05', '23']);
});

test('lines lie on pixels', () => {
  expect([sharpenHalfDown(10.4, 1), sharpenHalfUp(10.4, 1), sharpenHalfUp(10.4, 2)]).toEqual([9.5, 10.5, 10]);
  expect([sharpenHalf(10.9, 1), sharpenRound(-2.5), sharpenRound(2.5)]).toEqual([10.5, -2, 3]);
});

test.each([1.25, 1.5, 2, 3])(
  'both edges of a line lie between screen pixels where a page pixel has %s',
  (ratio) => {
    vi.stubGlobal('devicePixelRatio', ratio);
    for (const lineWidth of [1, 2, 3]) {
      for (const snap of [sharpenHalfDown, sharpenHalfUp, sharpenHalf]) {
        const edge = (snap(10.4, lineWidth) - sharpenWidth(lineWidth) / 2) * ratio;
        expect(edge).toBeCloseTo(Math.round(edge), 9);
      }
    }
  },
);
