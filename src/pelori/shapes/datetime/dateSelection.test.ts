/*
 * Checks the date arithmetic behind the selection dialog: the calendar grid of a month, the times
 * of a day, the reading of values and the placing of a dialog beside its field. The days of 23 and
 * 25 hours exist only where the clocks change on those dates, as in Central Europe.
 */
import { expect, test } from 'vitest';
import { calendarOf, readDateTime, timesOf } from './dateSelection.ts';
import { placeBeside } from './placeBeside.ts';

test.each([
  { name: 'begins on a Friday', month: '2026-05', leading: 5, count: 42 },
  { name: 'ends on a Saturday', month: '2026-01', leading: 4, count: 35 },
  { name: 'fills four weeks', month: '2026-02', leading: 0, count: 28 },
])('a month that $name', ({ month, leading, count }) => {
  const days = calendarOf(new Date(`${month}-15T12:00`));
  expect(days.length).toBe(7 + count);
  // One extra week comes first, so the 1st stands at 7 + leading: index 12 for May 2026, whose 5 +
  // 31 days round up to six weeks, or 42.
  expect(days[7 + leading]).toEqual(new Date(`${month}-01T00:00`));
  expect(days.map((day) => day.getDay())).toEqual(days.map((_, index) => index % 7));
});

test.each([
  { name: 'usual', day: '2026-03-28', hours: 24 },
  { name: 'short', day: '2026-03-29', hours: 23 },
  { name: 'long', day: '2026-10-25', hours: 25 },
])('a $name day has all its times and none of the next', ({ day, hours }) => {
  const times = timesOf(new Date(`${day}T10:07`), 900);
  // At 900 seconds a step, the short day has 92 entries and the long one 100.
  expect(times).toHaveLength(4 * hours);
  expect(times[0]).toEqual(new Date(`${day}T00:00`));
  expect(times.at(-1)).toEqual(new Date(`${day}T23:45`));
});

test('a value is a wall-clock time or seconds', () => {
  // Noon UTC stands for noon on the wall clock, so the expected date has no Z.
  const noon = BigInt(Date.parse('2026-07-01T12:00Z') + 11_644_473_600_000) * 10_000n;
  const fileTime = { high: Number(noon >> 32n), low: Number(noon & 0xffffffffn) };
  expect(readDateTime(fileTime)).toEqual(new Date('2026-07-01T12:00'));
  expect(readDateTime(0)).toEqual(new Date('1970-01-01T00:00Z'));
  expect(readDateTime('60')).toEqual(new Date('1970-01-01T00:01Z'));
  for (const missing of [null, Number.NaN, '', 'soon', { high: 0, low: 0 }])
    expect(readDateTime(missing)).toBeNull();
});

const field = (left: number, top: number) => ({ left, top, width: 100, height: 30 });
test.each([
  { name: 'below, at its right edge', field: field(500, 100), at: [300, 134] },
  { name: 'below, at its left edge', field: field(100, 100), at: [100, 134] },
  { name: 'above', field: field(500, 560), at: [300, 256] },
  { name: 'above, at its left edge', field: field(100, 560), at: [100, 256] },
  { name: 'inside, where most can be seen', field: field(500, 290), at: [300, 0] },
  { name: 'at the lower end, where it is too high', field: field(500, 100), height: 700, at: [300, -100] },
])('a dialog opens $name', ({ field, height = 300, at: [left, top] }) => {
  // A field at 500 ends at 600, so a dialog 300 wide starts at 300; for the field at 100 that
  // would give -100, hence the left edge.
  const viewport = { left: 0, top: 0, width: 800, height: 600 };
  expect(placeBeside(field, { left: 0, top: 0, width: 300, height }, viewport)).toEqual({ left, top });
});
