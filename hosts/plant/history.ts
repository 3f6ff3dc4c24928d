import {
  HistorySampleMode,
  type PointHistoryRequest,
  type PointHistoryResponse,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { Parameter } from './Parameter.ts';
import type { Plant } from './Plant.ts';
import { rawValue } from './pointValues.ts';

const MAX_SAMPLES = 10_000;

/** Samples at whole multiples of the interval up to now, oldest first, so that separate requests fit together. */
export function readHistory(
  plant: Plant,
  { endDatetime, sampleSize, interval, sampleMode, pointParams }: PointHistoryRequest,
): Fields<PointHistoryResponse> {
  const step = Math.max(1, Math.round(interval / 1000));
  const newest = Math.floor(Math.min(endDatetime || plant.now(), plant.now()) / step) * step;
  const count = Math.min(sampleSize || 1, MAX_SAMPLES);
  const time = Array.from({ length: count }, (_, index) => newest - (count - 1 - index) * step);
  const average = sampleMode === HistorySampleMode.SAMPLE_MODE_AVERAGE;
  return {
    times: { time, bias: time.map((seconds) => new Date(seconds * 1000).getTimezoneOffset()) },
    values: pointParams.map(({ pointName, parameterName }) => {
      const found = plant.find(pointName, parameterName);
      if (typeof found === 'number') return {};
      return {
        valueType: found.type,
        value: time.map((end) => (average ? meanValue(found, end, step) : rawValue(found, end))),
        quality: time.map(() => ({ rawData: found.quality })),
      };
    }),
  };
}

/** The mean of ten values over the interval that ends here; what isn't a real number has none. */
function meanValue(parameter: Parameter, end: number, step: number): ReturnType<typeof rawValue> {
  const latest = rawValue(parameter, end);
  if (latest.dble == null) return latest;
  let sum = 0;
  for (let part = 0; part < 10; part++) sum += Number(parameter.valueAt(end - (part * step) / 10));
  return { dble: sum / 10 };
}
