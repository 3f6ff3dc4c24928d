/*
 * Checks the conversions between the station's forms of time and JavaScript dates, and the texts
 * of durations. `fileTime` and `at` build the input: a count of 100-nanosecond steps, split into
 * two halves of 32 bits. Some expectations are in local time and others in UTC, so the cases have
 * to hold in whatever time zone the tests run.
 */
import { describe, expect, test } from 'vitest';
import { DateTimeUtils, type FileTime } from './DateTimeUtils.ts';

function fileTime(milliseconds: number): FileTime {
  // Counted as a BigInt, because today's dates give counts above 2 ** 53, where a number loses
  // single steps.
  const count = BigInt(milliseconds) * 10_000n;
  // `| 0` makes the lower half signed, so it is negative whenever its top bit is set, and the code
  // under test has to cope with that.
  return { high: Number(count >> 32n), low: Number(count & 0xffffffffn) | 0 };
}

/**
 * Moves the start of the count from 1970 to 1601: one second into 1601 becomes 1000 ms.
 */
const at = (utc: string) => fileTime(Date.parse(utc) + 11644473600000);

describe('fileTimeToJsDate', () => {
  test.each([
    '1601-01-01T00:00:01.000',
    '1970-01-01T00:00:00.000',
    '2024-01-15T23:59:59.999',
    // Daylight saving time starts at 2 and ends at 3 o'clock
    '2024-03-31T00:30:00.000',
    '2024-03-31T01:30:00.000',
    '2024-03-31T03:30:00.000',
    '2024-10-27T01:30:00.000',
    '2024-10-27T02:30:00.000',
    '2024-10-27T03:30:00.000',
    '2090-07-01T00:00:00.000',
  ])('%s reads the same in local time', (reading) => {
    // The file time is built with a Z, the expected date without one, which JavaScript reads as
    // local time. The clock reading has to stay the same, not the moment.
    expect(DateTimeUtils.fileTimeToJsDate(at(`${reading}Z`))).toEqual(new Date(reading));
  });

  test('only both halves make a time, and zero is none', () => {
    for (const value of [null, undefined, 5, 'text', {}, { high: 1 }, { high: 0, low: 0 }]) {
      expect(DateTimeUtils.fileTimeToJsDate(value)).toBeNull();
    }
    // One step is 100 ns, too short for a millisecond, but it isn't zero and so still makes a
    // date.
    expect(DateTimeUtils.fileTimeToJsDate({ high: 0, low: 1 })).toEqual(new Date(1601, 0, 1));
  });
});

describe('getDurationString', () => {
  const MINUTE = 60_000;
  const DAY = 1440 * MINUTE;
  // 123 minutes are 2:03 hours and 4567 ms are 4.567 seconds, hence 1d 02:03:04.567.
  const long = DAY + 123 * MINUTE + 4567;

  // The days are filled up to four places, and five digits simply take more room. In format 2 a
  // day and a minute reads 24:01:00, while an exact day keeps its day count. The unknown format 9
  // leaves the days alone.
  test.each([
    { duration: long, format: 0, text: '   1d 02:03:04.567' },
    { duration: long, format: 1, text: '   1d 02:03:04.567' },
    { duration: long, format: 2, text: '   1d 02:03:04' },
    { duration: long, format: 3, text: '   1d 02:03' },
    { duration: long, format: 4, text: '   1d 02' },
    { duration: 0, format: 2, text: '00:00:00' },
    { duration: DAY, format: 2, text: '   1d 00:00:00' },
    { duration: DAY + MINUTE, format: 2, text: '24:01:00' },
    { duration: DAY + MINUTE, format: 0, text: '   1d 00:01:00.000' },
    { duration: 12 * DAY + 5000, format: 2, text: '  12d 00:00:05' },
    { duration: 12345 * DAY, format: 3, text: '12345d 00:00' },
    { duration: long, format: 9, text: '   1d ' },
  ])('$duration ms in format $format', ({ duration, format, text }) => {
    expect(DateTimeUtils.getDurationString(fileTime(duration), format, true, true, 'd')).toBe(text);
  });

  test('days stay apart from the hours without a marker', () => {
    expect(DateTimeUtils.getDurationString(fileTime(long), 2, false, false, 'd')).toBe('   1 02:03:04');
  });

  test('a value that is no duration has no text', () => {
    expect(DateTimeUtils.getDurationString({ high: 0 }, 2, true, true, 'd')).toBeNull();
  });
});

test('combine joins a day and a time of day', () => {
  const day = new Date(2024, 2, 31, 23, 59);
  const time = new Date(1970, 0, 1, 4, 5, 6, 7);
  expect(DateTimeUtils.combine(day, time)).toEqual(new Date(2024, 2, 31, 4, 5, 6, 7));
  // The day that was passed in must not be changed on the way.
  expect(day.getHours()).toBe(23);
  for (const other of [undefined, 5, '2024-03-31', new Date(Number.NaN)]) {
    expect(DateTimeUtils.combine(day, other)).toBeNull();
    expect(DateTimeUtils.combine(other, time)).toBeNull();
  }
});

// Days are counted from 1899-12-30, with the time of day as a fraction: 0.0625 of a day is 1:30.
// Below zero the count simply runs backwards, so -1.25 is 30 hours earlier.
test.each([
  { date: 25569, time: '1970-01-01T00:00Z' },
  { date: 0, time: '1899-12-30T00:00Z' },
  { date: 3.25, time: '1900-01-02T06:00Z' },
  { date: -1.25, time: '1899-12-28T18:00Z' },
  // The station's clock may have changed that night, but the date stays in UTC.
  { date: 45382.0625, time: '2024-03-31T01:30Z' },
])('variant time $date is $time', ({ date, time }) => {
  expect(DateTimeUtils.variantTimeToJsTime(date)).toBe(Date.parse(time));
  expect(DateTimeUtils.jsTimeToVariantTime(Date.parse(time))).toBe(date);
});

test('a time survives the way there and back to the millisecond', () => {
  // 97 days and an odd number of milliseconds, so that each round meets another time of day. Most
  // such fractions of a day have no exact binary form, and the way back has to round them to the
  // right millisecond.
  const step = 86_400_000 * 97 + 12_345_677;
  for (let time = Date.UTC(1753, 0); time < Date.UTC(2080, 0); time += step) {
    const date = DateTimeUtils.jsTimeToVariantTime(time);
    expect(DateTimeUtils.variantTimeToJsTime(date)).toBe(time);
  }
});
