import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LoggerDouble } from '#hosts/trend/LoggerDouble.ts';
import { createTrend } from '#hosts/trend/TrendChartDouble.ts';
import type { DataModel } from './DataModel.ts';
import type { TrendEvent } from './TrendEventSource.ts';

const event = (timestamp: number): TrendEvent => ({
  id: timestamp,
  timestamp,
  description: 'Pump tripped',
  priority: 1,
});

let model: DataModel;
let logger: LoggerDouble;
/** Each request until it is answered. */
let requests: { span: [number, number]; answer(events: TrendEvent[]): void; fail(): void }[];
let replaced: [number, number][];

beforeEach(async () => {
  vi.useFakeTimers();
  requests = [];
  replaced = [];
  const source = {
    getEventList: (start: number, end: number) =>
      new Promise<TrendEvent[]>((resolve, reject) => {
        requests.push({ span: [start, end], answer: resolve, fail: () => reject(new Error('offline')) });
      }),
    hasEventSources: Promise.resolve(true),
  };
  ({ model, logger } = createTrend(Promise.resolve(source)));
  model.events.eventDataReplaced.add((range) => replaced.push(range));
  await vi.advanceTimersByTimeAsync(0);
  model.trendLayout.bottomLaneHeight = 40;
  model.trendLayout.bottomLaneVisible = true;
});

afterEach(() => {
  vi.useRealTimers();
});

const show = (start: number | null, end: number | null) =>
  model.timeData.fireVisibleDateWindowChanged(start, end);

/** Answers the one open request with an event at the start of its span. */
async function answer(): Promise<[number, number] | undefined> {
  const request = requests.shift();
  request?.answer([event(request.span[0])]);
  await vi.advanceTimersByTimeAsync(0);
  return request?.span;
}

const cachedTimes = (low: number, high: number) =>
  model.events.eventsInRange([low, high]).map(({ timestamp }) => timestamp);

test.each([
  { name: 'inside', window: [120, 180], spans: [] },
  { name: 'pan right', window: [150, 250], spans: [[200, 250]] },
  {
    name: 'zoom out',
    window: [50, 250],
    spans: [
      [200, 250],
      [50, 100],
    ],
  },
  { name: 'jump', window: [300, 400], spans: [[300, 400]] },
  { name: 'grown to the right', window: [100, 250], spans: [[100, 250]] },
])('only what the cache lacks is asked for: $name', async ({ window, spans }) => {
  show(100, 200);
  await answer();
  show(window[0] as number, window[1] as number);
  const asked = [];
  while (requests.length > 0) {
    expect(requests).toHaveLength(1);
    const request = requests.shift();
    request?.answer([]);
    await vi.advanceTimersByTimeAsync(0);
    asked.push(request?.span);
  }
  expect(asked).toEqual(spans);
});

test('events are read with both ends, and a jump replaces them', async () => {
  show(100, 200);
  requests.shift()?.answer([event(100), event(150), event(150), event(150), event(200)]);
  await vi.advanceTimersByTimeAsync(0);
  expect(cachedTimes(150, 200)).toEqual([150, 150, 150, 200]);
  expect(cachedTimes(151, 199)).toEqual([]);
  show(300, 400);
  await answer();
  expect(cachedTimes(0, 500)).toEqual([300]);
  expect(replaced).toEqual([
    [100, 200],
    [100, 200],
    [300, 400],
  ]);
});

test('windows that arrive during a request make one further request', async () => {
  show(100, 200);
  for (const start of [110, 120, 130]) show(start, start + 100);
  show(null, null);
  expect(requests).toHaveLength(1);
  await answer();
  expect(await answer()).toEqual([200, 230]);
  expect(requests).toEqual([]);
});

test('failures are retried ever more slowly until one succeeds', async () => {
  show(100, 200);
  for (const delay of [1000, 2000, 4000]) {
    requests.shift()?.fail();
    await vi.advanceTimersByTimeAsync(delay - 1);
    expect(requests).toHaveLength(0);
    await vi.advanceTimersByTimeAsync(1);
    expect(requests).toHaveLength(1);
  }
  await answer();
  show(150, 250);
  requests.shift()?.fail();
  await vi.advanceTimersByTimeAsync(1000);
  expect(requests).toHaveLength(1);
  expect(logger.lines.at(-1)).toBe('error Event request failed: offline, retry in 1000ms');
});

test('a source that answers outside the piece is not asked without a pause', async () => {
  show(100, 200);
  await answer();
  show(150, 250);
  requests.shift()?.answer([event(120)]);
  await vi.advanceTimersByTimeAsync(999);
  expect(requests).toHaveLength(0);
  expect(logger.lines.at(-1)).toBe('error Event lists could not be joined.');
  await vi.advanceTimersByTimeAsync(1);
  expect(requests).toHaveLength(1);
});

test('a new filter starts over, also while a retry is due', async () => {
  show(100, 200);
  await answer();
  show(150, 250);
  requests.shift()?.fail();
  await vi.advanceTimersByTimeAsync(0);
  model.events.applyFilter('');
  expect(requests).toHaveLength(0);
  model.events.applyFilter('Alarms');
  expect(cachedTimes(0, 500)).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests.map(({ span }) => span)).toEqual([[150, 250]]);
  model.events.applyFilter('alarms');
  expect(requests).toHaveLength(1);
});

test('following live data for long keeps only what is near the window', async () => {
  for (let start = 0; start < 5000; start += 50) {
    show(start, start + 100);
    await answer();
  }
  expect(cachedTimes(0, 6000).length).toBeLessThan(12);
  expect(cachedTimes(4950, 5050)).toEqual([4950, 5000]);
});

test('without a source nothing is asked, and one that comes late is used at once', async () => {
  let deliver: (source: never) => void = () => {};
  const late = createTrend(new Promise((resolve) => (deliver = resolve)));
  late.model.trendLayout.loadConfiguration({ bottomLaneVisible: true });
  late.model.timeData.fireVisibleDateWindowChanged(1, 2);
  expect(late.logger.lines).toEqual(['warn Awaiting Event Source, could not request events.']);
  expect(late.model.events.hasEventSources).toBe(false);
  const getEventList = vi.fn().mockResolvedValue([]);
  deliver({ getEventList, hasEventSources: Promise.resolve(true) } as never);
  await vi.advanceTimersByTimeAsync(0);
  expect(getEventList).toHaveBeenCalledExactlyOnceWith(1, 2, '');
  expect(late.model.events.hasEventSources).toBe(true);
});
