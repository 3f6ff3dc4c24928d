import { beforeEach, describe, expect, test } from 'vitest';
import { createTrend, recordSignals, type TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import type { TimeData } from './TimeData.ts';

const HOUR = 3_600_000;
const T = Date.UTC(2024, 6, 1, 12);
const SIGNALS = ['dateWindow', 'visibleDateWindow', 'realtime'];

let time: TimeData;
let chart: TrendChartDouble;
let raised: unknown[][];

beforeEach(() => {
  const trend = createTrend();
  ({ chart } = trend);
  trend.model.start();
  time = trend.model.timeData;
  raised = recordSignals(time, ...SIGNALS);
});

test.each([
  {
    name: 'both ends',
    change: () => time.setDateWindow(T - HOUR, T + HOUR, 5),
    window: [T - HOUR, T + HOUR],
  },
  { name: 'the left end', change: () => (time.leftDate = T), window: [T, T + 2 * HOUR] },
  { name: 'the right end', change: () => (time.rightDate = T), window: [T - 2 * HOUR, T] },
  { name: 'the period', change: () => (time.period = HOUR), window: [T - HOUR, T] },
  { name: 'right end and period', change: () => time.setDateWindow(null, T, HOUR), window: [T - HOUR, T] },
])('a window is completed from $name', ({ change, window }) => {
  time.dateWindow = [T - 2 * HOUR, T];
  change();
  expect(time.dateWindow).toEqual(window);
  expect(chart.options.dateWindow).toEqual(window);
});

test.each([
  { name: 'spring', right: '2024-03-31T12:00+02:00', left: '2024-03-30T11:00+01:00' },
  { name: 'autumn', right: '2024-10-27T12:00+01:00', left: '2024-10-26T13:00+02:00' },
])('a day is 24 hours when the clocks change in $name', ({ right, left }) => {
  time.rightDate = Date.parse(right);
  time.period = 24 * HOUR;
  expect(time.leftDate).toBe(Date.parse(left));
  expect(time.centerDate).toBe(Date.parse(right) - 12 * HOUR);
  const next = Date.parse(right) + HOUR;
  time.updateDateWindowFromData([[time.leftDate], [next]]);
  expect(time).toMatchObject({ rightDate: next, period: 24 * HOUR });
});

test('a period needs a right date, and a date that is none is refused', () => {
  expect(() => (time.period = HOUR)).toThrow('Right date must be set before calling this function.');
  expect(() => (time.rightDate = Number.NaN)).toThrow(RangeError);
  expect(time).toMatchObject({ dateWindow: [null, null], realtime: true });
  expect(raised).toEqual([]);
});

describe('real time', () => {
  test('data move the window forward only, and not while paused', () => {
    const follow = (...times: (number | null)[]) => {
      time.updateDateWindowFromData(times.map((at) => [at]));
      return time.dateWindow;
    };
    expect(follow(T)).toEqual([null, null]);
    expect(follow(T, T + HOUR)).toEqual([T, T + HOUR]);
    expect(follow(T, T + 2 * HOUR)).toEqual([T + HOUR, T + 2 * HOUR]);
    expect(follow(T, T + HOUR)).toEqual([T + HOUR, T + 2 * HOUR]);
    expect(follow(T, null)).toEqual([T + HOUR, T + 2 * HOUR]);
    time.realtime = false;
    expect(follow(T, T + 3 * HOUR)).toEqual([T + HOUR, T + 2 * HOUR]);
  });

  test('moving back pauses, which is announced after the window', () => {
    time.dateWindow = [T, T + HOUR];
    raised.length = 0;
    time.rightDate = T;
    time.rightDate = T;
    expect(raised).toEqual([
      ['dateWindow', true, true, false],
      ['visibleDateWindow', T - HOUR, T],
      ['realtime', false],
    ]);
  });

  test.each([
    { gesture: 'zoomed', axis: 'x', mark: 'zoomed', realtime: false },
    { gesture: 'zoomed', axis: 'y', mark: 'zoomed', realtime: true },
    { gesture: 'panned', axis: 'x', mark: 'panned', realtime: false },
    { gesture: 'zoomed', axis: 'x', mark: 'panned', realtime: true },
  ] as const)('after "$gesture", $mark along $axis: $realtime', ({ gesture, axis, mark, realtime }) => {
    const { model, chart: other } = createTrend();
    other[mark].add(axis);
    model.traceCanvas.signalChanged(gesture, [T, T + HOUR], []);
    expect(model.timeData.realtime).toBe(realtime);
  });
});

test.each([
  { name: 'leads on', isLive: true },
  { name: 'leaves a paused trend where it was', isLive: false },
])('the way back from a zoom $name', ({ isLive }) => {
  const { model, chart: other } = createTrend();
  model.timeData.realtime = isLive;
  const after = (gesture: string) => {
    model.traceCanvas.signalChanged(gesture, [T, T + HOUR], []);
    return model.timeData.realtime;
  };
  other.zoomed.add('x');
  expect(after('zoomed')).toBe(false);
  other.zoomed.clear();
  expect(after('panned')).toBe(false);
  expect(after('zoomed')).toBe(isLive);
});

test.each([
  { name: 'back to its newest sample', to: T + HOUR, realtime: true },
  { name: 'a little beyond it', to: T + 1.5 * HOUR, realtime: true },
  { name: 'past all samples', to: T + 3 * HOUR, realtime: false },
  { name: 'not quite back', to: T + HOUR - 1, realtime: false },
  { name: 'within a zoom', to: T + HOUR, isZoomed: true, realtime: false },
])('a trend that is panned $name is live: $realtime', ({ to, realtime, isZoomed = false }) => {
  const { model, chart: other } = createTrend();
  const { timeData, traceCanvas } = model;
  model.start();
  const panTo = (right: number) => {
    timeData.dateWindow = [right - HOUR, right];
    other.panned.add('x');
    traceCanvas.pan(timeData.dateWindow, []);
    return timeData.realtime;
  };
  model.updateData([[T], [T + HOUR / 2]]);
  timeData.period = HOUR;
  expect(panTo(T)).toBe(false);
  model.updateData([[T], [T + HOUR]]);
  expect(timeData, 'late samples change nothing').toMatchObject({ realtime: false, rightDate: T });
  if (isZoomed) other.zoomed.add('x');
  expect(panTo(to)).toBe(realtime);
});

test('the zoomed window counts while the chart is zoomed', () => {
  time.dateWindow = [T, T + HOUR];
  time.zoomedDateWindow = [T + 1, T + 3];
  expect(time).toMatchObject({ visibleDateWindow: [T, T + HOUR], visiblePeriod: HOUR });
  chart.zoomed.add('x');
  expect(time).toMatchObject({ visibleDateWindow: [T + 1, T + 3], visiblePeriod: 2 });
});

test('suppressed events change the window silently', () => {
  time.suppressEventsAndRedraws(true);
  time.dateWindow = [T, T + HOUR];
  time.zoomedDateWindow = [T, T + 1];
  time.suppressEventsAndRedraws(false);
  expect(raised).toEqual([['visibleDateWindow', T, T + 1]]);
  expect(time.period).toBe(HOUR);
});

test.each([
  { realtime: true, zoom: [null, null], saved: { realtime: true, period: HOUR } },
  {
    realtime: false,
    zoom: [null, null],
    saved: { realtime: false, defaultDateWindow: [T, T + HOUR], zoomedDateWindow: [null, null] },
  },
  { realtime: false, zoom: [T, T + HOUR], saved: { realtime: false, defaultDateWindow: [T, T + HOUR] } },
])('the saved record of real time $realtime, zoomed to $zoom', ({ realtime, zoom, saved }) => {
  time.dateWindow = [T, T + HOUR];
  time.zoomedDateWindow = zoom as [number, number];
  time.realtime = realtime;
  expect(time.saveConfiguration()).toEqual(saved);
});
