import { DateTimeUtils as CoreDateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { DateTimeUtils as TrendDateTimeUtils } from '#limitstrend/models/DateTimeUtils.ts';

export class DateTimeUtils extends TrendDateTimeUtils {
  static readonly millisecondsInAMinute = 60000;
  static readonly millisecondsInASecond = 1000;
  static readonly daysInAWeek = 7;

  static readonly fileTimeToJsDate = CoreDateTimeUtils.fileTimeToJsDate;

  /** UTC minus local time at present, in milliseconds. */
  static getTimeZoneOffset(): number {
    return new Date().getTimezoneOffset() * DateTimeUtils.millisecondsInAMinute;
  }
}
