/** The halves of a count of 100 ns, since the start of 1601 for a point in time. A negative half is read unsigned. */
export interface FileTime {
  high: number;
  low: number;
}

const MILLISECONDS_FROM_1601_TO_1970 = 11644473600000;
const MILLISECONDS_IN_A_DAY = 86_400_000;
const DAYS_BETWEEN_1900_AND_1970 = 25567;
/** 1900-01-01 is day 2. */
const VARIANT_TIME_OF_1970 = DAYS_BETWEEN_1900_AND_1970 + 2;

/**
 * Converts the times of the server, which are FILETIMEs, and those of the station's data objects: "variant times", days
 * since 1899-12-30, in UTC.
 */
export class DateTimeUtils {
  static readonly millisecondsInADay = MILLISECONDS_IN_A_DAY;
  static readonly millisecondsInAMinute = 60_000;
  static readonly millisecondsInASecond = 1000;
  static readonly daysInAWeek = 7;
  static readonly daysBetween_01_01_1900_and_01_01_1970 = DAYS_BETWEEN_1900_AND_1970;

  /** UTC minus local time at present, in milliseconds. */
  static getTimeZoneOffset(): number {
    return new Date().getTimezoneOffset() * DateTimeUtils.millisecondsInAMinute;
  }

  /** To the nearest millisecond. */
  static variantTimeToJsTime(variantTime: number): number {
    return Math.round((variantTime - VARIANT_TIME_OF_1970) * MILLISECONDS_IN_A_DAY);
  }

  static jsTimeToVariantTime(milliseconds: number): number {
    return milliseconds / MILLISECONDS_IN_A_DAY + VARIANT_TIME_OF_1970;
  }

  /** The day of one date with the time of day of another; null unless both are dates. */
  static combine(date: unknown, time: unknown): Date | null {
    if (!isDate(date) || !isDate(time)) return null;
    const combined = new Date(date);
    combined.setHours(time.getHours(), time.getMinutes(), time.getSeconds(), time.getMilliseconds());
    return combined;
  }

  /** The date whose UTC reading is the FILETIME's: the server sends wall-clock times. */
  static fileTimeToUtcDate(filetime: unknown): Date | null {
    if (!isFileTime(filetime) || (filetime.high === 0 && filetime.low === 0)) return null;
    return new Date(toMilliseconds(filetime) - MILLISECONDS_FROM_1601_TO_1970);
  }

  /** The date that reads in local time as the FILETIME reads in UTC. */
  static fileTimeToJsDate(filetime: unknown): Date | null {
    const utc = DateTimeUtils.fileTimeToUtcDate(filetime);
    if (!utc) return null;
    return new Date(
      utc.getUTCFullYear(),
      utc.getUTCMonth(),
      utc.getUTCDate(),
      utc.getUTCHours(),
      utc.getUTCMinutes(),
      utc.getUTCSeconds(),
      utc.getUTCMilliseconds(),
    );
  }

  /**
   * The text of a duration; null unless the value is one. Formats: 0 the locale's time of day, 1 HH:MM:SS.mmm,
   * 2 HH:MM:SS, 3 HH:MM, 4 HH.
   */
  static getDurationString(
    value: unknown,
    durationFormat: number,
    timeFormatMSec: boolean,
    showDays: boolean,
    dayMarker: string,
  ): string | null {
    if (!isFileTime(value)) return null;
    const duration = toMilliseconds(value);
    let days = Math.floor(duration / 86_400_000);
    let hours = Math.floor(duration / 3_600_000) % 24;
    // Exactly one day and one minute reads 24:01, without a day count; a time of day has no hour 24
    if (duration === 86_460_000 && durationFormat !== 0) [days, hours] = [0, 24];

    const two = (count: number) => String(count).padStart(2, '0');
    const hh = two(hours);
    const mm = two(Math.floor(duration / 60_000) % 60);
    const ss = two(Math.floor(duration / 1000) % 60);
    const mmm = String(duration % 1000).padStart(3, '0');
    const formats = [
      () => localeTime(duration) + (timeFormatMSec ? `.${mmm}` : ''),
      () => `${hh}:${mm}:${ss}.${mmm}`,
      () => `${hh}:${mm}:${ss}`,
      () => `${hh}:${mm}`,
      () => hh,
    ];
    const time = formats[durationFormat]?.() ?? '';
    return days > 0 ? `${String(days).padStart(4)}${showDays ? dayMarker : ''} ${time}` : time;
  }
}

function isDate(value: unknown): value is Date {
  return value instanceof Date && !Number.isNaN(value.getTime());
}

function isFileTime(value: unknown): value is FileTime {
  const halves = value as Partial<FileTime> | null | undefined;
  return halves?.high != null && halves.low != null;
}

/** Whole milliseconds; the count itself needs more bits than a number holds exactly. */
function toMilliseconds({ high, low }: FileTime): number {
  return Number(((BigInt(high >>> 0) << 32n) | BigInt(low >>> 0)) / 10_000n);
}

let timeOfDay: Intl.DateTimeFormat | undefined;

function localeTime(milliseconds: number): string {
  timeOfDay ??= new Intl.DateTimeFormat(undefined, {
    timeStyle: 'medium',
    hourCycle: 'h23',
    timeZone: 'UTC',
  });
  return timeOfDay.format(milliseconds);
}
