import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { createConnectedTrend } from '#hosts/trend/createConnectedTrend.ts';
import { recordSignals, type TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';
import { RuntimeFlagsEnum, TrendFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';

const HOUR = 3_600_000;
const NOON = Date.UTC(2024, 0, 15, 12);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function startTrend(prepare: (plant: TrendDataObjectDouble) => void = () => {}) {
  const plant = new TrendDataObjectDouble();
  prepare(plant);
  const trend = createConnectedTrend(plant);
  vi.advanceTimersByTime(1000);
  plant.takeCalls();
  return { plant, ...trend };
}

test('shows what the trend data object delivers and sends nothing of it back', () => {
  const plant = new TrendDataObjectDouble();
  plant.settings.flags |= TrendFlagEnum.CurrentPlotSelected;
  plant.settings.currentTrace = 1;
  plant.settings.zoom = [0, 0.5, 0, 1];
  const { model, chart } = createConnectedTrend(plant);
  const started = recordSignals(model, 'configurationDataReceived', 'firstDataRendered');
  vi.advanceTimersByTime(1000);

  expect(plant.takeCalls()).toEqual(['ResolveDelayedBinding']);
  expect(started.flat()).toEqual(['configurationDataReceived', 'firstDataRendered']);
  expect(model.timeData.dateWindow).toEqual([NOON - HOUR, NOON]);
  expect(model.traces.selected).toEqual([1]);
  expect(chart.calls).toContain('zoom by 0,0.5,0,1');
  expect(chart.rows).toHaveLength(721);
  expect(model.legend.dockPosition).toBe('bottom');
  expect(model.configurationChanged).toBe(false);

  plant.tick();
  vi.advanceTimersByTime(1);
  expect(model.timeData.rightDate).toBe(NOON + 5000);
  expect(model.dataCache.getTraceDataCache(0)?.getCurrentValue()).toBeCloseTo(53.1);
  expect(plant.takeCalls()).toEqual([]);
});

function trace(model: LimitsTrendDataModel, id: number): LimitsTrendTraceData {
  return model.traces.trace(id) as LimitsTrendTraceData;
}

type Change = (trend: { model: LimitsTrendDataModel; chart: TrendChartDouble }) => unknown;

// In Berlin, 45306.5 is 13:00 on 2024-01-15, an hour ahead of UTC.
test.each<[string, Change, string[]]>([
  [
    'a period that is offered',
    ({ model }) => model.timeData.setPeriod(3),
    ['ChartRequestChangeTimePeriod 3 12 45306.5 -60', 'ChartRequestRuntimeData -1 5761 45306.45833333333'],
  ],
  [
    'another period',
    ({ model }) => model.timeData.setPeriod(0, HOUR / 2),
    ['ChartRequestCustomTimePeriod 0 45306.5 -60 361'],
  ],
  [
    'another sample interval, which makes all samples outdated',
    ({ model }) => model.timeData.setSampleInterval(60_000, true),
    ['ChartRequestChangeSampleInterval 60000 14 45306.5 -60', 'ChartRequestRuntimeData -1 61 45306.5'],
  ],
  [
    'an earlier window, which pauses the trend',
    ({ model }) => model.timeData.setDateWindow(null, NOON - 12 * HOUR),
    ['Date 45306', 'Flags 8', 'ChartRequestRuntimeData -1 721 45306'],
  ],
  [
    'a zoom along the time, which pauses the trend',
    ({ model, chart }) => {
      chart.zoomed.add('x');
      model.traceCanvas.fireZoomed([NOON - 0.75 * HOUR, NOON - 0.25 * HOUR]);
    },
    ['OnZoomLevelChanged 0.25 0.75 0 1', 'Flags 8'],
  ],
  [
    'a zoom that reaches back before the time window',
    ({ model, chart }) => {
      chart.zoomed.add('x');
      model.traceCanvas.fireZoomed([NOON - 1.5 * HOUR, NOON - 0.5 * HOUR]);
    },
    ['OnZoomLevelChanged -0.5 0.5 0 1', 'Flags 8', 'ChartRequestRuntimeData -1 721 45306.45833333333'],
  ],
  ['a pan without a zoom', ({ model }) => model.traceCanvas.pan([0, 1], []), []],
  ['one scale for all', ({ model }) => Object.assign(model, { multiScale: false }), ['Flags 4']],
  [
    'percent',
    ({ model }) => Object.assign(model, { unitsInPercentage: true }),
    ['ChartRequestChangePercentMode 1'],
  ],
  [
    "a plot's scale",
    ({ model }) => model.traces.setYAxisScale(20, 80, [0]),
    ['PlotRequestChangeRange 0 20 80'],
  ],
  [
    "a plot's colour",
    ({ model }) => Object.assign(trace(model, 0), { color: 'rgb(255, 165, 0)' }),
    ['PlotRequestChangeColor 0 42495'],
  ],
  [
    'the legend',
    ({ model }) => {
      model.legend.dockPosition = 'left';
      model.legend.widthPerc = 40;
    },
    ['ViewInfo 16', 'ChartRequestSplitterPosition 40 30'],
  ],
  [
    'a selection, which brings limits',
    ({ model }) => model.traces.select(2),
    ['ChartRequestPlotSelected 2 1', 'ChartRequestServerStateUpdateAndEcho'],
  ],
  [
    'a plot without limits switched off',
    ({ model }) => Object.assign(trace(model, 2), { visible: false }),
    ['PlotRequestChangeEnabled 2 0', 'ChartRequestServerStateUpdateAndEcho'],
  ],
  [
    'another point',
    ({ model }) => Object.assign(trace(model, 2), { point: 'FI331' }),
    [
      'PlotRequestChangePointName 2 FI331',
      'ChartRequestServerStateUpdateAndEcho',
      'ChartRequestRuntimeData 2 721 45306.5',
    ],
  ],
  ['saving', ({ model }) => model.saveConfigurationToServer(), ['ChartRequestSave 0 0 0 1 0 1']],
])('passes on %s', (_name, change, requests) => {
  const { plant, model, chart } = startTrend();
  change({ model, chart });
  vi.advanceTimersByTime(1000);
  expect(plant.takeCalls()).toEqual(requests);
});

test("doesn't take what still comes of a plot's old point for the new one", () => {
  const { plant, model } = startTrend();
  const answers: (() => void)[] = [];
  plant.deliver = (answer) => answers.push(answer);
  trace(model, 2).point = 'FI331';
  plant.tick();
  vi.advanceTimersByTime(1000);
  const samples = model.dataCache.getTraceDataCache(2);
  expect(samples?.getBuffer()).toHaveLength(0);
  expect(samples?.getCurrentValue()).toBeNull();
  plant.deliver = (answer) => answer();
  for (const answer of answers) answer();
  vi.advanceTimersByTime(1000);
  expect(samples?.getBuffer().length).toBeGreaterThan(700);
});

test.each<[string, (model: LimitsTrendDataModel, change: () => void) => void]>([
  [
    'while it follows the trend data object',
    (model, change) => model.withoutUpdatesToTrendDataObject(change),
  ],
  [
    'from a suspension to its end',
    (model, change) => {
      model.suspendUpdatesToTrendDataObject();
      change();
      model.resumeUpdatesToTrendDataObject();
    },
  ],
])('keeps changes to itself %s', (_name, make) => {
  const { plant, model } = startTrend();
  make(model, () => {
    model.timeData.setPeriod(3);
    model.traces.select(2);
    model.multiScale = false;
    trace(model, 0).visible = false;
  });
  vi.advanceTimersByTime(1000);
  expect(plant.takeCalls()).toEqual([]);
  expect(model.configurationChanged).toBe(false);
});

describe('asks for the samples of a new window', () => {
  const isForSamples = (call: string) => call.startsWith('ChartRequestRuntimeData');

  test('once, when the last of several changes is confirmed, however late', () => {
    const { plant, model } = startTrend();
    const answers: (() => void)[] = [];
    plant.deliver = (answer) => answers.push(answer);
    model.timeData.setSampleInterval(60_000, false);
    model.timeData.setPeriod(3);
    vi.advanceTimersByTime(60_000);
    expect(answers).toHaveLength(2);
    expect(plant.takeCalls().filter(isForSamples)).toEqual([]);

    answers[0]?.();
    vi.advanceTimersByTime(1000);
    expect(plant.takeCalls()).toEqual([]);
    answers[1]?.();
    vi.advanceTimersByTime(1000);
    expect(plant.takeCalls()).toEqual(['ChartRequestRuntimeData -1 481 45306.5']);
    expect(answers).toHaveLength(3);
  });

  test('two at least, for a window shorter than their interval', () => {
    const { plant, model, chart } = startTrend();
    model.timeData.setPeriod(1);
    vi.advanceTimersByTime(1000);
    model.timeData.setSampleInterval(HOUR, true);
    vi.advanceTimersByTime(1000);
    expect(plant.takeCalls().at(-1)).toBe('ChartRequestRuntimeData -1 2 45306.5');
    expect(chart.rows).toHaveLength(2);
  });

  test('up to the newest one, however long their interval, for a window that reaches past it', () => {
    const { plant, model } = startTrend();
    model.timeData.setPeriod(3);
    model.timeData.rightDate = plant.now + HOUR / 2;
    vi.advanceTimersByTime(1000);
    model.timeData.setSampleInterval(HOUR, true);
    vi.advanceTimersByTime(1000);
    expect(model.dataCache.getDateRange()[1]).toBe(NOON);
  });

  test('once, for a view zoomed out to more than is kept otherwise', () => {
    const { plant, model, chart } = startTrend();
    model.timeData.realtime = false;
    chart.zoomed.add('x');
    model.traceCanvas.fireZoomed([NOON - 24 * HOUR, NOON]);
    for (let count = 0; count < 9; count++) {
      vi.advanceTimersByTime(5000);
      plant.tick();
    }
    expect(plant.takeCalls().filter(isForSamples)).toHaveLength(1);
    expect(model.dataCache.measureMissing(model.timeData.visibleDateWindow)).toBe(0);
  });

  test('once, when the change is confirmed twice', () => {
    const { plant, model } = startTrend();
    plant.deliver = (answer) => {
      answer();
      answer();
    };
    model.timeData.setPeriod(3);
    vi.advanceTimersByTime(20_000);
    expect(plant.takeCalls().filter(isForSamples)).toHaveLength(1);
    expect(model.dataCache.getDateRange()[0]).toBe(NOON - 9 * HOUR);
  });

  test('once, when the answer comes in parts, by plot and by time', () => {
    const { plant, model } = startTrend();
    plant.deliver = (answer) => {
      if (!isForSamples(plant.calls.at(-1)?.[0] ?? '')) answer();
    };
    const end = NOON - 12 * HOUR;
    model.timeData.rightDate = end;
    vi.advanceTimersByTime(1000);
    for (const { id } of model.traces.traces()) {
      for (const part of [0, 1]) {
        const dates = Array.from({ length: 361 }, (_, index) => end - (360 * part + index) * 5000);
        const [biases, values] = [dates.map(() => 0), dates.map(() => 50)];
        const alarms = { alarms: null, mostImportantAlarms: null };
        model.setRuntimeData({ flags: part, traces: [id], dates, biases, values, ...alarms });
        vi.advanceTimersByTime(100);
      }
    }
    expect(plant.takeCalls().filter(isForSamples)).toHaveLength(1);
    expect(model.dataCache.measureMissing(model.timeData.dateWindow)).toBe(0);
  });

  test.each([0, 5])('three times at most, while a plot has only live samples, %d minutes late', (minutes) => {
    const { plant, model } = startTrend();
    Object.assign(plant.plots[0] ?? {}, { enabled: false });
    model.dataCache.clear();
    model.timeData.setPeriod(3);
    for (let count = 0; count < 60; count++) {
      vi.advanceTimersByTime(5000);
      plant.tick();
      const sample = { dates: [plant.now - minutes * 60_000], biases: [0], values: [50] };
      const alarms = { alarms: null, mostImportantAlarms: null };
      model.setRuntimeData({ flags: RuntimeFlagsEnum.RealTimeUpdate, traces: [0], ...sample, ...alarms });
    }
    expect(plant.takeCalls().filter(isForSamples).length).toBeLessThan(4);
  });

  test('up to now only, when the trend goes live again', () => {
    const { plant, model } = startTrend();
    model.timeData.setDateWindow(null, NOON - 12 * HOUR);
    vi.advanceTimersByTime(1000);
    plant.now += HOUR / 2;
    vi.advanceTimersByTime(HOUR / 2);
    plant.takeCalls();
    model.timeData.realtime = true;
    vi.advanceTimersByTime(1000);
    expect(plant.takeCalls()).toEqual(['Flags 12', 'ChartRequestRuntimeData -1 721 45306.52083333333']);
    expect(model.timeData.rightDate).toBe(plant.now);
  });

  test('of the past only, once, however far the window reaches: later ones would keep live ones from being drawn', () => {
    const { plant, model } = startTrend();
    plant.deliver = (answer) => {
      if (isForSamples(plant.calls.at(-1)?.[0] ?? '')) setTimeout(answer, 6000);
      else answer();
    };
    const lastSamples: unknown[] = [];
    for (const end of [plant.now - HOUR, plant.now + HOUR / 4]) {
      model.timeData.rightDate = end;
      for (let count = 0; count < 12; count++) {
        vi.advanceTimersByTime(5000);
        plant.tick();
      }
      const requests = plant.calls.splice(0).filter(([member]) => isForSamples(member));
      lastSamples.push(requests.map(([, , , date]) => Math.round(((date as number) - 45306.5) * 1440)));
    }
    expect(lastSamples).toEqual([[-60], [1]]);
  });

  test.each([
    { minutes: 5, seconds: 5 },
    { minutes: 120, seconds: 5 },
    { minutes: 120, seconds: 60 },
  ])('before the new time, when a clock is set back by $minutes min, each $seconds s', (row) => {
    const { plant, model, chart } = startTrend();
    plant.tick();
    // Samples that were lost have been asked for already.
    plant.now += 60_000;
    plant.tick();
    vi.advanceTimersByTime(5000);
    model.timeData.setSampleInterval(1000 * row.seconds, false);
    vi.advanceTimersByTime(1000);
    plant.now -= 60_000 * row.minutes;
    for (let count = 0; count < 3; count++) {
      plant.tick();
      vi.advanceTimersByTime(5000);
    }
    expect(model.timeData.realtime).toBe(true);
    expect([model.timeData.rightDate, chart.rows?.at(-1)?.[0]]).toEqual([plant.now, plant.now]);
    expect(model.dataCache.measureMissing(model.timeData.dateWindow)).toBe(0);
  });

  test('of a plot that comes unasked, once', () => {
    const { plant, model } = startTrend();
    plant.deliver = (answer) => void setTimeout(answer, 3000);
    plant.plots.push({ ...(plant.plots[2] as (typeof plant.plots)[0]), id: 3, ref: 3 });
    plant.sendPlots();
    vi.advanceTimersByTime(1000);
    plant.sendPlots();
    vi.advanceTimersByTime(5000);
    expect(plant.takeCalls()).toEqual(['ChartRequestRuntimeData 3 721 45306.5']);
    expect(model.dataCache.getTraceDataCache(3)?.getBuffer().length).toBe(721);
  });

  test('that live ones have left out, once for each hole', () => {
    const { plant, model } = startTrend();
    const missing: number[] = [];
    for (const lose of [
      () => Object.assign(plant, { now: plant.now + 21_000 }),
      () => model.dataCache.clear(),
    ]) {
      lose();
      for (let count = 0; count < 2; count++) {
        plant.tick();
        vi.advanceTimersByTime(1000);
      }
      missing.push(model.dataCache.measureMissing(model.timeData.dateWindow));
    }
    expect(missing).toEqual([0, 0]);
    expect(plant.takeCalls()).toHaveLength(2);

    // The plant doesn't know them either.
    plant.deliver = () => {};
    plant.now += 21_000;
    for (let count = 0; count < 9; count++) {
      plant.tick();
      vi.advanceTimersByTime(5000);
    }
    expect(plant.takeCalls()).toHaveLength(1);
  });

  test('again, once, when no answer comes, also after a later hole', () => {
    const { plant, model } = startTrend();
    plant.now += 21_000;
    plant.tick();
    vi.advanceTimersByTime(1000);
    plant.takeCalls();
    plant.deliver = (answer) => {
      if (!isForSamples(plant.calls.at(-1)?.[0] ?? '')) answer();
    };
    model.timeData.rightDate = NOON - 12 * HOUR;
    for (let count = 0; count < 9; count++) {
      vi.advanceTimersByTime(5000);
      plant.tick();
    }
    expect(plant.takeCalls().filter(isForSamples)).toHaveLength(2);
  });

  test('again, when those under way have another interval', () => {
    const { plant, model } = startTrend();
    const answers: (() => void)[] = [];
    const answerAll = () => {
      for (const answer of answers.splice(0)) {
        answer();
        vi.advanceTimersByTime(1000);
      }
    };
    plant.deliver = (answer) => answers.push(answer);
    model.timeData.setDateWindow(null, NOON - 12 * HOUR);
    vi.advanceTimersByTime(1000);
    answerAll();
    model.timeData.setSampleInterval(60_000, false);
    vi.advanceTimersByTime(1000);
    answerAll();
    answerAll();
    expect(model.dataCache.getTraceDataCache(0)?.getBuffer().length).toBe(61);
  });

  test('also when the date is corrected late, however often that is told', () => {
    const { plant, model } = startTrend();
    plant.deliver = () => {};
    model.timeData.rightDate = NOON - 12 * HOUR;
    vi.advanceTimersByTime(1000);
    plant.deliver = (answer) => answer();
    plant.settings.date -= 60_000;
    for (let count = 0; count < 4; count++) {
      plant.sendSettings();
      vi.advanceTimersByTime(5000);
    }
    expect(model.dataCache.measureMissing(model.timeData.dateWindow)).toBe(0);
  });

  test('also when a late answer has the date of the nearest sample', () => {
    const { plant, model } = startTrend();
    plant.deliver = (answer) => void setTimeout(answer, 500);
    model.timeData.rightDate = NOON - 12 * HOUR + 3000;
    vi.advanceTimersByTime(2000);
    expect(model.dataCache.measureMissing(model.timeData.dateWindow)).toBe(0);
  });

  test('also when one of the changes is never confirmed', () => {
    const { plant, model } = startTrend();
    plant.deliver = () => {};
    model.timeData.setPeriod(1);
    vi.advanceTimersByTime(60_000);
    plant.deliver = (answer) => answer();
    model.timeData.setPeriod(3);
    vi.advanceTimersByTime(20_000);
    expect(plant.takeCalls().filter(isForSamples)).toEqual([
      'ChartRequestRuntimeData -1 5761 45306.45833333333',
    ]);
  });
});

test('a slower answer undoes no later change', () => {
  const { plant, model } = startTrend();
  const answers: (() => void)[] = [];
  plant.deliver = (answer) => answers.push(answer);
  model.timeData.setPeriod(3);
  vi.advanceTimersByTime(10);
  model.timeData.setPeriod(1);
  answers.shift()?.();
  expect(model.timeData.period).toBe(HOUR / 3);
  vi.advanceTimersByTime(60_000);
  answers.shift()?.();
  expect(model.timeData.period).toBe(HOUR / 3);
});

test('nor does one that comes after the later one, told twice with the date of a sample', () => {
  const { plant, model } = startTrend();
  const answers: (() => void)[] = [];
  plant.deliver = (answer) => answers.push(answer);
  for (const hours of [1, 2]) {
    model.timeData.rightDate = NOON - hours * HOUR + 3000;
    vi.advanceTimersByTime(10);
  }
  for (const answer of [answers.at(-1), answers.at(-1), answers[0]]) answer?.();
  expect(model.timeData.rightDate).toBe(NOON - 2 * HOUR + 3000);
});

test('follows a trend data object that goes live by itself soon after a step into the past', () => {
  const { plant, model } = startTrend();
  model.timeData.rightDate = NOON - 2 * HOUR;
  vi.advanceTimersByTime(2000);
  Object.assign(plant.settings, { date: plant.now, flags: plant.settings.flags | TrendFlagEnum.Realtime });
  plant.sendSettings();
  vi.advanceTimersByTime(12_000);
  expect(model.timeData).toMatchObject({ realtime: true, rightDate: plant.now });
});

test.each<[string, (model: LimitsTrendDataModel) => void]>([
  ['an earlier step', ({ timeData }) => Object.assign(timeData, { rightDate: NOON - HOUR })],
  ['the selection of a plot', ({ traces }) => traces.select(1)],
])('a step into the past stays when the answer to %s comes', (_name, begin) => {
  const { plant, model } = startTrend();
  plant.deliver = (answer) => void setTimeout(answer, 500);
  begin(model);
  vi.advanceTimersByTime(400);
  model.timeData.rightDate = NOON - 2 * HOUR;
  for (let count = 0; count < 20; count++) {
    vi.advanceTimersByTime(100);
    expect(model.timeData).toMatchObject({ realtime: false, rightDate: NOON - 2 * HOUR });
  }
  expect(model.dataCache.measureMissing(model.timeData.dateWindow)).toBe(0);
});

test.each<[string, (model: LimitsTrendDataModel) => void]>([
  ['live', () => {}],
  ['paused', (model) => Object.assign(model.timeData, { realtime: false })],
])('a %s trend with a wrong year is paused, and comes back with the resume', (_name, prepare) => {
  const { plant, model } = startTrend();
  prepare(model);
  vi.advanceTimersByTime(1000);
  model.timeData.rightDate = Date.UTC(2042, 0, 15, 12);
  vi.advanceTimersByTime(1000);
  expect(model.timeData.realtime).toBe(false);
  expect(plant.settings.flags & TrendFlagEnum.Realtime).toBe(0);
  model.timeData.realtime = true;
  vi.advanceTimersByTime(1000);
  plant.tick();
  vi.advanceTimersByTime(1000);
  expect(model.timeData).toMatchObject({ realtime: true, dateWindow: [plant.now - HOUR, plant.now] });
  expect(model.dataCache.measureMissing(model.timeData.dateWindow)).toBe(0);
});

test('a point that is dropped on a free plot keeps its parameter', () => {
  const { plant, model } = startTrend((free) => Object.assign(free.plots[2] ?? {}, { point: '', param: '' }));
  model.traces.addTracesFromClipboard('{"context":{"items":[{"tag":{"itemName":"FIC7.OP.HIGH"}}]}}');
  vi.advanceTimersByTime(1000);
  expect(trace(model, 2)).toMatchObject({ point: 'FIC7', param: 'OP.HIGH' });
  expect(plant.plots[2]).toMatchObject({ point: 'FIC7', param: 'OP.HIGH' });
});

test('gives each plot the parameters of its own point', () => {
  const { plant, model } = startTrend();
  const plots = [0, 1, 2].map((id) => trace(model, id));
  for (const plot of plots) expect(plot.availableParams).toEqual(['PV', 'OP', 'SP']);
  // The first query gets no answer.
  plant.deliver = () => {
    plant.deliver = (answer) => answer();
  };
  vi.advanceTimersByTime(60_000);
  const own = plots.map(({ availableParams }) => availableParams.find((name) => name?.endsWith('.DESC')));
  expect(own).toEqual([undefined, 'PIC204.DESC', 'FI330.DESC']);
});

test('collects the titles of the host trends and finds the number of one', () => {
  const { plant, model } = startTrend();
  // However late the answer comes, somebody waits for it.
  plant.deliver = (answer) => setTimeout(answer, 60_000);
  const ready = recordSignals(model, 'trendTitles');
  expect(model.trendTitles).toBeNull();
  expect(model.trendTitles, 'asked for again before the answer').toBeNull();
  let trendNumber: number | undefined;
  model.fireRequestTrendNumberForName('Reactor 2', (answer) => {
    trendNumber = answer;
  });
  vi.advanceTimersByTime(60_010);
  expect(model.trendTitles).toEqual(['Reactor 1', 'Reactor 2', 'Boiler house']);
  expect(ready).toEqual([['trendTitles']]);
  expect(trendNumber).toBe(9);
});

test('takes settings without a date and waits for the first sample', () => {
  const plant = new TrendDataObjectDouble();
  const { model } = createConnectedTrend(plant);
  plant.settings.date = Date.UTC(1899, 11, 30);
  plant.sendSettings();
  plant.sendPlots();
  expect(model.timeData.rightDate).toBeNull();
  plant.settings.date = NOON;
  plant.sendSettings();
  expect(model.timeData.dateWindow).toEqual([NOON - HOUR, NOON]);
});

test('goes on without a trend data object, and counts nothing as saved', () => {
  const { model, logger, element } = createConnectedTrend(null);
  vi.advanceTimersByTime(10);
  const errors = () =>
    logger
      .takeProblems()
      .filter((line) => line.startsWith('error'))
      .map((line) => line.replace(/^error LimitsTrendDataObjectHelper::|Error[=:] .*$/g, ''));
  expect(errors()).toEqual([
    expect.stringContaining("error attaching handler to 'blink' event"),
    expect.stringContaining("error attaching handler to 'operatorchange' event"),
    expect.stringContaining('findDataObject .. failed to get DataObject from the trend element.'),
    expect.stringContaining('failed to call ResolveDelayedBinding method'),
  ]);

  const plant = new TrendDataObjectDouble();
  plant.attach(element);
  plant.sendSettings();
  plant.sendPlots();
  model.timeData.setPeriod(3);
  vi.advanceTimersByTime(10);
  expect(errors()).toEqual([
    expect.stringContaining(
      'fireRequestChangeTimePeriod .. failed to call ChartRequestChangeTimePeriod method on the trend data object.',
    ),
  ]);
  expect(model.configurationChanged).toBe(true);
  model.saveConfigurationToServer();
  expect(model.configurationChanged).toBe(false);
  vi.advanceTimersByTime(10);
  expect(model.configurationChanged).toBe(true);
});

test("follows the station page's blinking and its operator until it is disposed", () => {
  const listeners = new Map<string, (event: unknown) => void>();
  const page = {
    attachEvent: (name: string, listener: () => void) => listeners.set(name, listener),
    detachEvent: (name: string) => listeners.delete(name),
  };
  vi.stubGlobal('document', { getElementById: () => page });
  const station = new StationDouble().install();
  const { plant, model, bridge } = startTrend(({ settings }) => {
    settings.securityLevel = 5;
  });
  const phases: boolean[] = [];
  model.alarmData.blinkSignal.add((visible) => phases.push(visible));
  for (const phase of [true, 0, null, 1]) listeners.get('onblink')?.({ getAttribute: () => phase });
  expect(phases).toEqual([true, false, false, true]);

  expect(model.configurationSaveAllowed).toBe(true);
  station.host.SecurityLevel = 4;
  listeners.get('onoperatorchange')?.({});
  expect(model.configurationSaveAllowed).toBe(false);

  model.traces.select(1);
  bridge.dispose();
  vi.advanceTimersByTime(1000);
  expect(plant.takeCalls()).toEqual([]);
  expect(listeners.size).toBe(0);
  station.remove();
});
