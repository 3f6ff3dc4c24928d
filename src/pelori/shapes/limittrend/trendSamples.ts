import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { type PlainPointValue, ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import { type HistoryValues, PointValueType } from '#services/wire/generated/PointData.js';

const { DT_DBLE, DT_REAL, DT_INT2, DT_INT4, DT_INT8, DT_ENUM } = PointValueType;
const PLOTTED_TYPES: ReadonlySet<number> = new Set([DT_DBLE, DT_REAL, DT_INT2, DT_INT4, DT_INT8, DT_ENUM]);

/** The values of a plot, newest first; null where there is none that may be drawn. */
export function valuesOf({ valueType, value, quality }: HistoryValues, count: number): (number | null)[] {
  return Array.from({ length: count }, (_, index) => {
    const entry = count - 1 - index;
    const word = quality.length === count ? quality[entry]?.rawData : null;
    if (word == null || !IpsQualityUtils.isGood(word) || !PLOTTED_TYPES.has(valueType)) return null;
    const plain = ProcessedPointValue.convertRawPointValue(value[entry] ?? null, valueType);
    return plain == null ? null : Number(plain);
  });
}

/** The value that the legend shows; null for a bad or failed one, since nothing there tells a number's quality. */
export function currentValueOf({ type, value, status, quality }: ProcessedPointValue): PlainPointValue {
  if (value == null || status || (quality != null && !IpsQualityUtils.isGood(quality))) return null;
  return type === DT_INT8 ? Number(value) : value;
}
