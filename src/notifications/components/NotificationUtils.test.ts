import { afterEach, expect, test, vi } from 'vitest';
import { NotificationUtils } from './NotificationUtils.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['2021-03-05T13:07:45Z', '5 Mar 2021 1:07PM'],
  ['2021-12-31T23:59:59Z', '31 Dec 2021 11:59PM'],
  ['2021-01-01T00:05:00Z', '1 Jan 2021 12:05AM'],
  ['2021-03-05T12:30:00Z', '5 Mar 2021 12:30PM'],
])('%s reads %s', (time, text) => {
  expect(NotificationUtils.getTimeString(new Date(time))).toBe(text);
});

test("numbers and times follow the operator's language, times stay in UTC", () => {
  const time = new Date('2021-03-05T23:07:45Z');
  vi.stubGlobal('navigator', { language: 'en-GB' });
  expect(NotificationUtils.getAssetDateTimeString(time)).toBe('5 Mar 2021 23:07:45');
  vi.stubGlobal('navigator', { language: 'de-DE' });
  expect([1234.5, 0, -0.125].map(NotificationUtils.getNumberString)).toEqual(['1.234,50', '0,00', '-0,13']);
});
