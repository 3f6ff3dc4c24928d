const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const YEAR = 365.2425 * DAY;

/** The parts of a date from coarsest to finest, as `new Date` takes them. */
export const DateField = {
  Year: 0,
  Month: 1,
  Day: 2,
  Hour: 3,
  Minute: 4,
  Second: 5,
  Millisecond: 6,
} as const;
export type DateField = (typeof DateField)[keyof typeof DateField];

export interface TimeGranularity {
  /** Ticks stand where this part of the date is a multiple of the step; weekly ones on Sundays. */
  field: DateField;
  step: number;
  /** Distance of two ticks in milliseconds; from two hours up it varies, and this is its mean. */
  spacing: number;
}

const of = (field: DateField, unit: number, ...steps: number[]): TimeGranularity[] =>
  steps.map((step) => ({ field, step, spacing: step * unit }));

/** How finely a time axis can be divided, finest first. */
export const timeGranularities: readonly TimeGranularity[] = [
  ...of(DateField.Millisecond, 1, 1, 2, 5, 10, 20, 50, 100, 200, 500),
  ...of(DateField.Second, SECOND, 1, 2, 5, 10, 15, 30),
  ...of(DateField.Minute, MINUTE, 1, 2, 5, 10, 15, 30),
  ...of(DateField.Hour, HOUR, 1, 2, 3, 6, 12),
  ...of(DateField.Day, DAY, 1, 7),
  ...of(DateField.Month, YEAR / 12, 1, 3, 6),
  ...of(DateField.Year, YEAR, 1, 2, 5, 10, 20, 50, 100),
];

const indexOf = (field: DateField, step = 1) =>
  timeGranularities.findIndex((entry) => entry.field === field && entry.step === step);

/** Indexes of the granularities at which time labels change their form. */
export const Granularity = {
  Minutely: indexOf(DateField.Minute),
  Hourly: indexOf(DateField.Hour),
  Daily: indexOf(DateField.Day),
  Weekly: indexOf(DateField.Day, 7),
  Monthly: indexOf(DateField.Month),
  Decadal: indexOf(DateField.Year, 10),
} as const;

/** The finest granularity whose labels fit, -1 when none does. */
export function pickGranularity(from: number, to: number, pixels: number, pixelsPerLabel: number): number {
  return timeGranularities.findIndex(({ spacing }) => ((to - from) / spacing) * pixelsPerLabel <= pixels);
}
