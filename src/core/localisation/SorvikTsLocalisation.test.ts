/*
 * Checks how dates, times, numbers and names are written and read in several cultures. The tests
 * share the one SorvikTsLocalisation instance, and its culture stays set from one test to the
 * next, so each test that depends on a culture assigns it first.
 */
import { expect, test } from 'vitest';
import { SorvikTsLocalisation } from './SorvikTsLocalisation.ts';

const localisation = SorvikTsLocalisation.instance;
/**
 * Months count from zero, so this is 5 March, 14:07:09 local time. Single digits reveal padding,
 * and the afternoon hour tells 12-hour from 24-hour clocks.
 */
const afternoon = new Date(2024, 2, 5, 14, 7, 9);

test.each([
  {
    culture: 'en-US',
    dateTime: '03/05/2024 2:07:09 PM',
    shortTime: '2:07 PM',
    month: '5 Mar|Mar 2024',
    pattern: 'MM/DD/YYYY h:mm:ss A',
  },
  {
    culture: 'en-GB',
    dateTime: '05/03/2024 14:07:09',
    shortTime: '14:07',
    month: '5 Mar|Mar 2024',
    pattern: 'DD/MM/YYYY HH:mm:ss',
  },
  {
    culture: 'de-DE',
    dateTime: '05.03.2024 14:07:09',
    shortTime: '14:07',
    month: '5 März|März 2024',
    pattern: 'DD.MM.YYYY HH:mm:ss',
  },
  {
    culture: 'pt-BR',
    dateTime: '05/03/2024 14:07:09',
    shortTime: '14:07',
    month: '5 mar.|mar. 2024',
    pattern: 'DD/MM/YYYY HH:mm:ss',
  },
])('writes dates and times for $culture', ({ culture, dateTime, shortTime, month, pattern }) => {
  localisation.culture = culture;
  expect(localisation.getLocalisedDateTimeStringFromDate(afternoon)).toBe(dateTime);
  // Despite its name the method keeps the seconds, so the expected text is all that follows the
  // first blank: "2:07:09 PM" for en-US.
  expect(localisation.getLocalisedTimeStringWithoutSecondsFromDate(afternoon)).toBe(
    dateTime.slice(dateTime.indexOf(' ') + 1),
  );
  // Passes milliseconds where the other calls pass a Date, which covers both kinds of PointInTime.
  expect(localisation.getLocalisedShortTimeStringFromDate(afternoon.getTime())).toBe(shortTime);
  expect(
    `${localisation.getLocalisedDayMonthString(afternoon)}|${localisation.getLocalisedMonthYearString(afternoon)}`,
  ).toBe(month);
  expect(localisation.getLocaleDateTimeFormat()).toBe(pattern);
  expect(localisation.getLocalisedExcelDateTimeStringFromDate(afternoon)).toBe('2024-03-05 14:07:09');
});

test.each([
  { culture: 'cs', month: '5 bře|bře 2024', weekdays: 'ne po út st čt pá so' },
  { culture: 'fi', month: '5 maalis|maalis 2024', weekdays: 'su ma ti ke to pe la' },
  { culture: 'bg', month: '5 март|март 2024', weekdays: 'нд пн вт ср чт пт сб' },
  { culture: 'ja', month: '5 3月|3月 2024', weekdays: '日 月 火 水 木 金 土' },
  { culture: 'en-GB', month: '5 Mar|Mar 2024', weekdays: 'Su Mo Tu We Th Fr Sa' },
  { culture: 'vi', month: '5 thg 3|thg 3 2024', weekdays: 'CN Thứ 2 Thứ 3 Thứ 4 Thứ 5 Thứ 6 Thứ 7' },
  { culture: 'ar', month: '5 مارس|مارس 2024', weekdays: 'الأح الاث الثل الأر الخم الجم السب' },
])('months and weekdays have names that differ in $culture', ({ culture, month, weekdays }) => {
  localisation.culture = culture;
  expect(
    `${localisation.getLocalisedDayMonthString(afternoon)}|${localisation.getLocalisedMonthYearString(afternoon)}`,
  ).toBe(month);
  // 1 September 2024 was a Sunday, so the list runs from Sunday to Saturday. "dd" gives the
  // shortest beginnings that differ, of at least two letters: the Vietnamese "Thứ 2" to "Thứ 7"
  // need five characters.
  const days = Array.from({ length: 7 }, (_, day) =>
    localisation.formatDate(new Date(2024, 8, 1 + day), 'dd'),
  );
  expect(days.join(' ')).toBe(weekdays);
});

// In de-DE, "1.234.567,8" loses the points before its comma, but "1.5" has no comma and keeps its
// point as the decimal one. "2,5e+21" must be recognised as an exponent before letters are
// stripped, or it would read as 2.521. "1.2.3" ends at its second point.
test.each([
  { culture: 'en-US', text: '1,234.5', number: 1234.5 },
  { culture: 'en-US', text: '-12.5 kg', number: -12.5 },
  { culture: 'en-US', text: '1.2.3', number: 1.2 },
  { culture: 'en-US', text: '1e-7', number: 1e-7 },
  { culture: 'en-US', text: 'off', number: Number.NaN },
  { culture: 'en-US', text: '', number: Number.NaN },
  { culture: 'de-DE', text: '1234,5', number: 1234.5 },
  { culture: 'de-DE', text: '1.234.567,8', number: 1234567.8 },
  { culture: 'de-DE', text: '1.5', number: 1.5 },
  { culture: 'de-DE', text: '2,5e+21', number: 2.5e21 },
  { culture: 'de-DE', text: '-0,5 °C', number: -0.5 },
  { culture: 'sv-SE', text: '−12,5', number: -12.5 },
])('reads $text as $number in $culture', ({ culture, text, number }) => {
  localisation.culture = culture;
  // toBe compares with Object.is, so an expected NaN matches a NaN.
  expect(localisation.parseLocaleFloat(text)).toBe(number);
});

// 1e-7 has no point to replace, so both cultures write it alike.
test.each([
  { number: 1234.5, english: '1234.5', german: '1234,5' },
  { number: 0, english: '0', german: '0' },
  { number: 1e-7, english: '1e-7', german: '1e-7' },
  { number: null, english: '', german: '' },
])('writes $number as $english and $german', ({ number, english, german }) => {
  localisation.culture = 'en-US';
  expect(localisation.toLocaleFloat(number)).toBe(english);
  localisation.culture = 'de-DE';
  expect(localisation.toLocaleFloat(number)).toBe(german);
});

test('exists once, and hands out one object of localised strings after the caller has finished', async () => {
  // This throws only because the instance was already created at the top of the file.
  expect(() => new SorvikTsLocalisation()).toThrow('Use SorvikTsLocalisation.instance instead of new.');
  const strings = localisation.getLocalisedStrings();
  expect(strings).toBeInstanceOf(Promise);
  // Both ways must return the identical object, not merely an equal one.
  expect(await strings).toBe(localisation.getLocalisedStringsSync());
});
