import { DataTypes } from '#core/utils/DataTypes.ts';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { toNumber } from './readNumber.ts';

export interface ValueFormat {
  dataType: number;
  /** Decimals; null for the usual number of them. */
  precision: number | null;
  durationFormat: number;
  timeFormatMSec: boolean;
  decimalSeparator: string;
}

export const DEFAULT_PRECISION = 2;

/** The text of a value in its presentation type; `name` is what the server calls the value of an enumeration. */
export function formatValue(value: unknown, name: string | null, format: ValueFormat): string {
  const { dataType } = format;
  if (
    name &&
    (dataType === DataTypes.PRESENTATION_TYPE_STATE_DESCRIPTOR ||
      dataType === DataTypes.PRESENTATION_TYPE_ACRONYM)
  ) {
    return name;
  }
  if (value == null || value === '') return '';
  switch (dataType) {
    case DataTypes.PRESENTATION_TYPE_NUMERIC:
      return formatNumber(value, format);
    case DataTypes.PRESENTATION_TYPE_DATETIME:
      return formatTime(value, (date) => `${dateFormat().format(date)} ${timeFormat().format(date)}`);
    case DataTypes.PRESENTATION_TYPE_DATE:
      return formatTime(value, (date) => dateFormat().format(date));
    case DataTypes.PRESENTATION_TYPE_TIME:
      return formatTime(value, (date) => timeFormat().format(date));
    case DataTypes.PRESENTATION_TYPE_DURATION:
      return (
        DateTimeUtils.getDurationString(value, format.durationFormat, format.timeFormatMSec, true, 'd') ?? ''
      );
    default:
      return String(value);
  }
}

function formatNumber(value: unknown, { precision, decimalSeparator }: ValueFormat): string {
  const number = toNumber(value);
  // A text in place of a number says what is wrong with it.
  if (Number.isNaN(number)) return String(typeof value === 'string' ? value : number);
  if (!Number.isFinite(number)) return number > 0 ? '+INF' : '-INF';
  const decimals = Math.min(Math.max((precision ?? DEFAULT_PRECISION) || 0, 0), 100);
  // Rounded to the nearest number, a long integer would end in other digits.
  const isLongInteger = typeof value === 'string' && /^-?\d{16,}$/.test(value);
  const text = isLongInteger ? value + (0).toFixed(decimals).slice(1) : number.toFixed(decimals);
  return text.replace('.', decimalSeparator);
}

function formatTime(value: unknown, format: (date: Date) => string): string {
  const date = DateTimeUtils.fileTimeToUtcDate(value);
  return date ? format(date) : '';
}

let dates: Intl.DateTimeFormat | undefined;
let times: Intl.DateTimeFormat | undefined;

function dateFormat(): Intl.DateTimeFormat {
  dates ??= new Intl.DateTimeFormat(undefined, { timeZone: 'UTC' });
  return dates;
}

function timeFormat(): Intl.DateTimeFormat {
  times ??= new Intl.DateTimeFormat(undefined, { timeStyle: 'medium', hourCycle: 'h23', timeZone: 'UTC' });
  return times;
}
