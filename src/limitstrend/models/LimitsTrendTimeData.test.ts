import { beforeEach, expect, test, vi } from 'vitest';
import { createLimitsTrend } from '#hosts/trend/limitsTrendFixture.ts';
import { recordSignals } from '#hosts/trend/TrendChartDouble.ts';
import { AxisRangeEditingPositionEnum, TrendPersistTypeEnum } from './LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from './LimitsTrendDataModel.ts';
import type { LimitsTrendTimeData } from './LimitsTrendTimeData.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

let model: LimitsTrendDataModel;
let time: LimitsTrendTimeData;

beforeEach(() => {
  ({ model } = createLimitsTrend());
  time = model.timeData;
});

test.each([
  [0, '0 sec', '0 sec'],
  [500, '0 sec', '0.5 sec'],
  [MINUTE - 1, '59 sec', '60 sec'],
  [100 * SECOND, '1 min', '1.7 min'],
  [90 * MINUTE, '1 hour', '1.5 hour'],
  [DAY, '24 hour', '1 day'],
  [28 * DAY, '672 hour', '4 week'],
  // The server's month has 30 1/3 days and its year 364.
  [91 * DAY, '2184 hour', '3 month'],
  [365 * DAY, '8760 hour', '1 year'],
])('%d ms read as an interval "%s" and as a period "%s"', (value, interval, period) => {
  expect(time.stringifySampleIntervalValue(value, false)).toBe(interval);
  expect(time.stringifyPeriodValue(value)).toBe(period);
});

test('the server offers intervals, of which the current one is told by its averaging too', () => {
  expect(time.getSampleIntervalLabel()).toBe('*0 sec');
  const raised = recordSignals(time, 'sampleInterval');
  time.setAvailableSampleIntervals([5000, 60000, 60000, 0, 1, true, 7]);
  expect(time.getAvailableIntervals()).toEqual([
    { label: '5 sec', value: 5000, isAverage: false },
    { label: '1 min avg', value: 60000, isAverage: true },
    { label: '1 min', value: 60000, isAverage: false },
  ]);
  const labels = [true, false, false].map((averaged) => {
    time.setSampleInterval(60000, averaged);
    return time.getSampleIntervalLabel();
  });
  time.setSampleInterval(120000, true);
  expect([...labels, time.getSampleIntervalLabel()]).toEqual(['1 min avg', '1 min', '1 min', '*2 min avg']);
  expect(raised).toHaveLength(3);
});

test('a period is chosen by its place in the list, or given', () => {
  time.setAvailablePeriods(['custom', '1h', '8h', 3600, '3600', 28800]);
  expect(time.getAvailablePeriods().map(({ label }) => label)).toEqual(['1 hour', '1 hour', '8 hour']);
  const look = () => ({
    id: time.getPeriodId(),
    label: time.getPeriodLabel(),
    isCustom: time.isCustomPeriod(),
  });
  expect(look()).toEqual({ id: 0, label: '', isCustom: true });
  expect(() => time.setPeriod(2)).toThrow('Right date must be set');

  time.rightDate = Date.parse('2024-10-27T12:00+01:00');
  const cases: [id: number, period: number | null, changed: boolean, label: string, isCustom: boolean][] = [
    [2, null, true, '8 hour', false],
    [2, 5, false, '8 hour', false],
    [0, null, false, '8 hour', false],
    [3, 5, false, '8 hour', false],
    // The clocks are set back within it, which doesn't shorten the window.
    [0, DAY, true, '1 day', true],
    [0, HOUR, true, '1 hour', false],
  ];
  for (const [id, period, changed, label, isCustom] of cases) {
    expect(time.setPeriod(id, period)).toBe(changed);
    expect(look()).toMatchObject({ label, isCustom });
  }
  expect(time.getPeriodId()).toBe(0);
});

test('a live window between two samples stays live until it passes the next one', () => {
  vi.spyOn(model.dataCache, 'getDateRange').mockReturnValue([0, 8 * HOUR]);
  time.setSampleInterval(HOUR, false);
  time.setDateWindow(null, 8 * HOUR + 11 * MINUTE, DAY);
  time.period = MINUTE;
  expect(time.realtime).toBe(true);
  time.rightDate = 10 * HOUR;
  expect(time.realtime).toBe(false);
});

test('samples are counted at both ends of a range', () => {
  time.dateWindow = [0, HOUR];
  expect(time.getNumberOfSamples()).toBe(0);
  time.setSampleInterval(5000, false);
  expect(time.getNumberOfSamples()).toBe(721);
  expect(time.getNumberOfSamples([0, 4999])).toBe(1);
  expect(time.getNumberOfSamples([null, 4999])).toBe(0);
  expect(time.getNumberOfSamples(null)).toBe(0);
});

test('a trend kept as a parameter saves its period, not its place in time', () => {
  time.dateWindow = [0, HOUR];
  time.realtime = false;
  time.timeEditPosition = AxisRangeEditingPositionEnum.Left;
  const own = { sampleInterval: 0, averagedSamples: false, timeEditPosition: 1 };
  expect(time.saveConfiguration()).toMatchObject({ realtime: false, defaultDateWindow: [0, HOUR], ...own });
  model.persistType = TrendPersistTypeEnum.InTrendParam;
  expect(time.saveConfiguration()).toEqual({ period: HOUR, ...own });
  expect(time.getTimeEditPositionLabel()).toBe('left time selection');
});
