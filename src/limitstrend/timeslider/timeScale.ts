import dayjs, { type ManipulateType } from 'dayjs';

/** In milliseconds since 1970. */
export type TimeRange = readonly [start: number, end: number];

const SECOND = 1000;
const DAY = 86_400_000;
const MONTH = 30.436875 * DAY;

const UNITS: readonly [unit: ManipulateType, length: number][] = [
  ['year', 12 * MONTH],
  ['month', MONTH],
  ['day', DAY],
  ['hour', 3_600_000],
  ['minute', 60_000],
  ['second', SECOND],
];

/** Part of the window that one step moves it by. */
const STEPS_IN_WINDOW = 12;

/** On both sides, by half its length unless told otherwise. */
export function widen([start, end]: TimeRange, by = (end - start) / 2): TimeRange {
  return [start - by, end + by];
}

/** The scale with the window in it, shortened around the window where that would cover less than its smallest share. */
export function fitScale([from, to]: TimeRange, [start, end]: TimeRange, smallestShare: number): TimeRange {
  const low = Math.min(start, from);
  const high = Math.max(end, to);
  const length = (to - from) / smallestShare;
  if (high - low <= length) return [low, high];
  const place = (from - low) / (high - low - (to - from));
  const newStart = from - place * (length - (to - from));
  return [newStart, newStart + length];
}

/** A twelfth of a window, in whole units of the calendar, but at least a second. */
export function stepOf([from, to]: TimeRange): [count: number, unit: ManipulateType] {
  const part = Math.max((to - from) / STEPS_IN_WINDOW, SECOND);
  // A month begins with its 31st day.
  const step = part < DAY ? part : Math.floor(part / DAY) * DAY;
  const [unit, length] = UNITS.find(([, length]) => step >= length) ?? ['second', SECOND];
  return [Math.floor(step / length), unit];
}

export function addTo(time: number, count: number, unit: ManipulateType): number {
  return dayjs(time).add(count, unit).valueOf();
}

/** A pattern of the date library, as fine as a scale of this length needs. */
export function labelPattern([start, end]: TimeRange): 'LTS' | 'll LT' | 'll' {
  const days = (end - start) / DAY;
  if (days >= 31) return 'll';
  return days >= 1 ? 'll LT' : 'LTS';
}
