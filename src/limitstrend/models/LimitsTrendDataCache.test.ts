import { beforeEach, describe, expect, test } from 'vitest';
import {
  createLimitsTrend,
  type LimitsTrendLoggerDouble,
  plotRecord,
} from '#hosts/trend/limitsTrendFixture.ts';
import { recordSignals, type TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { maxDataSamplesInCache } from './LimitsTrendConstants.ts';
import type { LimitsTrendDataCache } from './LimitsTrendDataCache.ts';
import type { LimitsTrendDataModel } from './LimitsTrendDataModel.ts';
import type { RuntimeDataPacket, RuntimeValue } from './runtimeData.ts';

const [HISTORY, RESET, ALARMS, CURRENT, REALTIME] = [1, 2, 4, 64, 128];
const SECOND = 1000;

let model: LimitsTrendDataModel;
let chart: TrendChartDouble;
let logger: LimitsTrendLoggerDouble;
let cache: LimitsTrendDataCache;
let currentValues: unknown[][];

beforeEach(() => {
  ({ model, chart, logger } = createLimitsTrend());
  cache = model.dataCache;
  for (const id of [0, 1]) model.traces.setTraceData(plotRecord(id), false);
  // Advanced limits of the first plot, which the view doesn't show.
  model.traces.setTraceData(plotRecord(32, { traceTypeProt: 2 | 32, traceRef: 0 }), false);
  currentValues = recordSignals(cache, 'currentValues');
});

/** Times are in seconds and ascend; values are those of each trace. */
function packet(
  flags: number,
  seconds: readonly number[],
  values: Readonly<Record<number, readonly RuntimeValue[]>>,
  changes: Partial<RuntimeDataPacket> = {},
): RuntimeDataPacket {
  return {
    flags,
    traces: Object.keys(values).map(Number),
    dates: seconds.map((second) => second * SECOND).reverse(),
    biases: seconds.map(() => 0),
    values: Object.values(values).flatMap((own) => [...own].reverse()),
    alarms: null,
    mostImportantAlarms: null,
    ...changes,
  };
}

function samplesOf(id: number): [seconds: number, value: number | null][] {
  const samples = cache.getTraceDataCache(id)?.getBuffer();
  return Array.from({ length: samples?.length ?? 0 }, (_, index) => {
    const { date, value } = samples?.at(index) ?? { date: 0, value: 0 };
    return [date / SECOND, value];
  });
}

test('a packet comes in host arrays, newest first', () => {
  const hostArray = (items: readonly unknown[]) => ({
    lbound: () => 1,
    ubound: () => items.length,
    getItem: (index: number) => items[index - 1],
  });
  const times = hostArray([3000, 2000, 1000, 0, 0, 0]);
  const values = hostArray([null, undefined, 1, Number.POSITIVE_INFINITY, 5, 4]);
  const lists = hostArray([times, values, hostArray([]), [7]]);
  const data = cache.variantDataToJsData(hostArray([HISTORY, [1, 200], lists]));
  expect(data).toMatchObject({ alarms: null, mostImportantAlarms: null });
  expect(cache.setData(data)).toBe(true);
  expect(samplesOf(1)).toEqual([
    [1, 1],
    [2, Number.NaN],
    [3, null],
  ]);
  expect(logger.takeProblems()).toEqual([]);
});

test.each([
  { data: null, text: 'received invalid data' },
  { data: [1, [1]], text: 'received invalid data' },
  { data: [1, [], [[1, 0], [1]]], text: 'received invalid traces or dates/values data' },
  { data: [1, 5, [[1, 0], [1]]], text: 'received invalid traces or dates/values data' },
  { data: [1, [1], [[1, 0], []]], text: 'dateAndBiasesArray or values are null or empty. Ignoring' },
  { data: [1, [1], [[1], [1]]], text: 'dateAndBiasesArray array length < 2. Ignoring' },
])('data that are none: $data', ({ data, text }) => {
  expect(cache.variantDataToJsData(data)).toBeNull();
  expect(logger.takeProblems()).toEqual([expect.stringContaining(text)]);
});

test.each([
  { name: 'none', data: null, text: 'null data.' },
  { name: 'no traces', data: packet(HISTORY, [1], {}), text: 'traces are null or empty' },
  { name: 'biases', data: packet(HISTORY, [1], { 0: [1] }, { biases: [0, 0] }), text: 'different length' },
  { name: 'values', data: packet(HISTORY, [1, 2], { 0: [1, 2], 1: [1] }), text: 'received corrupted data' },
  { name: 'order', data: packet(HISTORY, [2, 1], { 0: [1, 2] }), text: 'received data in wrong order' },
  { name: 'current', data: packet(CURRENT, [1, 2], { 0: [1, 2] }), text: 'must have only one sample' },
  {
    name: 'flags',
    data: packet(RESET | REALTIME, [1], { 0: [1] }),
    text: 'unsupported flags: 0x82(IntermediateDataPacket,ResetTraceData,RealTimeUpdate)',
  },
])('a packet that is refused changes nothing: $name', ({ data, text }) => {
  cache.setData(packet(HISTORY, [1, 2], { 0: [8, 9] }));
  expect(cache.setData(data)).toBe(false);
  expect(logger.takeProblems()).toEqual([expect.stringContaining(text)]);
  expect(samplesOf(0)).toEqual([
    [1, 8],
    [2, 9],
  ]);
});

test('when the clocks are set back, each date has the bias of its time', () => {
  const local = (text: string) => Date.parse(`2024-10-27T${text}Z`);
  const dates = [local('02:30:00.999'), local('02:00'), local('02:30'), local('02:00')];
  const data = packet(HISTORY, [1, 2, 3, 4], { 0: [1, 2, 3, 4] }, { dates, biases: [60, 60, 120, 120] });
  expect(cache.setData(data)).toBe(true);
  const expected = ['00:00', '00:30', '01:00', '01:30'].map((text, index) => [
    local(text) / SECOND,
    index + 1,
  ]);
  expect(samplesOf(0)).toEqual(expected);
});

test('samples out of order are put in order, and of those at one time the newest stays', () => {
  cache.setData(packet(HISTORY, [1, 4, 2, 2.5, Number.NaN, 5], { 0: [1, 4, 2, 2.5, 9, 5] }));
  expect(samplesOf(0)).toEqual([
    [1, 1],
    [2, 2.5],
    [4, 4],
    [5, 5],
  ]);
});

describe('flags', () => {
  test('live samples need new rows only if they are newer and the trend is live', () => {
    const answers = {
      first: cache.setData(packet(REALTIME, [10], { 0: [1] })),
      repeated: cache.setData(packet(REALTIME, [10], { 0: [2] })),
      ofLimit: cache.setData(packet(REALTIME, [20], { 32: [1] })),
      history: cache.setData(packet(HISTORY, [5], { 0: [1] })),
      newer: cache.setData(packet(REALTIME, [20], { 0: [1] })),
    };
    expect(answers).toEqual({ first: true, repeated: false, ofLimit: false, history: true, newer: true });
    model.timeData.realtime = false;
    expect(cache.setData(packet(REALTIME, [30], { 0: [3] }))).toBe(false);
    expect(samplesOf(0).at(-1)).toEqual([30, 3]);
  });

  test('a reset replaces the samples of its traces', () => {
    cache.setData(packet(HISTORY, [1, 2], { 0: [1, 2], 1: [1, 2] }));
    cache.setData(packet(HISTORY | RESET, [5], { 0: [5] }));
    expect(samplesOf(0)).toEqual([[5, 5]]);
    expect(samplesOf(1)).toHaveLength(2);
  });

  test('current samples stand apart, with their alarms if those are complete', () => {
    const alarms = { alarms: [3], mostImportantAlarms: [4] };
    const read = () => {
      const trace = cache.getTraceDataCache(0);
      const [value, alarm] = [trace?.getCurrentValue(), trace?.getCurrentAlarm()];
      return { value, alarm, mostImportant: trace?.getCurrentMostImportantAlarm() };
    };
    expect(read()).toEqual({ value: null, alarm: null, mostImportant: null });
    expect(cache.setData(packet(CURRENT | ALARMS | RESET, [1], { 0: [0] }, alarms))).toBe(false);
    expect(read()).toEqual({ value: 0, alarm: 3, mostImportant: 4 });
    expect(samplesOf(0)).toEqual([]);
    expect(currentValues).toHaveLength(1);
    cache.setData(packet(CURRENT | ALARMS, [1], { 0: [5] }, { ...alarms, alarms: [] }));
    expect(read()).toEqual({ value: 5, alarm: null, mostImportant: null });
    expect(logger.takeProblems()).toHaveLength(1);
  });
});

test('a plot that is hidden takes no samples, which would pass for its past when it is shown', () => {
  const plot = model.traces.trace(1);
  Object.assign(plot as object, { enabled: false });
  cache.setData(packet(HISTORY, [1, 2], { 0: [1, 2], 1: [1, 2] }));
  expect(samplesOf(0)).toHaveLength(2);
  expect(cache.getTraceDataCache(1)?.hasHistory).toBe(false);
});

test('a full trace drops what lies away from the new samples', () => {
  const limit = maxDataSamplesInCache;
  const run = (from: number, to: number) => {
    const seconds = Array.from({ length: to - from + 1 }, (_, index) => from + index);
    cache.setData(packet(HISTORY, seconds, { 0: seconds }));
    const samples = samplesOf(0);
    return [samples[0]?.[0], samples.at(-1)?.[0], samples.length];
  };
  expect(run(101, limit + 200)).toEqual([101, limit + 200, limit + 100]);
  expect(run(limit + 201, limit + 201)).toEqual([202, limit + 201, limit]);
  expect(run(152, 201)).toEqual([152, limit + 151, limit]);
  expect(run(1, limit + 300)).toEqual([1, limit, limit]);
  cache.clear();
  run(1, 100);
  run(201, limit + 100);
  expect(run(101, 200), 'a hole that is filled').toEqual([101, limit + 100, limit]);
});

test.each<{ name: string; request: TrendRange; answer: [gap: boolean, from: number, to: number] | null }>([
  { name: 'within', request: [1200, 1800], answer: null },
  { name: 'exactly what is there', request: [1000, 2000], answer: null },
  { name: 'to the right', request: [1500, 2300], answer: [false, 2000, 2600] },
  { name: 'far to the right', request: [1500, 2900], answer: [false, 2000, 2900] },
  { name: 'to the left', request: [700, 1300], answer: [false, 400, 1000] },
  { name: 'one sample away', request: [2005, 2600], answer: [false, 2005, 2600] },
  { name: 'more than one away', request: [2006, 2600], answer: [true, 2006, 2600] },
  { name: 'before it all', request: [100, 994], answer: [true, 100, 994] },
  { name: 'around it all', request: [500, 2500], answer: [false, 500, 2500] },
  { name: 'unknown', request: [null, 2500], answer: null },
])('history to ask for: $name', ({ request, answer }) => {
  model.timeData.dateWindow = [0, 600 * SECOND];
  model.timeData.setSampleInterval(5 * SECOND, false);
  const ask = () => {
    const [from, to] = request;
    const missing = cache.calculateDateRangeForDataRequest([from && from * SECOND, to && to * SECOND]);
    return missing && [missing.gapDetected, ...missing.dateRange.map((date) => date / SECOND)];
  };
  expect(ask()).toEqual(request[0] && [false, ...request]);
  cache.setData(packet(HISTORY, [1000, 2000], { 1: [1, 2] }));
  cache.setData(packet(HISTORY, [1, 5000], { 32: [1, 2] }));
  expect(ask()).toEqual(answer);

  // Once it is there, nothing is left to ask for.
  if (answer) {
    const [gap, from, to] = answer;
    if (gap) cache.clear();
    cache.setData(packet(HISTORY, [from, to], { 1: [1, 2] }));
    expect(ask()).toBeNull();
  }
});

test("the chart's rows have every date once and a value at either end", () => {
  expect(cache.getTrazelsData()).toBeNull();
  cache.setData(packet(HISTORY, [10], { 0: [1] }));
  expect(cache.getTrazelsData()).toBeNull();
  expect(logger.takeProblems()).toHaveLength(2);
  cache.setData(packet(HISTORY, [20, 30], { 0: [2, null] }));
  cache.setData(packet(HISTORY, [15, 20, 40], { 1: [5, Number.NaN, 7] }));
  cache.setData(packet(HISTORY, [12], { 32: [5] }));
  const rows = [
    [10, 1, null],
    [15, null, 5],
    [20, 2, Number.NaN],
    [30, null, null],
    [40, null, 7],
  ];
  const expected = rows.map(([second, ...values]) => [(second as number) * SECOND, ...values]);
  expect(cache.getTrazelsData()).toEqual(expected);
  expect(model.traces.getValueForHairline(0, 15 * SECOND)).toBe(1.5);
});

test('samples that came during a pause are drawn with the resume, and a hole shows as a gap', () => {
  model.timeData.setSampleInterval(10 * SECOND, false);
  cache.setData(packet(HISTORY, [10, 20], { 0: [1, 2], 1: [1, 2] }));
  model.updateData(cache.getTrazelsData());
  model.timeData.realtime = false;
  cache.setData(packet(REALTIME, [60], { 0: [6], 1: [6] }));
  expect(chart.rows).toHaveLength(2);
  model.timeData.realtime = true;
  expect(chart.rows).toEqual([
    [10 * SECOND, 1, 1],
    [20 * SECOND, 2, 2],
    [20 * SECOND + 1, null, null],
    [60 * SECOND, 6, 6],
  ]);
  expect(model.timeData.rightDate).toBe(60 * SECOND);
});

describe('samples that no longer hold', () => {
  beforeEach(() => {
    model.updateData([[1 * SECOND, 0, 0]]);
    cache.setData(packet(HISTORY, [1, 2], { 0: [1, 2], 1: [1, 2], 32: [1, 2] }));
    cache.setData(packet(CURRENT, [3], { 0: [3], 1: [3] }));
    currentValues.length = 0;
  });
  const lengths = () => [0, 1, 32].map((id) => samplesOf(id).length);

  test.each([
    { name: 'another interval', change: () => model.timeData.setSampleInterval(5, true), left: [0, 0, 0] },
    {
      name: 'another point, with its hidden limits',
      change: () => model.traces.setPoints([0], ['other']),
      left: [0, 2, 0],
    },
    { name: 'a plot that is gone', change: () => model.traces.remove(1), left: [2, 0, 2] },
  ])('$name', ({ change, left }) => {
    change();
    expect(lengths()).toEqual(left);
    expect(currentValues).toHaveLength(1);
    expect(chart.rows?.length).toBe(left[0] || left[1] ? 2 : 0);
  });

  test.each([
    { name: 'with history', prepare: () => {}, left: [2, 0, 2] },
    {
      name: 'with a current value alone',
      prepare: () => {
        cache.clear();
        cache.setData(packet(CURRENT, [3], { 0: [3], 1: [3] }));
      },
      left: [0, 0, 0],
    },
  ])('a series that gives a slot $name to another point', ({ prepare, left }) => {
    prepare();
    model.traces.setTraceData(plotRecord(0), true);
    model.traces.setTraceData(plotRecord(1, { traceName: 'other' }), true);
    model.traces.fireTracesChanged();
    expect(lengths()).toEqual(left);
    expect(cache.getTraceDataCache(0)?.getCurrentValue()).toBe(3);
    expect(cache.getTraceDataCache(1)?.getCurrentValue(), 'of the point before').toBeNull();
  });

  test('the last value of another point goes, also without history', () => {
    cache.clear();
    cache.setData(packet(CURRENT, [3], { 0: [3], 1: [3] }));
    cache.clear();
    model.traces.setPoints([0], ['other']);
    const values = [0, 1].map((id) => cache.getTraceDataCache(id)?.getCurrentValue());
    expect(values).toEqual([null, 3]);
  });
});
