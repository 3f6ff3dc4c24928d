import { expect, test } from 'vitest';
import { addTo, fitScale, labelPattern, stepOf, widen } from './timeScale.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

test.each([
  { length: 10_000, step: [1, 'second'] },
  { length: MINUTE, step: [5, 'second'] },
  { length: 10 * MINUTE, step: [50, 'second'] },
  { length: HOUR, step: [5, 'minute'] },
  { length: DAY, step: [2, 'hour'] },
  { length: 7 * DAY, step: [14, 'hour'] },
  { length: 30 * DAY, step: [2, 'day'] },
  { length: 366 * DAY, step: [30, 'day'] },
  { length: 372 * DAY, step: [1, 'month'] },
  { length: 3 * 365 * DAY, step: [2, 'month'] },
])('a window of $length ms steps by $step', ({ length, step }) => {
  expect(stepOf([0, length])).toEqual(step);
});

test('days are those of the calendar, also when the clocks change', () => {
  expect(addTo(Date.UTC(2024, 2, 30, 8), 1, 'day')).toBe(Date.UTC(2024, 2, 31, 7));
});

test.each([
  { name: 'one that leaves the window its share stays', window: [40, 60], scale: [0, 100], fits: [0, 100] },
  { name: 'one that lacks the window takes it in', window: [-10, 60], scale: [0, 100], fits: [-10, 100] },
  { name: 'a longer one shrinks around the window', window: [495, 505], scale: [0, 1000], fits: [475, 525] },
  { name: 'a window at its end stays in it', window: [990, 1000], scale: [0, 1000], fits: [950, 1000] },
] as const)('of the scales, $name', ({ window, scale, fits }) => {
  expect(fitScale(window, scale, 0.2)).toEqual(fits);
});

test.each([
  [DAY - 1, 'LTS'],
  [DAY, 'll LT'],
  [31 * DAY - 1, 'll LT'],
  [31 * DAY, 'll'],
])('a scale of %i ms has labels like %s', (length, pattern) => {
  expect(labelPattern([0, length])).toBe(pattern);
});

test('a first window lies in the middle of its scale', () => {
  expect(widen([100, 160])).toEqual([70, 190]);
});
