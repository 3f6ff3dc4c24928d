import dayjs from 'dayjs';
import { dateLocalePattern, toLanguageTag, useDateLocale } from './dateLocale.ts';
import { SorvikTsLocaleStringTable } from './SorvikTsLocaleStringTable.ts';

type PointInTime = Date | number;

export class SorvikTsLocalisedStrings {
  private readonly _stringTable = new SorvikTsLocaleStringTable();

  getStringOrError(key: string): string {
    return this._stringTable.translateString(key);
  }
}

/** Numbers, dates and texts in the operator's culture, which is the browser's until a holder assigns another. */
export class SorvikTsLocalisation {
  private static _instance: SorvikTsLocalisation | undefined;

  /** The operator's name, if a holder knows it. */
  username: string | undefined;

  private _culture = '';
  private _localisedDelimiter = '.';
  private _localisedStrings: SorvikTsLocalisedStrings | undefined;

  constructor() {
    if (SorvikTsLocalisation._instance) {
      throw new Error('Error: Instantiation failed: Use SorvikTsLocalisation.instance instead of new.');
    }
    this.culture = globalThis.navigator?.language || 'en-US';
  }

  static get instance(): SorvikTsLocalisation {
    SorvikTsLocalisation._instance ??= new SorvikTsLocalisation();
    return SorvikTsLocalisation._instance;
  }

  get culture(): string {
    return this._culture;
  }

  /** Also switches the date library's locale, for the whole page. */
  set culture(culture: string) {
    if (culture === this._culture) return;
    this._culture = culture;
    this._localisedDelimiter = decimalSeparator(culture);
    useDateLocale(culture);
  }

  getDecimalSeparator(): string {
    return this._localisedDelimiter;
  }

  /** Patterns write each field with its letter: D, M, Y, H (24 hours), h (12 hours), m, s and A (day period). */
  getLocaleDateFormat(): string {
    return dateLocalePattern('L');
  }

  getLocaleTimeFormat(): string {
    return dateLocalePattern('LTS');
  }

  getLocaleDateTimeFormat(): string {
    return `${this.getLocaleDateFormat()} ${this.getLocaleTimeFormat()}`;
  }

  getLocalisedDateTimeStringFromDate(date: PointInTime): string {
    return dayjs(date).format('L LTS');
  }

  getLocalisedDateStringFromDate(date: PointInTime): string {
    return dayjs(date).format('L');
  }

  getLocalisedTimeStringFromDate(date: PointInTime): string {
    return dayjs(date).format('LTS');
  }

  getLocalisedTimeStringWithSecondsFromDate(date: PointInTime): string {
    return this.getLocalisedTimeStringFromDate(date);
  }

  /** Keeps the day period all the same: without it a 12-hour time would be ambiguous. */
  getLocalisedTimeStringWithSecondsWithoutDayPeriodFromDate(date: PointInTime): string {
    return this.getLocalisedTimeStringFromDate(date);
  }

  /** Shows the seconds all the same; getLocalisedShortTimeStringFromDate leaves them out. */
  getLocalisedTimeStringWithoutSecondsFromDate(date: PointInTime): string {
    return this.getLocalisedTimeStringFromDate(date);
  }

  getLocalisedShortTimeStringFromDate(date: PointInTime): string {
    return dayjs(date).format('LT');
  }

  getLocalisedDayMonthString(date: PointInTime): string {
    return dayjs(date).format('D MMM');
  }

  getLocalisedMonthYearString(date: PointInTime): string {
    return dayjs(date).format('MMM YYYY');
  }

  getLocalisedYearString(date: PointInTime): string {
    return dayjs(date).format('YYYY');
  }

  /** Takes a pattern of the date library. Names of days and months, and "ll" or "LT", follow the culture. */
  formatDate(date: PointInTime, pattern: string): string {
    return dayjs(date).format(pattern);
  }

  /** A form that spreadsheets of every culture import as a date. */
  getLocalisedExcelDateTimeStringFromDate(date: PointInTime): string {
    return dayjs(date).format('YYYY-MM-DD HH:mm:ss');
  }

  parseLocaleFloat(text: string): number {
    return parseLocaleFloat(text, this._localisedDelimiter);
  }

  toLocaleFloat(value: number | null | undefined): string {
    return value == null ? '' : String(value).replace('.', this._localisedDelimiter);
  }

  async getLocalisedStrings(): Promise<SorvikTsLocalisedStrings> {
    return this.getLocalisedStringsSync();
  }

  getLocalisedStringsSync(): SorvikTsLocalisedStrings {
    this._localisedStrings ??= new SorvikTsLocalisedStrings();
    return this._localisedStrings;
  }
}

function decimalSeparator(culture: string): string {
  const parts = new Intl.NumberFormat(toLanguageTag(culture)).formatToParts(1.1);
  return parts.find((part) => part.type === 'decimal')?.value ?? '.';
}

/** Reads the number at the start of what is left without units and grouping. */
function parseLocaleFloat(text: string, separator: string): number {
  const end = text.indexOf(separator);
  // A point groups digits only where the separator follows; "1.5" is one and a half in every culture.
  const number =
    separator === '.' || end < 0 ? text : `${text.slice(0, end).replaceAll('.', '')}.${text.slice(end + 1)}`;
  const plain = number.replaceAll('\u2212', '-').trim();
  // What toLocaleFloat writes of very large and very small numbers
  if (/^-?[\d.]+e[+-]?\d+$/i.test(plain)) return Number(plain);
  return Number.parseFloat(plain.replace(/[^\d.-]/g, ''));
}
