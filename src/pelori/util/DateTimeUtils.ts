import { DateTimeUtils as CoreDateTimeUtils } from '#core/utils/DateTimeUtils.ts';

/** Variant times are OLE Automation dates: days since 1899-12-30, without a time zone. */
export class DateTimeUtils {
  static readonly millisecondsInADay = 86400000;
  static readonly millisecondsInAMinute = 60000;
  static readonly millisecondsInASecond = 1000;
  static readonly daysInAWeek = 7;
  static readonly daysBetween_01_01_1900_and_01_01_1970 = 25567;

  static readonly fileTimeToJsDate = CoreDateTimeUtils.fileTimeToJsDate;

  static variantTimeToJsTime(vtime: number): number {
    return Math.round((vtime - VARIANT_TIME_OF_1970) * DateTimeUtils.millisecondsInADay);
  }

  static jsTimeToVariantTime(jstime: number): number {
    return jstime / DateTimeUtils.millisecondsInADay + VARIANT_TIME_OF_1970;
  }

  /** UTC minus local time at present, in milliseconds. */
  static getTimeZoneOffset(): number {
    return new Date().getTimezoneOffset() * DateTimeUtils.millisecondsInAMinute;
  }
}

const VARIANT_TIME_OF_1970 = DateTimeUtils.daysBetween_01_01_1900_and_01_01_1970 + 2;
