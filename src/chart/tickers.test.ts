/*
 * Runs the value and time tickers with options from a real store and compares the labels, then
 * checks the calendar arithmetic and the granularity table beneath them. Expected times are local,
 * and the clock-change cases count on a time zone that shifts on the days named there.
 */
import { expect, test } from 'vitest';
import type { AxisOptions } from './ChartOptions.ts';
import { numericTicker } from './numericTicker.ts';
import { OptionStore } from './OptionStore.ts';
import { Granularity, pickGranularity, timeGranularities } from './timeGranularities.ts';
import { calendarTimes, timeTicker } from './timeTicker.ts';

/**
 * Only the given options are merged in; the label formatter comes from the store's defaults,
 * without which the labels would be empty.
 */
function options(axis: 'x' | 'y', own: AxisOptions) {
  const store = new OptionStore();
  store.merge({ axes: { [axis]: own } });
  return store.ofAxis(axis);
}

// 300 px at 50 per label allow 6 ticks, so 0 to 100 needs steps of at least 16.7 and gets 20. An
// empty range gives a step of 0 and a count that is not a number, which ends as no ticks.
test.each<{ low: number; high: number; pixels: number; own?: AxisOptions; labels: string[] }>([
  { low: 0, high: 100, pixels: 300, labels: ['0', '20', '40', '60', '80', '100'] },
  { low: 12.3, high: 17.9, pixels: 200, labels: ['14', '16'] },
  { low: -0.3, high: 0.3, pixels: 240, labels: ['-0.2', '0', '0.2'] },
  { low: 1, high: 5000, pixels: 300, own: { logscale: true }, labels: ['1', '10', '100', '1000'] },
  { low: 5, high: 5, pixels: 300, labels: [] },
])(
  'a value axis from $low to $high in $pixels px has the ticks $labels',
  ({ low, high, pixels, own, labels }) => {
    const ticks = numericTicker(
      low,
      high,
      pixels,
      options('y', { pixelsPerLabel: 50, ...own }),
      null as never,
    );
    expect(ticks.map(({ label }) => label)).toEqual(labels);
  },
);

test('a time axis has as many labels as fit, at times that people use', () => {
  const from = new Date(2024, 4, 6, 9, 58, 30).getTime();
  const labels = (minutes: number, pixels: number) =>
    timeTicker(
      from,
      from + minutes * 60_000,
      pixels,
      options('x', { pixelsPerLabel: 100 }),
      null as never,
    ).map(({ label }) => label);
  // 7 labels fit into a minute, which makes the step ten seconds. Both ends, 09:58:30 and
  // 09:59:30, are on that grid but left out, as ticks lie strictly between them.
  expect(labels(1, 700)).toEqual(['09:58:40', '09:58:50', '09:59:00', '09:59:10', '09:59:20']);
  expect(labels(60, 700)).toEqual(['10:00', '10:10', '10:20', '10:30', '10:40', '10:50']);
  expect(labels(3 * 24 * 60, 400)).toEqual(['2024-05-07', '2024-05-08', '2024-05-09']);
  // Without any width no granularity fits, and the ticker returns no ticks.
  expect(labels(60, 0)).toEqual([]);
});

const granularity = (field: number, step: number) =>
  timeGranularities.findIndex((entry) => entry.field === field && entry.step === step);

// On 31 March 02:00 is missing, so only 03:00 and 04:00 lie inside; the end, 05:00, doesn't count.
// Six-hour ticks stay at 00:00, 06:00, 12:00 and 18:00 although the 27th of October has 25 hours.
test.each([
  // The clock goes forward on 31 March and back on 27 October.
  {
    name: 'hours',
    index: Granularity.Hourly,
    from: '2024-03-31T01:30',
    to: '2024-03-31T05:00',
    count: 2,
    last: '04:00',
  },
  {
    name: 'six hours',
    index: granularity(3, 6),
    from: '2024-10-26T20:00',
    to: '2024-10-28T01:00',
    count: 5,
    last: '00:00',
  },
  {
    name: 'weeks',
    index: Granularity.Weekly,
    from: '2024-02-27T12:00',
    to: '2024-03-20T00:00',
    count: 3,
    last: '00:00',
  },
  {
    name: 'months',
    index: Granularity.Monthly,
    from: '2024-01-31T00:00',
    to: '2024-05-02T00:00',
    count: 4,
    last: '00:00',
  },
])('$name are counted on the local clock', ({ index, from, to, count, last }) => {
  // A date and time without an offset is parsed as local time.
  const times = calendarTimes(Date.parse(from), Date.parse(to), index).map((time) => new Date(time));
  expect(times).toHaveLength(count);
  expect(times.at(-1)?.toTimeString().slice(0, 5)).toBe(last);
  if (index === Granularity.Weekly) expect(times.every((date) => date.getDay() === 0)).toBe(true);
  if (index === Granularity.Monthly) expect(times.every((date) => date.getDate() === 1)).toBe(true);
});

test('the table of granularities runs from fine to coarse', () => {
  const spacings = timeGranularities.map(({ spacing }) => spacing);
  // pickGranularity takes the first entry that fits, which is the finest only in this order.
  expect(spacings).toEqual(spacings.toSorted((a, b) => a - b));
  expect(pickGranularity(0, 1e15, 100, 100)).toBe(-1);
});
