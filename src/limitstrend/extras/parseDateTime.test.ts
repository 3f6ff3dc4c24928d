import { afterAll, describe, expect, test } from 'vitest';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { parseDateTime } from './parseDateTime.ts';

const localisation = SorvikTsLocalisation.instance;
const { culture } = localisation;
afterAll(() => {
  localisation.culture = culture;
});

const write = (time: number) => localisation.getLocalisedDateTimeStringFromDate(time);
const format = () =>
  localisation
    .getLocaleDateTimeFormat()
    .replaceAll('D', 'd')
    .replaceAll('Y', 'y')
    .replaceAll('H', 'h')
    .replaceAll('A', 'tt');

test.each(['en-US', 'en-GB', 'de-DE', 'fr-CA', 'ja-JP', 'ko-KR', 'zh-TW', 'hu-HU', 'ar-EG'])(
  'reads what %s writes',
  (tag) => {
    localisation.culture = tag;
    for (const hour of [0, 3, 12, 21]) {
      const time = new Date(2025, 3, 5, hour, 7, 9).getTime();
      expect(parseDateTime(write(time), format(), write), write(time)).toBe(time);
    }
  },
);

describe('as an operator types', () => {
  test.each([
    ['5.4.25 14:30', new Date(2025, 3, 5, 14, 30)],
    ['05.04.2025', new Date(2025, 3, 5)],
    ['31.02.2025 10:00', null],
    ['05.04.2025 25:00', null],
    ['gestern', null],
    ['', null],
  ])('%s', (text, date) => {
    localisation.culture = 'de-DE';
    expect(parseDateTime(text, format(), write)).toBe(date?.getTime() ?? null);
  });
});
