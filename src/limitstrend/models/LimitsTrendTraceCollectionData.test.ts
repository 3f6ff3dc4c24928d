import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  createLimitsTrend,
  type LimitsTrendLoggerDouble,
  plotRecord,
} from '#hosts/trend/limitsTrendFixture.ts';
import { recordSignals, type TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import {
  LimitTypeEnum,
  TraceFlagEnum,
  TraceTypeEnum,
  TrendPersistTypeEnum,
  ViewLimitsEnum,
} from './LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from './LimitsTrendDataModel.ts';
import {
  LimitsTrendAutoScaleMode,
  type LimitsTrendTraceCollectionData,
  type ParamsListCallback,
} from './LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from './LimitsTrendTraceData.ts';
import type { PlotDataRecord } from './PlotDataRecord.ts';

const SIGNALS = ['added', 'removed', 'updated', 'visible', 'point', 'param', 'scale', 'selection'];

let model: LimitsTrendDataModel;
let chart: TrendChartDouble;
let logger: LimitsTrendLoggerDouble;
let traces: LimitsTrendTraceCollectionData;
let raised: unknown[][];

beforeEach(() => {
  ({ model, chart, logger } = createLimitsTrend());
  traces = model.traces;
  raised = recordSignals(traces, ...SIGNALS);
});

function setUp(traceId: number, changes?: Partial<PlotDataRecord>): LimitsTrendTraceData {
  return traces.setTraceData(plotRecord(traceId, changes), false) as LimitsTrendTraceData;
}

function names(): unknown[] {
  return raised.splice(0).map(([name]) => name);
}

describe('plots from the host', () => {
  test('a new one is announced with its settings, the same again as an update only', () => {
    const trace = setUp(3);
    expect(trace).toMatchObject({ label: 'FIC3.PV', visible: true, reference: null, limitType: null });
    expect(names()).toEqual(['visible', 'point', 'param', 'scale', 'added']);
    setUp(3);
    expect(names()).toEqual(['updated']);
    setUp(3, { traceName: 'FIC4' });
    expect(names()).toEqual(['point', 'scale', 'updated']);
    expect(trace.yAxisInfo.getYAxisScale()).toEqual([0, 100]);
  });

  test.each([
    { word: 0, type: TraceTypeEnum.Value, limit: null, color: 'rgb(1, 2, 3)' },
    { word: 16, type: TraceTypeEnum.Value, limit: null, color: 'rgb(1, 2, 3)' },
    { word: 1, type: TraceTypeEnum.Aim, limit: LimitTypeEnum.Target, color: 'gray' },
    { word: 3, type: TraceTypeEnum.LimitHigh, limit: LimitTypeEnum.Target, color: '' },
    { word: 18, type: TraceTypeEnum.LimitLow, limit: LimitTypeEnum.Standard, color: 'gray' },
  ])('type word $word', ({ word, type, limit, color }) => {
    setUp(0);
    const trace = setUp(40, { traceTypeProt: word, traceRef: 0 });
    const isLine = type !== TraceTypeEnum.Value;
    expect(trace).toMatchObject({ traceType: type, limitType: limit, color, reference: isLine ? 0 : null });
    expect(trace).toMatchObject({ step: isLine, connectSeparatedPoints: isLine, visible: !isLine });
    expect(traces.trazelsTraces()).toHaveLength(isLine ? 1 : 2);
  });

  test('one that is no longer valid goes, and impossible ones never come', () => {
    setUp(1);
    traces.select(1);
    names();
    expect(setUp(1, { traceFlags: 0 })).toBeNull();
    expect(names()).toEqual(['selection', 'removed']);
    expect(setUp(1, { traceFlags: 0 }), 'a plot that was never there').toBeNull();
    expect(logger.takeProblems()).toEqual([]);
    for (const id of [128, -1]) expect(setUp(id), `plot ${id}`).toBeNull();
    expect(names()).toEqual([]);
    expect(logger.takeProblems()).toHaveLength(4);
  });

  test('a selected plot that is hidden clears the selection', () => {
    setUp(1);
    traces.select(1);
    setUp(1, { traceFlags: TraceFlagEnum.Valid });
    expect(traces.anyTraceSelected).toBe(false);
  });

  test('a series is applied without a signal or a redraw', () => {
    const { redraws } = chart;
    traces.setTraceData(plotRecord(1), true);
    traces.setTraceData(plotRecord(1, { traceName: 'other' }), true);
    expect(names()).toEqual([]);
    expect(chart.redraws).toBe(redraws);
    setUp(1);
    expect(names()).toContain('updated');
  });

  test('a scale in percent is one of the point range', () => {
    model.unitsInPercentage = true;
    const range = { displayYRangeHigh: 50, pointYRangeLow: 100, pointYRangeHigh: 300 };
    expect(setUp(1, range).yAxisInfo.getYAxisScale()).toEqual([100, 200]);
    const unknown = { pointYRangeLow: null, pointYRangeHigh: null };
    expect(setUp(2, unknown).yAxisInfo.getYAxisScale()).toEqual([null, null]);
  });
});

describe('the lines of a value plot', () => {
  const [AIM, LOW, HIGH] = [1, 2, 3];
  const [TARGET, STANDARD, ADVANCED] = [0, 16, 32];

  beforeEach(() => {
    setUp(0);
    setUp(1);
    const lines = [
      AIM | STANDARD,
      HIGH | STANDARD,
      LOW | ADVANCED,
      HIGH | TARGET,
      LOW | TARGET,
      LOW | TARGET,
      AIM | TARGET,
    ];
    for (const [index, traceTypeProt] of lines.entries()) {
      setUp(32 + index, {
        traceTypeProt,
        traceRef: 1,
        paramName: `$SP.Name${index}.Type`,
        paramUnits: 'none',
      });
    }
  });

  test('are listed as far as the view shows them', () => {
    expect(traces.getLimitTracesForTrace(1)).toEqual([33, 35, 36, 37, 38]);
    traces.visibleLimits = ViewLimitsEnum.Advanced;
    expect(traces.getLimitTracesForTrace(1)).toEqual([33, 34, 35, 36, 37, 38]);
    expect(traces.getLimitTracesForTrace(1, false)).toEqual([32, 33, 34, 35, 36, 37, 38]);
    expect(traces.getLimitTracesForTrace(0), 'a plot without limits').toEqual([]);
    expect(traces.getLimitTracesForTrace(9), 'no plot').toEqual([]);
  });

  test('bound its target range', () => {
    expect(traces.getTargetRangeLoHiForTrace(1)).toMatchObject({ lo: { id: 36 }, hi: { id: 35 } });
    expect(traces.getTargetRangeLoHiForTrace(9)).toEqual({ lo: null, hi: null });
  });

  test('have its axis and units, and give it their name', () => {
    model.multiScale = false;
    expect(traces.getYAxesIdx(33)).toBe(0);
    model.multiScale = true;
    expect([1, 33, 9].map((id) => traces.getYAxesIdx(id))).toEqual([1, 1, null]);
    expect(traces.trace(33)).toMatchObject({ units: 'm3/h', limitName: 'Name1', limitTypeName: 'Type' });
    expect(traces.trace(1)?.limitName).toBe('Name3');
    expect(traces.trace(0)?.limitName, 'a plot without limits').toBe('');
    traces.remove(1);
    expect(traces.getYAxesIdx(33)).toBeNull();
    expect(traces.trace(33)?.units).toBe('none');
  });
});

test.each([
  ['$SP.High.Target', 'High', 'Target'],
  ['x$SP..Target.more', '', 'Target'],
  ['$SP.High', '', ''],
  ['SP.High.Target', '', ''],
  [null, '', ''],
])('the limit of parameter %s is "%s" of type "%s"', (param, name, type) => {
  const trace = setUp(40, { traceTypeProt: 2, paramName: param });
  expect({ name: trace.limitName, type: trace.limitTypeName }).toEqual({ name, type });
  expect(logger.takeProblems()).toHaveLength(name || type ? 0 : 2);
});

describe('the parameters of a point', () => {
  const answers: ParamsListCallback[] = [];

  beforeEach(() => {
    vi.useFakeTimers();
    answers.length = 0;
    traces.addSignalListener('requestParamsList', (_name, _id: number, answer: ParamsListCallback) =>
      answers.push(answer),
    );
    // As a legend does, which shows them at once.
    traces.addSignalListener('availableParams', (_name, id: number) => traces.trace(id)?.availableParams);
    return () => vi.useRealTimers();
  });

  test.each([
    ['TEMP|PV||alpha|TEMP', ['TEMP', 'alpha']],
    ['PV', []],
    ['', []],
    [null, []],
  ])('answer %s', (answer, own) => {
    const trace = setUp(1);
    expect(trace.availableParams).toEqual(['PV', 'OP', 'SP']);
    expect(trace.availableParams, 'asked for again before the answer').toEqual(['PV', 'OP', 'SP']);
    vi.runAllTimers();
    answers[0]?.(answer);
    vi.runAllTimers();
    expect(trace.availableParams).toEqual(['PV', 'OP', 'SP', null, ...own]);
    expect(answers).toHaveLength(1);
  });

  test('are asked for again for another point, and late answers are ignored', () => {
    const trace = setUp(1);
    void trace.availableParams;
    vi.runAllTimers();
    trace.point = 'other';
    answers[0]?.('OLD');
    void trace.availableParams;
    vi.runAllTimers();
    answers[1]?.('NEW');
    expect(trace.availableParams.at(-1)).toBe('NEW');
    expect(answers).toHaveLength(2);
  });
});

test('dropped points fill the value plots that have none', () => {
  const empty = { traceName: null, paramName: null };
  for (const id of [0, 2, 40]) setUp(id, empty);
  setUp(1);
  const drop = (...itemNames: unknown[]) =>
    traces.addTracesFromClipboard(
      JSON.stringify({ context: { items: [null, ...itemNames.map((itemName) => ({ tag: { itemName } }))] } }),
    );
  for (const text of ['{', 'null', '{"context":{"items":5}}']) traces.addTracesFromClipboard(text);
  expect(logger.takeProblems()).toHaveLength(1);
  drop('A.PV', 'B', 7, '.SP', 'C.X.Y', 'D.PV', 'E.PV');
  expect(traces.traces().map(({ label }) => label)).toEqual(['A.PV', 'FIC1.PV', 'C.X.Y', 'Trace0040']);
  expect(logger.takeProblems().map((line) => line.split(' .. ')[1])).toEqual([
    'invalid itemName B',
    'point or param is null or empty',
    'no more unconfigured traces available',
  ]);
});

test("an operator's scale ends the default one, and can be taken back", () => {
  setUp(0);
  const hidden = setUp(1, { traceFlags: TraceFlagEnum.Valid });
  traces.autoScaleByDefault = LimitsTrendAutoScaleMode.All;
  model.saveConfigurationToServer();
  const scale = (high: number) => {
    for (const axis of [traces.singleYAxisInfo, ...traces.traces().map(({ yAxisInfo }) => yAxisInfo)]) {
      axis.setYAxisScale(0, high);
    }
  };
  model.withoutUpdatesToTrendDataObject(() => scale(100));
  expect(traces.autoScaleByDefault).toBe(LimitsTrendAutoScaleMode.All);
  scale(7);
  expect(traces.autoScaleByDefault).toBe(LimitsTrendAutoScaleMode.None);
  traces.revertToSavedScales();
  expect(traces.trace(0)?.yAxisInfo.getYAxisScale()).toEqual([0, 100]);
  expect(hidden.yAxisInfo.getYAxisScale()).toEqual([0, 7]);
});

test('value plots are saved, in a trend of ranges only their scales', () => {
  setUp(2);
  setUp(40, { traceTypeProt: 2, traceRef: 2 });
  const { traces: saved, autoScaleByDefault } = traces.saveConfiguration();
  expect(Object.keys(saved as object)).toEqual(['2']);
  expect(autoScaleByDefault).toBe(0);
  expect((saved as object[])[2]).toMatchObject({ point: 'FIC2', param: 'PV', units: 'm3/h' });
  expect((saved as object[])[2]).not.toHaveProperty('selected');
  model.persistType = TrendPersistTypeEnum.InRangeOnly;
  expect(traces.saveConfiguration()).toEqual({ traces: [undefined, undefined, [0, 100]] });
});
