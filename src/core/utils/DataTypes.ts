/** How a point parameter wants its value presented. */
export class DataTypes {
  /**
   * The numbers have gaps, so they can't serve as positions in a list.
   */
  static readonly PRESENTATION_TYPE_NUMERIC = 0;
  static readonly PRESENTATION_TYPE_STATE_DESCRIPTOR = 1;
  static readonly PRESENTATION_TYPE_ACRONYM = 2;
  static readonly PRESENTATION_TYPE_TIME = 8;
  static readonly PRESENTATION_TYPE_DATE = 9;
  static readonly PRESENTATION_TYPE_DATETIME = 10;
  static readonly PRESENTATION_TYPE_TEXT = 12;
  static readonly PRESENTATION_TYPE_DURATION = 14;

  /**
   * These number the same kinds differently: a date is 9 as a presentation type and 1 as a format.
   * Pass one through `getDateTimeFormat` instead of using it as the other.
   */
  static readonly DTFORMAT_DATETIME = 0;
  static readonly DTFORMAT_DATE = 1;
  static readonly DTFORMAT_TIME = 2;
  static readonly DTFORMAT_DURATION = 3;
  static readonly DTFORMAT_NONE = 4;

  static readonly STYLE_NUMERIC = 'kyv.alpha.numeric';
  static readonly STYLE_READWRITE = 'kyv.alpha.readwrite';

  /**
   * A duration, 14, gives format 3. Numbers, texts, state descriptors, acronyms and unknown types
   * give `DTFORMAT_NONE`, which is 4 and not 0, since 0 is a format of its own.
   */
  static getDateTimeFormat(presentationType: number): number {
    switch (presentationType) {
      case DataTypes.PRESENTATION_TYPE_DATETIME:
        return DataTypes.DTFORMAT_DATETIME;
      case DataTypes.PRESENTATION_TYPE_TIME:
        return DataTypes.DTFORMAT_TIME;
      case DataTypes.PRESENTATION_TYPE_DATE:
        return DataTypes.DTFORMAT_DATE;
      case DataTypes.PRESENTATION_TYPE_DURATION:
        return DataTypes.DTFORMAT_DURATION;
      default:
        return DataTypes.DTFORMAT_NONE;
    }
  }
}
