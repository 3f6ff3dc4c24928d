/**
 * Converts between milliseconds since 1970 and the dates of the trend data object, which are OLE automation dates: days
 * since 1899-12-30, both in UTC.
 */
export class DateTimeUtils {
  static readonly millisecondsInADay = 86400000;
  static readonly daysBetween_01_01_1900_and_01_01_1970 = 25567;

  /** To the nearest millisecond. */
  static variantTimeToJsTime(vtime: number): number {
    return Math.round((vtime - VARIANT_TIME_OF_1970) * DateTimeUtils.millisecondsInADay);
  }

  static jsTimeToVariantTime(jstime: number): number {
    return jstime / DateTimeUtils.millisecondsInADay + VARIANT_TIME_OF_1970;
  }
}

/** 1900-01-01 is day 2. */
const VARIANT_TIME_OF_1970 = DateTimeUtils.daysBetween_01_01_1900_and_01_01_1970 + 2;
