import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { Constants } from '#pelori/page/Constants.ts';

/** A date-time parameter's value: a FILETIME of the wall clock, or the seconds since 1970 that operators write. */
export function readDateTime(value: unknown): Date | null {
  const seconds = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  if (typeof seconds !== 'number') return DateTimeUtils.fileTimeToJsDate(value);
  const date = new Date(seconds * DateTimeUtils.millisecondsInASecond);
  return Number.isNaN(date.getTime()) ? null : date;
}

export function startOfDay(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate());
}

/** The days of the weeks that a month touches, from Sundays to Saturdays, after one more week. */
export function calendarOf(month: Date): Date[] {
  const [year, index] = [month.getFullYear(), month.getMonth()];
  const leading = new Date(year, index, 1).getDay();
  const weeks = Math.ceil((leading + new Date(year, index + 1, 0).getDate()) / 7);
  return Array.from({ length: 7 * (weeks + 1) }, (_, day) => new Date(year, index, day - leading - 6));
}

/**
 * The times of a day at equal steps. The day ends where the next begins: when the clocks change it has more hours or
 * fewer.
 */
export function timesOf(day: Date, stepSeconds: number): Date[] {
  const step = stepSeconds * Constants.MILLSEC_IN_SEC;
  const start = startOfDay(day).getTime();
  const end = new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1).getTime();
  return Array.from(
    { length: Math.ceil((end - start) / step) },
    (_, index) => new Date(start + index * step),
  );
}
