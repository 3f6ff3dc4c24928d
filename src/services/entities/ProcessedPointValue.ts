import {
  type Duration,
  type PointRawValue,
  type PointValue,
  PointValueFields,
  PointValueType,
  type Timestamp,
} from '#services/wire/generated/PointData.js';

const VALUE_AND_TYPE = PointValueFields.FIELD_VALUE | PointValueFields.FIELD_TYPE;
const ALL_FIELDS = ~0;

/** What a raw value holds for its type; a 64-bit integer is a decimal text, an enumeration its ordinal. */
export type PlainPointValue = string | number | Timestamp | Duration | null;

/** The current value of one point parameter; until a first value arrives, everything but its id is null. */
export class ProcessedPointValue {
  quality: number | null = null;
  status: number | null = null;
  type: PointValueType | null = null;
  value: PlainPointValue = null;
  rawValue: PointRawValue | null = null;
  rangeLo: number | null = null;
  rangeHi: number | null = null;
  units: string | null = null;
  alarmState: number | null = null;

  constructor(readonly itemId: string) {}

  /** A value that was read as a whole, whatever its field mask says. */
  static from(value: PointValue): ProcessedPointValue {
    const point = new ProcessedPointValue(value.itemId);
    point.take(value, ALL_FIELDS);
    return point;
  }

  static convertRawPointValue(raw: PointRawValue | null, type: PointValueType): PlainPointValue {
    if (!raw) return null;
    switch (type) {
      case PointValueType.DT_CHAR:
        return raw.text ?? null;
      case PointValueType.DT_INT2:
        return raw.int2 ?? null;
      case PointValueType.DT_INT4:
        return raw.int4 ?? null;
      case PointValueType.DT_INT8:
        return raw.int8 ?? null;
      case PointValueType.DT_REAL:
      case PointValueType.DT_HIST:
        return raw.real ?? null;
      case PointValueType.DT_DBLE:
        return raw.dble ?? null;
      case PointValueType.DT_ENUM:
        return raw.enumeration?.ordinal ?? null;
      case PointValueType.DT_TIME:
      case PointValueType.DT_DATETIME:
      case PointValueType.DT_TIMEOFDAY:
        return raw.timestamp ?? null;
      case PointValueType.DT_DELTATIME:
        return raw.duration ?? null;
      default:
        return null;
    }
  }

  /** Takes over what the update's field mask marks. */
  merge(update: PointValue): void {
    this.take(update, update.fields);
  }

  private take(update: PointValue, fields: number): void {
    if (fields & PointValueFields.FIELD_STATUS) this.status = update.status;
    if (fields & PointValueFields.FIELD_QUALITY) this.quality = update.quality?.rawData ?? null;
    // A value means nothing without its type, and a type nothing without a value.
    if ((fields & VALUE_AND_TYPE) === VALUE_AND_TYPE) {
      this.type = update.type;
      this.value = ProcessedPointValue.convertRawPointValue(update.value, update.type);
      this.rawValue = update.value;
    }
    if (fields & PointValueFields.FIELD_RANGE_LO) this.rangeLo = update.rangeLo;
    if (fields & PointValueFields.FIELD_RANGE_HI) this.rangeHi = update.rangeHi;
    if (fields & PointValueFields.FIELD_UNITS) this.units = update.units;
    if (fields & PointValueFields.FIELD_ALARM_STATE) this.alarmState = update.alarmState;
  }
}
