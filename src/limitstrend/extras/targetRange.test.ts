import { expect, test } from 'vitest';
import { type LimitSample, mergeTargetRange, splitTargetRange } from './targetRange.ts';

const samples = (...pairs: [date: number, value: number | null][]): LimitSample[] =>
  pairs.map(([date, value]) => ({ date, value }));

/** The places are the values themselves; those of the source range are 0 and 100. */
const merge = (low: LimitSample[], high: LimitSample[]) =>
  mergeTargetRange(low, high, { x: (date) => date, y: (value) => value, lowest: 0, highest: 100 });

test('each limit holds until its next sample', () => {
  const points = merge(samples([0, 10], [4, 20], [9, 20]), samples([0, 50], [6, 60], [9, null]));
  expect(points.map(({ canvasx, canvasyLo, canvasyHi }) => [canvasx, canvasyLo, canvasyHi])).toEqual([
    [0, 10, 50],
    [4, 20, 50],
    [6, 20, 60],
    [9, 20, 100],
  ]);
  expect(points.map(({ yHiIsNullOrNaN }) => yHiIsNullOrNaN)).toEqual([false, false, false, true]);
});

test.each([
  {
    name: 'two limits are one run whatever they do',
    low: samples([0, 10], [4, 20], [9, 20]),
    high: samples([0, 50], [4, 60], [9, 60]),
    runs: [[[0, 4, 9], null]],
  },
  {
    name: 'a gap ends the run at its first point',
    low: samples([0, 10], [4, null], [6, 10], [9, 10]),
    high: samples([0, 50], [4, Number.NaN], [6, 50], [9, 50]),
    runs: [
      [[0], 4],
      [[6, 9], null],
    ],
  },
  {
    name: 'a limit that is alone begins a new run wherever it moves',
    low: samples([0, 10], [2, 10], [4, 20], [9, 20]),
    high: samples([0, null], [9, null]),
    runs: [
      [[0, 2], 4],
      [[4, 9], null],
    ],
  },
  {
    name: 'a limit that goes begins a new run',
    low: samples([0, 10], [9, 10]),
    high: samples([0, 50], [4, null], [9, null]),
    runs: [
      [[0], 4],
      [[4, 9], null],
    ],
  },
])('$name', ({ low, high, runs }) => {
  expect(
    splitTargetRange(merge(low, high)).map(({ points, endX }) => [
      points.map(({ canvasx }) => canvasx),
      endX,
    ]),
  ).toEqual(runs);
});
