import { type PointRawValue, PointValueType } from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';

/** A raw value for a write, or why there is none. */
export type RawValueConversion = { raw: Fields<PointRawValue> } | { refusal: string };

const NOT_CONVERTIBLE = { refusal: 'can not be converted' };

/** Accepts what the type holds as it is: a setpoint must reach the plant as the operator gave it, or not at all. */
export function toRawValue(value: unknown, type: PointValueType | null | undefined): RawValueConversion {
  switch (type) {
    case PointValueType.DT_CHAR:
      return { raw: { text: String(value) } };
    case PointValueType.DT_INT2: {
      const int2 = toInteger(value, 16);
      return int2 === null ? NOT_CONVERTIBLE : { raw: { int2: Number(int2) } };
    }
    case PointValueType.DT_INT4: {
      const int4 = toInteger(value, 32);
      return int4 === null ? NOT_CONVERTIBLE : { raw: { int4: Number(int4) } };
    }
    case PointValueType.DT_INT8: {
      const int8 = toInteger(value, 64);
      return int8 === null ? NOT_CONVERTIBLE : { raw: { int8: String(int8) } };
    }
    case PointValueType.DT_REAL:
    case PointValueType.DT_HIST: {
      const real = toNumber(value);
      return real === null || !Number.isFinite(Math.fround(real)) ? NOT_CONVERTIBLE : { raw: { real } };
    }
    case PointValueType.DT_DBLE: {
      const dble = toNumber(value);
      return dble === null ? NOT_CONVERTIBLE : { raw: { dble } };
    }
    case PointValueType.DT_ENUM: {
      const { ordinal, text } = value as { ordinal?: unknown; text?: unknown };
      const number = toInteger(ordinal, 32);
      return number === null
        ? { refusal: 'is not a valid enum' }
        : { raw: { enumeration: { ordinal: Number(number), text: String(text ?? '') } } };
    }
    case PointValueType.DT_TIME:
    case PointValueType.DT_DATETIME:
    case PointValueType.DT_TIMEOFDAY:
      return hasSeconds(value) ? { raw: { timestamp: value } } : NOT_CONVERTIBLE;
    case PointValueType.DT_DELTATIME:
      return hasSeconds(value) ? { raw: { duration: value } } : NOT_CONVERTIBLE;
    default:
      return { refusal: 'has unknown type' };
  }
}

/** Any other record, such as a Date, would reach the plant as 1970. */
function hasSeconds(value: unknown): value is object {
  return typeof value === 'object' && value !== null && 'seconds' in value;
}

function toNumber(value: unknown): number | null {
  switch (typeof value) {
    case 'string':
      if (!/^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i.test(value)) return null;
      break;
    case 'number':
    case 'bigint':
    case 'boolean':
      break;
    default:
      return null;
  }
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

function toInteger(value: unknown, bits: number): bigint | null {
  const number = toNumber(value);
  if (number === null) return null;
  let integer: bigint;
  if (typeof value === 'bigint' || (typeof value === 'string' && /^\s*[+-]?\d+\s*$/.test(value))) {
    integer = BigInt(value);
  } else if (Number.isSafeInteger(number)) {
    integer = BigInt(number);
  } else {
    return null;
  }
  return BigInt.asIntN(bits, integer) === integer ? integer : null;
}
