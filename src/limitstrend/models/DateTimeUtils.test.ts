import { expect, test } from 'vitest';
import { DateTimeUtils } from './DateTimeUtils.ts';

test.each([
  { date: 25569, time: '1970-01-01T00:00Z' },
  { date: 0, time: '1899-12-30T00:00Z' },
  { date: 3.25, time: '1900-01-02T06:00Z' },
  { date: -1.25, time: '1899-12-28T18:00Z' },
  // The station's clock may have changed that night, but the date stays in UTC.
  { date: 45382.0625, time: '2024-03-31T01:30Z' },
])('OLE date $date is $time', ({ date, time }) => {
  expect(DateTimeUtils.variantTimeToJsTime(date)).toBe(Date.parse(time));
  expect(DateTimeUtils.jsTimeToVariantTime(Date.parse(time))).toBe(date);
});

test('a time survives the way there and back to the millisecond', () => {
  const step = 86_400_000 * 97 + 12_345_677;
  for (let time = Date.UTC(1753, 0); time < Date.UTC(2080, 0); time += step) {
    const date = DateTimeUtils.jsTimeToVariantTime(time);
    expect(DateTimeUtils.variantTimeToJsTime(date)).toBe(time);
  }
});
