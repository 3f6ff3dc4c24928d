/*
 * Checks that typed times of day are understood in the operator's locale, with fixed examples,
 * refused texts and the strings that the localisation itself writes. The culture belongs to a
 * shared instance, so each test sets its own and the initial one is put back at the end.
 */
import { afterAll, expect, test } from 'vitest';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { parseTimeOfDay } from './parseTimeOfDay.ts';

const localisation = SorvikTsLocalisation.instance;
const { culture } = localisation;
afterAll(() => {
  localisation.culture = culture;
});

// Times are expected as hours with fractions: 14:30:36 is 14 + 0.5 + 0.01. In "930p" the hour
// takes only the 9, which leaves two digits for the minutes, and "p" is enough to mean 21.
test.each([
  [
    'en-US',
    { '2:30 PM': 14.5, '2 pm': 14, '2:30': 2.5, '14:30': 14.5, '12 am': 0, '12:00 p.m.': 12, '930p': 21.5 },
  ],
  ['de-DE', { '14:30': 14.5, '14:30:36': 14.51, 1430: 14.5, '14.30': 14.5, ' 9 ': 9, '00:00': 0 }],
  ['fr-CA', { '14 h 30': 14.5, '12 h 30': 12.5, '8h30': 8.5 }],
])('%s reads times of day', (name, times) => {
  localisation.culture = name;
  const read = Object.keys(times).map((text) => {
    const time = parseTimeOfDay(text);
    return [text, time && time.hours + time.minutes / 60 + time.seconds / 3600];
  });
  expect(Object.fromEntries(read)).toEqual(times);
});

// In "14:30 am" the hour is above 12, so 14 is the only candidate, and its "pm" does not begin
// with "am".
test.each(['', 'noon', '25:00', '12:60', '14:5', '14:30:60', '-5', '14 apples', '14:30 am', '123456'])(
  '"%s" is no time',
  (text) => {
    localisation.culture = 'en-US';
    expect(parseTimeOfDay(text)).toBeNull();
  },
);

test.each(['en-US', 'en-GB', 'de', 'fr', 'fr-CA', 'es', 'bg', 'ja', 'zh-TW', 'ko', 'ar', 'hi', 'fi'])(
  'what %s shows can be typed',
  (name) => {
    localisation.culture = name;
    for (let hours = 0; hours < 24; hours++) {
      const text = localisation.getLocalisedShortTimeStringFromDate(new Date(2024, 0, 1, hours, 5));
      expect(parseTimeOfDay(text), text).toMatchObject({ hours, minutes: 5 });
    }
  },
);
