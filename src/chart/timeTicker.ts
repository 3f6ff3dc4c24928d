import type { AxisLabelFormatter, Ticker } from './ChartOptions.ts';
import { dateTimeString } from './formats.ts';
import { DateField, Granularity, pickGranularity, timeGranularities } from './timeGranularities.ts';

/** The calendar's times strictly between two others, in local time or UTC. */
export function calendarTimes(from: number, to: number, granularity: number, utc = false): number[] {
  const { field, step, spacing } = timeGranularities[granularity] as (typeof timeGranularities)[number];
  const [fields, weekday] = splitDate(from, utc);
  fields[field] -= granularity === Granularity.Weekly ? weekday : fields[field] % step;
  fields.fill(0, field + 1);
  if (field < DateField.Day) fields[DateField.Day] = 1;

  const times: number[] = [];
  for (let time = joinDate(fields, utc); time < to; ) {
    // A clock change moves the hours off a grid of two or more.
    const isOnGrid = field !== DateField.Hour || splitDate(time, utc)[0][field] % step === 0;
    if (time > from && isOnGrid) times.push(time);
    fields[field] += step;
    time = granularity <= Granularity.Hourly ? time + spacing : joinDate(fields, utc);
  }
  return times;
}

/** Ticks at the calendar's times. */
export const timeTicker: Ticker = (from, to, pixels, options, chart) => {
  const granularity = pickGranularity(from, to, pixels, options('pixelsPerLabel') ?? 0);
  if (granularity < 0) return [];
  return calendarTimes(from, to, granularity, options('labelsUTC') ?? false).map((v) => ({
    v,
    label: options('axisLabelFormatter')?.(v, granularity, options, chart) ?? '',
  }));
};

export const timeLabel: AxisLabelFormatter = (time, granularity) => {
  const [date, timeOfDay] = dateTimeString(time).split(' ') as [string, string];
  if (granularity >= Granularity.Daily) return date;
  return granularity >= Granularity.Minutely ? timeOfDay.slice(0, -3) : timeOfDay;
};

type DateFields = [
  year: number,
  month: number,
  day: number,
  hour: number,
  minute: number,
  second: number,
  millisecond: number,
];

/** The fields of a date and its day of the week, Sunday being 0. */
function splitDate(time: number, utc: boolean): [fields: DateFields, weekday: number] {
  // Shifted by its offset, a local time reads the same in UTC.
  const date = new Date(utc ? time : time - new Date(time).getTimezoneOffset() * 60_000);
  const fields: DateFields = [
    date.getUTCFullYear(),
    date.getUTCMonth(),
    date.getUTCDate(),
    date.getUTCHours(),
    date.getUTCMinutes(),
    date.getUTCSeconds(),
    date.getUTCMilliseconds(),
  ];
  return [fields, date.getUTCDay()];
}

/** Fields beyond their range carry over into the next coarser one. */
function joinDate(fields: DateFields, utc: boolean): number {
  return utc ? Date.UTC(...fields) : new Date(...fields).getTime();
}
