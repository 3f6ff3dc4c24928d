import { describe, expect, test } from 'vitest';
import { samplePoint, sampleWindow, TraceSamples } from './TraceSamples.ts';

type Point = [date: number, value: number | null];

function samplesOf(...points: Point[]): TraceSamples {
  const samples = new TraceSamples();
  for (const [date, value] of points) samples.push(date, value);
  return samples;
}

function read(samples: TraceSamples): Point[] {
  return Array.from({ length: samples.length }, (_, index) => {
    const { date, value } = samples.at(index);
    return [date, value];
  });
}

const points = (...dates: number[]): Point[] => dates.map((date) => [date, 1]);
const news = (...dates: number[]): Point[] => dates.map((date) => [date, 2]);

test.each([
  { name: 'newer', run: news(60, 70), result: [...points(20, 30, 40, 50), ...news(60, 70)] },
  { name: 'older', run: news(5, 10), result: [...news(5, 10), ...points(20, 30, 40, 50)] },
  { name: 'touching the end', run: news(50, 60), result: [...points(20, 30, 40), ...news(50, 60)] },
  { name: 'touching the start', run: news(10, 20), result: [...news(10, 20), ...points(30, 40, 50)] },
  {
    name: 'inside, denser',
    run: news(29, 31, 33, 41),
    result: [...points(20), ...news(29, 31, 33, 41), ...points(50)],
  },
  {
    name: 'inside, between two',
    run: news(31, 32),
    result: [...points(20, 30), ...news(31, 32), ...points(40, 50)],
  },
  { name: 'around all', run: news(10, 60), result: news(10, 60) },
  { name: 'empty', run: [], result: points(20, 30, 40, 50) },
])('a run replaces what it spans: $name', ({ run, result }) => {
  const samples = samplesOf(...points(20, 30, 40, 50));
  samples.merge(samplesOf(...run));
  expect(read(samples)).toEqual(result);
});

test.each<{ name: string; runs: Point[][]; holes: [from: number, to: number][] }>([
  { name: 'a run that joins', runs: [points(60, 70)], holes: [] },
  { name: 'one that is a little late', runs: [points(65)], holes: [] },
  { name: 'one after a pause', runs: [points(90), points(100)], holes: [[50, 90]] },
  { name: 'one before a pause', runs: [points(0)], holes: [[0, 20]] },
  { name: 'the pause filled', runs: [points(90), points(60, 70, 80)], holes: [] },
  { name: 'the pause filled on one side', runs: [points(90), points(80)], holes: [[50, 80]] },
  {
    name: 'sparse samples replaced in part',
    runs: [points(200, 300, 400), points(300, 310)],
    holes: [[50, 200]],
  },
])('what lies between two runs is unknown: $name', ({ runs, holes }) => {
  const samples = samplesOf(...points(20, 30, 40, 50));
  for (const run of runs) samples.merge(samplesOf(...run), 10);
  expect(samples.holes).toEqual(holes);
  for (const [from, to] of holes) {
    expect(samplePoint(samples, (from + to) / 2, false)?.value).toBeNull();
    expect(samplePoint(samples, (from + to) / 2, true)?.value).toBeNull();
    expect(sampleWindow(samples, [from, to], true)?.map(({ value }) => value)).toEqual([1, null, 1]);
  }
});

describe('the value at a date', () => {
  const samples = samplesOf([10, 10], [20, 20], [30, null], [40, 40], [50, Number.NaN], [60, 60]);
  test.each([
    { date: 9, line: undefined, step: undefined },
    { date: 10, line: 10, step: 10 },
    { date: 15, line: 15, step: 10 },
    { date: 25, line: null, step: 20 },
    { date: 35, line: null, step: null },
    { date: 45, line: Number.NaN, step: 40 },
    { date: 55, line: Number.NaN, step: Number.NaN },
    { date: 61, line: undefined, step: 60 },
  ])('$date: $line, or $step with steps', ({ date, line, step }) => {
    expect(samplePoint(samples, date, false)?.value).toBe(line);
    expect(samplePoint(samples, date, true)?.value).toBe(step);
  });
});

describe('a window of a limit that changes', () => {
  test.each<{ name: string; samples: Point[]; step: Point[] | null; line: Point[] | null }>([
    {
      name: 'begins before it and ends after it',
      samples: [
        [0, 5],
        [12, 5],
        [14, 5],
        [16, 7],
        [30, 7],
      ],
      step: [
        [10, 5],
        [16, 7],
        [20, 7],
      ],
      line: [
        [10, 5],
        [12, 5],
        [14, 5],
        [16, 7],
        [20, 7],
      ],
    },
    {
      name: 'has no sample in it',
      samples: [
        [0, 0],
        [40, 40],
      ],
      step: [
        [10, 0],
        [20, 0],
      ],
      line: [
        [10, 10],
        [20, 20],
      ],
    },
    {
      name: 'lies after it',
      samples: [[0, 5]],
      step: [
        [10, 5],
        [20, null],
      ],
      line: [
        [10, null],
        [20, null],
      ],
    },
    {
      name: 'lies before it',
      samples: [[30, 5]],
      step: [
        [10, null],
        [20, null],
      ],
      line: [
        [10, null],
        [20, null],
      ],
    },
    {
      name: 'begins inside it, with a gap, and ends with it',
      samples: [
        [11, 5],
        [12, null],
        [13, null],
        [14, 5],
        [20, 5],
      ],
      step: [
        [10, null],
        [11, 5],
        [12, null],
        [14, 5],
        [20, 5],
      ],
      line: [
        [10, null],
        [11, 5],
        [12, null],
        [13, null],
        [14, 5],
        [20, 5],
      ],
    },
    { name: 'has no samples at all', samples: [], step: null, line: null },
  ])('$name', ({ samples, step, line }) => {
    const windowOf = (steps: boolean) =>
      sampleWindow(samplesOf(...samples), [10, 20], steps)?.map(({ date, value }) => [date, value]) ?? null;
    expect(windowOf(true)).toEqual(step);
    expect(windowOf(false)).toEqual(line);
  });
});
