import { ErrorState, PointValueType } from '#services/wire/generated/PointData.js';
import { signalLevel } from './signalLevel.ts';

export type Value = number | string;

export interface ParameterContent {
  label: string;
  units: string;
  low: number;
  high: number;
}

/** One value of a point, with its past. */
export abstract class Parameter {
  /** What the value is in the bytes of a reply, and in the JSON text of a table. */
  abstract readonly type: PointValueType;
  abstract readonly typeName: string;
  /** OPC quality good; its security bits make the value read-only. */
  readonly quality: number = 0x2c0;
  /** The texts of an enumeration, by their ordinals. */
  readonly texts: readonly string[] = [];

  constructor(
    readonly point: string,
    readonly name: string,
    readonly content: ParameterContent,
  ) {}

  abstract valueAt(seconds: number): Value;

  write(_value: unknown, _seconds: number): ErrorState {
    return ErrorState.READ_ONLY;
  }
}

/** Quality words of the measurements that don't work: sensor failure, uncertain, out of service. */
const FAULTS: Readonly<Record<string, number>> = { Well03: 0x210, Well07: 0x240, Well011: 0x21c };
const SENSOR_FAILURE = 0x210;

/** A measurement: moves slowly within its range, a thousandth of it at a time. */
export class Signal extends Parameter {
  readonly type = PointValueType.DT_DBLE;
  readonly typeName = 'real8';
  override readonly quality: number = FAULTS[this.point] ?? 0x2c0;

  valueAt(seconds: number): number {
    if (this.quality === SENSOR_FAILURE) return Number.NaN;
    const { low, high } = this.content;
    const steps = Math.round(1000 * signalLevel(`${this.point}.${this.name}`, seconds));
    return Number((low + ((high - low) * steps) / 1000).toPrecision(9));
  }
}

/** A text that never changes. */
export class Label extends Parameter {
  readonly type = PointValueType.DT_CHAR;
  readonly typeName = 'string';

  constructor(
    point: string,
    name: string,
    content: ParameterContent,
    private readonly text: string,
  ) {
    super(point, name, content);
  }

  valueAt(_seconds: number): string {
    return this.text;
  }
}

/** When the equipment was last asked for its values: each full minute. */
export class LastScan extends Label {
  override valueAt(seconds: number): string {
    const time = new Date(seconds * 1000);
    return `${time.toLocaleDateString('en', { dateStyle: 'medium' })} ${time.toLocaleTimeString('en', { timeStyle: 'short' })}`;
  }
}

export interface SettingContent extends ParameterContent {
  type: PointValueType;
  typeName: string;
  initial: Value;
  texts?: readonly string[];
}

/** Seconds until the plant shows a written value, the second that has begun included. */
const RESPONSE_TIME = 2;

/** What operators may write. */
export class Setting extends Parameter {
  readonly type: PointValueType;
  readonly typeName: string;
  override readonly quality = 0x3c0;
  override readonly texts: readonly string[];
  private readonly written: { since: number; value: Value }[];

  constructor(point: string, name: string, content: SettingContent) {
    super(point, name, content);
    this.type = content.type;
    this.typeName = content.typeName;
    this.texts = content.texts ?? [];
    this.written = [{ since: 0, value: content.initial }];
  }

  valueAt(seconds: number): Value {
    return this.written.findLast(({ since }) => since <= seconds)?.value ?? Number.NaN;
  }

  override write(value: unknown, seconds: number): ErrorState {
    const { low, high } = this.content;
    const since = seconds + RESPONSE_TIME;
    if (this.type === PointValueType.DT_CHAR) {
      this.written.push({ since, value: String(value) });
      return ErrorState.VALID_STATE;
    }
    if (typeof value !== 'number' || Number.isNaN(value)) return ErrorState.DATA_NOT_CONVERTIBLE;
    if (value < low || value > high) return ErrorState.RANGE_ERROR;
    this.written.push({ since, value });
    return ErrorState.VALID_STATE;
  }
}
