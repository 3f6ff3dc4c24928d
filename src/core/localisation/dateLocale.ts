import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat.js';

/**
 * Switches the date library, for the whole page, to a culture. Its names and patterns are the browser's own, so that
 * no culture falls back to English formats: 03/04 must not read as March where it means April.
 */
export function useDateLocale(culture: string): void {
  const tag = toLanguageTag(culture);
  const names = (options: Intl.DateTimeFormatOptions, dates: Date[]): string[] =>
    dates.map(dateFormat(tag, options).format);
  const parts = (
    options: Intl.DateTimeFormatOptions,
    type: Intl.DateTimeFormatPartTypes,
    dates: Date[],
  ): string[] => {
    const format = dateFormat(tag, options);
    return dates.map((date) => format.formatToParts(date).find((part) => part.type === type)?.value ?? '');
  };
  const months = Array.from({ length: 12 }, (_, month) => new Date(2024, month, 1));
  const weekdays = Array.from({ length: 7 }, (_, day) => new Date(2024, 8, 1 + day));
  const hours = Array.from({ length: 24 }, (_, hour) => new Date(2024, 0, 1, hour));
  const dayPeriods = parts({ timeStyle: 'short' }, 'dayPeriod', hours);
  const monthNames = names({ month: 'long' }, months);
  const weekdayNames = names({ weekday: 'short' }, weekdays);
  // Some cultures have no short names: they write the month of a date, or even alone, as a number.
  const shortMonthNames = [
    parts({ day: 'numeric', month: 'short' }, 'month', months),
    names({ month: 'short' }, months),
  ].find((list) => !list.some((name) => /^\d+$/.test(name)));

  const formats: Record<string, string> = {
    L: pattern(tag, { day: '2-digit', month: '2-digit', year: 'numeric' }),
    ll: pattern(tag, { day: 'numeric', month: 'short', year: 'numeric' }),
    LT: pattern(tag, { timeStyle: 'short' }),
    LTS: pattern(tag, { timeStyle: 'medium' }),
  };

  dayjs.extend(localizedFormat);
  const locale = {
    name: tag,
    months: monthNames,
    monthsShort: shortMonthNames ?? monthNames,
    weekdays: names({ weekday: 'long' }, weekdays),
    weekdaysShort: weekdayNames,
    weekdaysMin: beginningsOf(weekdayNames),
    ordinal: String,
    formats,
    meridiem: (hour: number) => dayPeriods[hour] ?? '',
  };
  dayjs.locale(locale as unknown as ILocale);
}

/** The current locale's numeric date or time of day, spelled out field by field. */
export function dateLocalePattern(name: 'L' | 'LTS'): string {
  return dayjs.Ls[dayjs.locale()]?.formats[name] ?? '';
}

/** A tag that the browser's own formats accept; English for one that is none. */
export function toLanguageTag(culture: string): string {
  try {
    return Intl.getCanonicalLocales(culture.replaceAll('_', '-'))[0] ?? 'en';
  } catch {
    return 'en';
  }
}

function dateFormat(tag: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  return new Intl.DateTimeFormat(tag, { ...options, calendar: 'gregory', numberingSystem: 'latn' });
}

/** As few letters of each name as tell them all apart, and at least two. */
function beginningsOf(names: string[]): string[] {
  const lengths = Array.from(
    { length: Math.max(...names.map(({ length }) => length)) },
    (_, index) => index + 2,
  );
  const length = lengths.find(
    (end) => new Set(names.map((name) => name.slice(0, end))).size === names.length,
  );
  return names.map((name) => name.slice(0, length));
}

/** Each field as its letter, repeated for its width; words between them in brackets. */
function pattern(tag: string, options: Intl.DateTimeFormatOptions): string {
  // Every field of this date has one digit, so that a second one shows that the culture pads it
  const sample = dateFormat(tag, options).formatToParts(new Date(2024, 2, 5, 4, 7, 9));
  const letters: Partial<Record<Intl.DateTimeFormatPartTypes, string>> = {
    day: 'D',
    month: 'M',
    year: 'Y',
    hour: sample.some((part) => part.type === 'dayPeriod') ? 'h' : 'H',
    minute: 'm',
    second: 's',
  };
  return sample
    .map(({ type, value }) => {
      if (type === 'dayPeriod') return 'A';
      const letter = letters[type];
      if (!letter) return value.replace(/\s/g, ' ').replace(/\p{L}+/gu, '[$&]');
      return letter.repeat(/^\d+$/.test(value) ? value.length : 3);
    })
    .join('');
}
