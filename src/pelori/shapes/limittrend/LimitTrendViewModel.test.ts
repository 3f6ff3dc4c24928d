import ko from 'knockout';
import { delay, Subject, takeUntil } from 'rxjs';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { connectPage } from '#hosts/plant/connectPage.ts';
import { Plant } from '#hosts/plant/Plant.ts';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { createConnectedTrend } from '#hosts/trend/createConnectedTrend.ts';
import type { TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import type { CorvaneServices } from '#pelori/data/CorvaneServices.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { Subscription } from '#services/entities/Subscription.ts';
import type { MessageBus } from '#services/services/MessageBus.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { PointHistorySubscriptionService } from '#services/services/PointHistorySubscriptionService.ts';
import { SubscriptionService } from '#services/services/SubscriptionService.ts';
import {
  ErrorState,
  type HistoryValues,
  type PointHistoryResponse,
  type PointRawValue,
  PointValueType,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { LimitTrendConfigBinding } from './LimitTrendConfigBinding.ts';
import { LimitTrendDataBinding } from './LimitTrendDataBinding.ts';
import { LimitTrendViewModel } from './LimitTrendViewModel.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOON = Date.UTC(2024, 4, 6, 12);
const LIVE = 4;

const oleDate = (time: number) => time / DAY + 25_569;

beforeEach(() => void vi.useFakeTimers({ now: NOON }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function createTrend(definition: object = {}, plots = 2): LimitTrendViewModel {
  const trend = new LimitTrendViewModel();
  const columns = Array.from({ length: plots }, (_, index) => ({
    point: ['SRV1:FIC100', 'SRV1:FIC101', null][index],
    pointRaw: 'pumpwg030sup001',
    paramRaw: ['PV', 'StaticPressure'][index] as string,
    color: ['#a0b0c0', '#a0b0c0', 'none'][index] as string,
    lowScale: '0',
    highScale: '500',
  }));
  const trendDefinition = { sampleInterval: 5, period: '3600', table: { columnDefinition: columns } };
  trend.initialise({ trendDefinition: { ...trendDefinition, ...definition } });
  return trend;
}

describe('settings', () => {
  test('come from the definition of the trend', () => {
    const { trendConfig, plotConfig } = createTrend({ rangeMode: 'INDIVIDUAL', lowScale: '-5' }, 3).settings;
    expect(trendConfig).toMatchObject({ trendFlags: 2060, lowTrace: -5, highTrace: Number.NaN });
    expect(plotConfig?.map(({ traceFlags }) => traceFlags)).toEqual([393, 385, 389]);
    expect(plotConfig?.[1]).toMatchObject({
      traceId: 1,
      traceName: 'FIC101',
      color: 160 + 176 * 256 + 192 * 65_536,
    });
    expect(plotConfig?.[2]).toMatchObject({ traceName: '', color: 0 });
    expect(createTrend({}, 1).settings.plotConfig[0]?.traceFlags).toBe(397);
    const flat = createTrend({ lowScale: '5', highScale: '5.0' }).settings.trendConfig;
    expect(flat, 'a scale without a span is none').toMatchObject({
      lowTrace: Number.NaN,
      highTrace: Number.NaN,
    });
    const none = new LimitTrendViewModel();
    none.initialise({ type: 'trend' });
    none.ResolveDelayedBinding();
    expect(none.Date).toBe(0);
    expect(none.ChartRequestChangePercentMode(1)).toBe(0);
    expect(none.initialConfig()).toBeNull();
  });

  const byPeriod = (index: number) => (trend: LimitTrendViewModel) =>
    trend.ChartRequestChangeTimePeriod(index, LIVE, 0);
  test.each<[string, object, (trend: LimitTrendViewModel) => unknown, [interval: number, samples: number]]>([
    ['both given', {}, () => {}, [5000, 721]],
    ['neither given', { sampleInterval: null, period: 'x' }, () => {}, [5000, 721]],
    ['too many samples', { sampleInterval: 1, period: 86_400 }, () => {}, [1000, 4096]],
    ['a week', {}, byPeriod(12), [360_000, 1681]],
    ['an hour of days', { sampleInterval: 86_400 }, byPeriod(4), [86_400_000, 15]],
    ['a minute of minutes', { sampleInterval: 60 }, byPeriod(1), [60_000, 21]],
    ['a custom period', {}, byPeriod(0), [5000, 721]],
    ['an interval of years', { sampleInterval: 31_449_600 }, () => {}, [31_449_600_000, 10]],
    [
      'more than all intervals allow',
      { period: 4e8 },
      (t) => t.ChartRequestCustomTimePeriod(0, -1, 0, 8e7),
      [DAY, 4096],
    ],
    [
      'the same interval again',
      {},
      (trend) => trend.ChartRequestChangeSampleInterval(5000, LIVE, 0),
      [5000, 722],
    ],
  ])('keep the number of samples within its limits: %s', (_, definition, change, [interval, samples]) => {
    const trend = createTrend(definition);
    change(trend);
    expect(trend.settings.trendConfig.interval).toBe(interval);
    expect(trend.Samples).toBe(samples);
  });

  test.each<[string, string, (trend: LimitTrendViewModel) => unknown]>([
    ['live', 'a toolbar moves', (trend) => Object.assign(trend, { TimeLocation: 1, ViewInfo: 2 })],
    ['paused', 'a zoom', (trend) => trend.OnZoomLevelChanged(0, 0.5, 0, 1)],
    ['paused', 'an earlier date', (trend) => Object.assign(trend, { Date: oleDate(NOON - HOUR) })],
    [
      'live',
      'the present date',
      (trend) => Object.assign(trend, { Flags: 0 }, { Date: oleDate(NOON + 5000) }),
    ],
    [
      'paused',
      'an earlier window',
      (trend) => trend.ChartRequestCustomTimePeriod(0, oleDate(NOON - DAY), 0, 99),
    ],
    ['live', 'a window without a date', (trend) => trend.ChartRequestCustomTimePeriod(0, -1, 0, 99)],
    [
      'live',
      'an interval without a date',
      (trend) => trend.ChartRequestChangeSampleInterval(MINUTE, LIVE, 0),
    ],
    ['paused', 'the pause button', (trend) => Object.assign(trend, { Flags: 0 })],
  ])('a live trend is %s after %s', (expected, _, change) => {
    const trend = createTrend();
    const sample = plot(PointValueType.DT_DBLE, [{ dble: 1 }], GOOD);
    for (const time of [NOON, NOON + 5000]) trend.values.processData(historyOf(time, sample), true);
    change(trend);
    expect(trend.Flags & LIVE ? 'live' : 'paused').toBe(expected);
    expect(trend.initialConfig()?.trendConfig?.trendFlags).toBe(trend.Flags);
  });
});

/** @param end in milliseconds */
function historyOf(end: number, ...values: Fields<HistoryValues>[]): PointHistoryResponse {
  const count = values[0]?.value?.length ?? 0;
  const time = Array.from({ length: count }, (_, index) => end / 1000 - 5 * (count - 1 - index));
  return { times: { time, bias: time.map(() => -120) }, values: values as HistoryValues[] };
}

const GOOD = 0x2c0;
const UNCERTAIN = 0x240;
const BAD = 0x200;

function plot(valueType: PointValueType, value: Fields<PointRawValue>[], ...quality: number[]) {
  return { valueType, value, quality: quality.map((rawData) => ({ rawData })) };
}

describe('samples', () => {
  const { DT_DBLE, DT_INT8, DT_ENUM, DT_CHAR, DT_INT2 } = PointValueType;

  test.each([
    {
      name: 'oldest last',
      entry: plot(DT_DBLE, [{ dble: 1 }, { dble: 0 }], GOOD, UNCERTAIN),
      values: [0, 1],
    },
    {
      name: 'bad ones as gaps',
      entry: plot(DT_INT2, [{ int2: 1 }, { int2: 2 }], BAD, GOOD),
      values: [2, null],
    },
    { name: 'long integers', entry: plot(DT_INT8, [{ int8: '7' }, {}], GOOD, GOOD), values: [null, 7] },
    {
      name: 'states',
      entry: plot(DT_ENUM, [{ enumeration: { ordinal: 0 } }, {}], GOOD, GOOD),
      values: [null, 0],
    },
    {
      name: 'no texts',
      entry: plot(DT_CHAR, [{ text: '1' }, { text: '2' }], GOOD, GOOD),
      values: [null, null],
    },
    {
      name: 'none without their qualities',
      entry: plot(DT_DBLE, [{ dble: 1 }, { dble: 2 }], GOOD),
      values: [null, null],
    },
  ])('reach the trend: $name', ({ entry, values }) => {
    const trend = createTrend();
    trend.values.processData(
      historyOf(NOON, entry, plot(DT_DBLE, [{ dble: 3 }, { dble: 4 }], GOOD, GOOD)),
      false,
    );
    expect(trend.values.trendData()).toEqual([
      1,
      [0, 1],
      [
        [NOON, NOON - 5000, 0, 0],
        [...values, 4, 3],
        [0, 0, 0, 0],
        [0, 0, 0, 0],
      ],
    ]);
  });

  test('show the clock of the server that the first of them tells', () => {
    const trend = createTrend();
    const sample = plot(DT_DBLE, [{ dble: 1 }], GOOD);
    const inUtc = { times: { time: [NOON / 1000], bias: [0] }, values: [sample] } as PointHistoryResponse;
    trend.values.processData(inUtc, true);
    trend.values.processData(historyOf(NOON + 5000, sample), true);
    expect(trend.values.trendData()?.[2][0]).toEqual([NOON - 2 * HOUR + 5000, 0]);
    const server = new ServerDataDouble();
    trend.ChartRequestRuntimeData(-1, 9, oleDate(NOON - 2 * HOUR));
    expect(server.takeRequests()[0]?.slice(0, 3)).toEqual(['getPointHistory', NOON / 1000, 9]);
  });

  test('current values look no better than they are, and units that come late are told', () => {
    const trend = createTrend();
    const server = new ServerDataDouble();
    trend.ResolveDelayedBinding();
    const subscription = new Subscription(trend.settings.getPointParameters());
    server.replyTo('createPointSubscription')(subscription);
    expect(trend.values.trendData()).toEqual([64, [0, 1], [[0, 0], [null, null], [], []]]);
    trend.values.processData(historyOf(NOON, plot(DT_DBLE, [{ dble: 1 }], GOOD)), true);

    const items = subscription.items ?? [];
    Object.assign(items[0] ?? {}, { value: 5, quality: BAD, units: 'bar', rangeLo: 0, rangeHi: 9 });
    Object.assign(items[1] ?? {}, { value: '12', quality: GOOD, type: DT_INT8 });
    subscription.itemsObserver?.next(items);
    expect(trend.values.trendData()?.[2][1]).toEqual([null, 12]);
    // The server may tell of a failure by the status alone.
    Object.assign(items[1] ?? {}, { status: ErrorState.HARDWARE_UNAVAILABLE });
    subscription.itemsObserver?.next(items);
    expect(trend.values.trendData()?.[2][1]).toEqual([null, null]);
    expect(trend.initialConfig()?.plotConfig?.[0]).toMatchObject({ paramUnits: 'bar', pointYRangeHigh: 9 });
    trend.destroy();
  });

  test('none at all still let the trend start', () => {
    const trend = createTrend();
    trend.values.processData({ times: null, values: [] }, true);
    expect(trend.initialConfig()?.trendConfig?.firstSampleDate).toBe(oleDate(NOON));
    expect(trend.values.trendData()).toBeNull();
  });
});

/** A trend with its models and a chart double, on a plant that lives in the test's time. */
function openTrend(definition: object = {}, valuesDelay = 1) {
  const plant = connectPage(new Plant());
  const silence = new Subject<void>();
  const page: MessageBus = {
    send: (...request) => {
      const ms = request[0].includes('SubscribePointData') ? valuesDelay : 1;
      return plant.send(...request).pipe(delay(ms), takeUntil(silence));
    },
  };

  let isRefusing = false;
  const pointData = new PointDataService(page);
  const values = new SubscriptionService(page);
  const histories = new PointHistorySubscriptionService(page);
  new ServerDataDouble({
    createPointSubscription: (points, options, onComplete) => {
      const subscription = values.createSubscription(points, options);
      if (subscription) onComplete?.(subscription);
    },
    cancelPointSubscription: (subscription) => void values.cancelSubscription(subscription)?.subscribe(),
    createPointHistorySubscription: (points, options, onComplete) =>
      onComplete?.(histories.createSubscription(points, options)),
    cancelPointHistorySubscription: (subscription) =>
      void histories.cancelSubscription(subscription).subscribe(),
    getPointHistory: (end, samples, interval, mode, points, onComplete) =>
      void pointData
        .getPointHistory(end, samples, interval, mode, points)
        .subscribe((history) => onComplete?.(isRefusing ? null : history)),
  });
  const trend = createTrend(definition);
  const views: ko.Computed[] = [];
  const attach = (element: object) => {
    const target = element as Parameters<typeof LimitTrendConfigBinding.init>[0];
    LimitTrendConfigBinding.init(target, () => null, null as never, trend);
    setTimeout(() =>
      views.push(
        ko.computed(() => LimitTrendConfigBinding.update(target, () => trend.initialConfig)),
        ko.computed(() => LimitTrendDataBinding.update(target, () => trend.values.trendData)),
      ),
    );
  };
  const { model, chart, bridge } = createConnectedTrend({ attach });
  vi.advanceTimersByTime(100);
  const close = () => {
    trend.destroy();
    bridge.dispose();
    for (const view of views) view.dispose();
  };
  const endServices = () => {
    values.dispose();
    histories.dispose();
  };
  const refuse = (isRefused: boolean) => {
    isRefusing = isRefused;
  };
  return { trend, model, chart, silence, refuse, close, endServices };
}

describe('on a running plant', () => {
  test('shows the last hour and goes on with each new sample', () => {
    const { model, chart } = openTrend();
    expect(model.timeData.dateWindow).toEqual([NOON - HOUR, NOON]);
    vi.advanceTimersByTime(10_000);
    expect(model.timeData.rightDate).toBe(NOON + 10_000);
    expect(timesOf(chart)).toEqual(Array.from({ length: 723 }, (_, index) => NOON - HOUR + index * 5000));
  });

  test('the past stays in place while new samples come, until the operator leaves it', () => {
    const { model, chart } = openTrend();
    const yesterday = NOON - DAY;
    model.timeData.rightDate = yesterday;
    vi.advanceTimersByTime(10_000);
    expect(endsOf(model, chart)).toEqual([721, yesterday - HOUR, yesterday]);
    model.timeData.setSampleInterval(MINUTE, false);
    vi.advanceTimersByTime(50_000);
    expect(endsOf(model, chart)).toEqual([61, yesterday - HOUR, yesterday]);
    expect(model.timeData.rightDate).toBe(yesterday);

    model.timeData.realtime = true;
    vi.advanceTimersByTime(MINUTE);
    expect(model.timeData).toMatchObject({ realtime: true, rightDate: NOON + MINUTE });
    expect(endsOf(model, chart)[2]).toBe(NOON + MINUTE);
  });

  test('goes on when the plant sets its clock back, also after a pause', () => {
    const { model, chart } = openTrend();
    const earlier = NOON - 5 * MINUTE;
    vi.setSystemTime(earlier);
    for (const [realtime, seconds] of [
      [true, 5],
      [false, 5],
      [true, 25],
    ] as const) {
      model.timeData.realtime = realtime;
      vi.advanceTimersByTime(10_000);
      const end = earlier + 1000 * seconds;
      expect(endsOf(model, chart)).toEqual([721, end - HOUR, end]);
    }
  });

  test('a period that is too short for the interval is refused at once', () => {
    const { model } = openTrend({ sampleInterval: 60, period: 1200 });
    model.timeData.setPeriod(0, MINUTE);
    vi.advanceTimersByTime(100);
    expect(model.timeData.period).toBe(20 * MINUTE);
  });

  test('the operator finds a plot as he left it when he changes something else', () => {
    const { model } = openTrend({ rangeMode: 'individual' });
    const pressure = model.traces.trace(1) as LimitsTrendTraceData;
    const samples = () => model.dataCache.getTraceDataCache(1)?.getBuffer().length;
    const change = (make: () => unknown) => {
      make();
      vi.advanceTimersByTime(1000);
    };
    change(() => {
      pressure.color = 'rgb(1, 2, 3)';
    });
    change(() => model.traces.setYAxisScale(180, 200, [1]));
    change(() => {
      pressure.visible = false;
    });
    change(() => model.timeData.setPeriod(0, HOUR / 2));
    expect(pressure).toMatchObject({ visible: false, color: 'rgb(1, 2, 3)' });
    change(() => {
      pressure.visible = true;
    });
    expect(samples()).toBeGreaterThan(360);
    change(() => {
      model.unitsInPercentage = true;
    });
    expect(pressure.visible).toBe(true);
    expect(pressure.yAxisInfo.getYAxisScale()).toEqual([180, 200]);
  });

  test.each<[string, (model: LimitsTrendDataModel) => void]>([
    [
      'a plot was hidden',
      (model) => {
        const plot = model.traces.trace(1) as LimitsTrendTraceData;
        plot.visible = !plot.visible;
      },
    ],
    [
      'the operator looked at another week',
      ({ timeData }) => {
        if (timeData.realtime) timeData.rightDate = NOON - 7 * DAY;
        else timeData.realtime = true;
      },
    ],
  ])('values that stand still are told again after %s', (_, changeOrReturn) => {
    const { model, trend } = openTrend();
    vi.advanceTimersByTime(1000);
    const valuesOf = () => [0, 1].map((id) => model.dataCache.getTraceDataCache(id)?.getCurrentValue());
    expect(valuesOf()).not.toContain(null);
    const { itemsObserver } = trend.values.currentValuesSubscription ?? {};
    vi.spyOn(itemsObserver as NonNullable<typeof itemsObserver>, 'next').mockReturnValue();
    for (const _step of ['there', 'back']) {
      changeOrReturn(model);
      vi.advanceTimersByTime(1000);
    }
    expect(valuesOf()).not.toContain(null);
  });

  test('a plot has the same scale in each scale mode, in percent or not', () => {
    const { model } = openTrend({ rangeMode: 'individual' });
    vi.advanceTimersByTime(1000);
    const scales = () => [0, 1].map((id) => model.traces.trace(id)?.yAxisInfo.getYAxisScale());
    model.traces.setYAxisScale(180, 200, [0]);
    vi.advanceTimersByTime(1000);
    const before = scales().map((scale) => [...(scale ?? [])]);
    const modes: Partial<LimitsTrendDataModel>[] = [
      { multiScale: true, unitsInPercentage: true },
      { multiScale: false },
      { multiScale: true, unitsInPercentage: false },
    ];
    for (const mode of modes) {
      Object.assign(model, mode);
      vi.advanceTimersByTime(1000);
      model.requestServerStateUpdate();
      vi.advanceTimersByTime(1000);
      expect(scales().map((scale) => scale?.map((end) => Math.round(1e6 * (end ?? 0)) / 1e6))).toEqual(
        before,
      );
    }
  });

  test('a plot keeps its scale when percent are chosen before its range is known', () => {
    const { model } = openTrend({ rangeMode: 'individual' }, 5000);
    const scale = () =>
      model.traces
        .trace(0)
        ?.yAxisInfo.getYAxisScale()
        .map((end) => Math.round(Number(end)));
    model.traces.setYAxisScale(320, 360, [0]);
    vi.advanceTimersByTime(1000);
    model.unitsInPercentage = true;
    vi.advanceTimersByTime(1000);
    expect(scale()).toEqual([320, 360]);
    vi.advanceTimersByTime(5000);
    expect(scale()).toEqual([320, 360]);
    model.unitsInPercentage = false;
    vi.advanceTimersByTime(1000);
    model.requestServerStateUpdate();
    vi.advanceTimersByTime(1000);
    expect(scale()).toEqual([320, 360]);
  });

  test('an interval takes another subscription, and nothing of the last one', () => {
    const { model, trend } = openTrend();
    const previous = trend.values.pointHistorySubscription;
    model.timeData.setSampleInterval(MINUTE, true);
    vi.advanceTimersByTime(100);
    expect(trend.values.subscribedOptions).toEqual({ sampleInterval: MINUTE, sampleMode: 1, numSamples: 61 });
    expect(trend.values.pointHistorySubscription).not.toBe(previous);
    const packet = trend.values.trendData();
    const late = historyOf(NOON + 5000, plot(PointValueType.DT_DBLE, [{ dble: 1 }], GOOD));
    previous?.processResponse({ subscribeId: '1', function: 0, status: 0, historyResponse: late });
    expect(trend.values.trendData()).toBe(packet);
  });

  test('an earlier time that is chosen before the samples of another interval have come stays on show', () => {
    const { trend } = openTrend();
    trend.ChartRequestChangeSampleInterval(MINUTE, LIVE, 0);
    trend.Date = oleDate(NOON - HOUR);
    vi.advanceTimersByTime(100);
    expect([trend.Date, trend.settings.isRealtime]).toEqual([oleDate(NOON - HOUR), false]);
  });

  test.each([true, false])('an earlier time stays on show after a longer interval, live: %s', (realtime) => {
    vi.setSystemTime(NOON + 24 * MINUTE);
    const { timeData } = openTrend().model;
    timeData.realtime = realtime;
    vi.advanceTimersByTime(100);
    timeData.setSampleInterval(HOUR, true);
    vi.advanceTimersByTime(100);
    timeData.rightDate = NOON + 14 * MINUTE;
    vi.advanceTimersByTime(100);
    expect([timeData.realtime, timeData.rightDate]).toEqual([false, NOON + 14 * MINUTE]);
  });

  test('samples that stop coming are told, and asked for again', () => {
    const { trend, silence } = openTrend();
    vi.advanceTimersByTime(MINUTE);
    const { status, age } = trend.outdatedNotice;
    expect(status()).toBe('');
    silence.next();
    vi.advanceTimersByTime(30_000);
    expect(status()).toBe('Not live');
    expect(age()).toBe('Last updated 30 seconds ago');
    trend.reload();
    vi.advanceTimersByTime(100);
    expect(status()).toBe('');
    expect(trend.Date).toBe(oleDate(NOON + 1.5 * MINUTE));
  });

  test('after a sleep, samples that come are live, and the last one may be as old as the sleep', () => {
    const services = { lastHeardTime: NOON - HOUR } as CorvaneServices;
    vi.spyOn(ServerDataProvider, 'corvaneServices', 'get').mockReturnValue(() => services);
    const { trend, silence } = openTrend();
    const told = vi.fn();
    trend.values.isOutdated.subscribe(told);
    vi.advanceTimersByTime(MINUTE);
    expect(told).not.toHaveBeenCalled();
    silence.next();
    vi.advanceTimersByTime(30_000);
    expect(trend.outdatedNotice.age()).toBe('Last updated 1 hour ago');
  });

  test('a history that is refused is told, and asked for again', () => {
    const { model, trend, chart, refuse } = openTrend();
    const { status } = trend.outdatedNotice;
    refuse(true);
    model.timeData.rightDate = NOON - DAY;
    vi.advanceTimersByTime(100);
    const look = () => ({ notice: status(), rows: endsOf(model, chart)[0] });
    expect(look()).toEqual({ notice: 'This part of the history could not be loaded', rows: 0 });
    refuse(false);
    trend.reload();
    vi.advanceTimersByTime(100);
    expect(look()).toEqual({ notice: '', rows: 721 });
  });

  test('a reload takes nothing from a history that is under way', () => {
    const { model, trend, chart } = openTrend();
    model.timeData.rightDate = NOON - DAY;
    for (let count = 0; count < 9; count++) {
      vi.advanceTimersByTime(1);
      trend.reload();
    }
    vi.advanceTimersByTime(MINUTE);
    expect(endsOf(model, chart)).toEqual([721, NOON - DAY - HOUR, NOON - DAY]);
  });

  test('leaves nothing behind', () => {
    const { trend, close, endServices } = openTrend();
    const subscriptions = [trend.values.currentValuesSubscription, trend.values.pointHistorySubscription];
    close();
    vi.advanceTimersByTime(100);
    expect(subscriptions.map((subscription) => subscription?.status)).toEqual([0, 0]);
    endServices();
    expect(vi.getTimerCount()).toBe(0);
  });
});

const timesOf = ({ rows }: TrendChartDouble) => (rows ?? []).map(([time]) => time);

/** The number of rows in the window, and the times of the first and the last one. */
function endsOf({ timeData }: LimitsTrendDataModel, chart: TrendChartDouble): unknown[] {
  const [left, right] = timeData.dateWindow as [number, number];
  const times = timesOf(chart).filter((time) => time != null && time >= left && time <= right);
  return [times.length, times[0], times.at(-1)];
}
