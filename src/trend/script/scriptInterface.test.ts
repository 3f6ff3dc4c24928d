import { beforeEach, expect, test } from 'vitest';
import { createTrend, recordSignals } from '#hosts/trend/TrendChartDouble.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';
import { ScriptInterfaceFactory } from './ScriptInterfaceFactory.ts';
import type { ScriptInterfaceRoot } from './ScriptInterfaceRoot.ts';
import type { TraceScriptInterface } from './TraceScriptInterface.ts';

let model: DataModel;
let script: ScriptInterfaceRoot;
let trace: TraceScriptInterface;

beforeEach(() => {
  const { model: dataModel, chart } = createTrend();
  model = dataModel;
  script = new ScriptInterfaceFactory().createScriptInterface(model);
  trace = script.traces.addEmptyTrace(3) as TraceScriptInterface;
  model.start();
  chart.plotArea = { x: 0, y: 0, w: 400, h: 200 };
  model.updateData([1000, 2000, 3000].map((time) => [time, time / 100]));
});

const write = (target: object, ...values: object[]) =>
  values.forEach((value) => void Object.assign(target, value));

test.each<{ name: string; call?: () => void; read: () => unknown; result: unknown }>([
  {
    name: 'the looks of a trace',
    call: () => write(trace, { color: 'red', units: 'bar', visible: false }),
    read: () => model.traces.trace(3),
    result: expect.objectContaining({ color: 'red', units: 'bar', visible: false }),
  },
  { name: 'the scale of a trace', read: () => trace.getYAxisScale(), result: [9.8, 30.2] },
  {
    name: 'a new scale ends auto scale',
    call: () => {
      trace.continuousAutoScale = true;
      trace.setYAxisScale([0, 50]);
    },
    read: () => [trace.getYAxisScale(), trace.continuousAutoScale],
    result: [[0, 50], false],
  },
  {
    name: 'a scale from two input fields',
    call: () => trace.setYAxisScale(['5', '50']),
    read: () => trace.getYAxisScale(),
    result: [5, 50],
  },
  {
    name: 'a scale on a stacked chart, whose strip it leaves to the others',
    call: () => {
      script.traces.addEmptyTrace(4);
      script.yAxisMode = YAxisMode.Stacked;
      trace.setYAxisScale([0, 100]);
    },
    read: () => [trace.getYAxisScale(), model.traces.trace(3)?.yAxisInfo.getYAxisScale()],
    result: [
      [0, 100],
      [-115, 105],
    ],
  },
  {
    name: 'the present scale does not',
    call: () => {
      trace.setYAxisScale([0, 50]);
      trace.continuousAutoScale = true;
      trace.setYAxisScale([0, 50]);
    },
    read: () => trace.continuousAutoScale,
    result: true,
  },
  {
    name: 'a tick width of nothing',
    call: () => write(script.yAxis, { tickLineWidth: 3 }, { tickLineWidth: null }),
    read: () => [script.yAxis.tickLineWidth, script.xAxis.tickLineWidth],
    result: [3, 1],
  },
  {
    name: 'a locked axis',
    call: () => write(script.yAxis, { locked: true }),
    read: () => model.traceCanvas.verticalZoomEnabled,
    result: false,
  },
  {
    name: 'the background of the plot',
    call: () => write(script.traceCanvas, { backgroundColor: 'red' }),
    read: () => model.traceCanvas.backgroundColor,
    result: 'red',
  },
  {
    name: 'a minimized legend stays in its place',
    call: () => write(script.legend, { minimized: true }, { dockPosition: 'left' }),
    read: () => script.legend.dockPosition,
    result: null,
  },
  {
    name: 'a legend without a place is hidden',
    call: () => write(script.legend, { dockPosition: 'left' }, { dockPosition: null }),
    read: () => script.legend.visible,
    result: false,
  },
  {
    name: 'one scale for all traces',
    call: () => write(script, { yAxisMode: YAxisMode.Stacked }, { multiScale: false }),
    read: () => script.yAxisMode,
    result: YAxisMode.Single,
  },
  {
    name: 'stacked scales are several',
    call: () => write(script, { yAxisMode: YAxisMode.Stacked }, { multiScale: true }),
    read: () => script.yAxisMode,
    result: YAxisMode.Stacked,
  },
  { name: 'the width of the plot', read: () => script.canvasWidth, result: 400 },
  {
    name: 'the rows in view',
    read: () => script.getVisibleDataAsStrings().map(([, value]) => value),
    result: ['Trace0003', '10', '20', '30'],
  },
  { name: 'no events', read: () => script.getVisibleEventDataAsStrings(), result: [] },
])('$name', ({ call, read, result }) => {
  call?.();
  expect(read()).toEqual(result);
});

test('a trace keeps its object while it exists', () => {
  const { traces } = script;
  const raised = recordSignals(model.traces, 'added');
  expect(traces.addEmptyTrace(3)).toBe(trace);
  expect(traces.trace(3)).toBe(trace);
  expect(raised).toEqual([]);

  model.traces.add(0);
  expect(traces.trace(0)?.id).toBe(0);
  model.traces.add(1, false);
  expect(traces.trace(1)).toBeNull();
  expect(traces.addEmptyTrace(1)?.id).toBe(1);
  expect(traces.addEmptyTrace()?.id).toBe(2);
  expect(traces.addEmptyTrace(32)).toBeNull();

  expect(traces.removeTrace(3), 'removed').toBe(true);
  expect(traces.removeTrace(3), 'removed again').toBe(false);
  expect(traces.count).toBe(3);
  expect(traces.trace(3)).toBeNull();
  expect(traces.addEmptyTrace(3)).not.toBe(trace);
});

test('hairlines come in their order, as copies', () => {
  for (const date of [3000, 1000, 2000]) model.hairlines.add(date);
  const { hairlines } = script;
  expect(hairlines.hairlines.map(({ date }) => date)).toEqual([1000, 2000, 3000]);
  expect(hairlines.hairline(1500)).toBeNull();
  const hairline = hairlines.hairline(2000);
  const [value] = hairline?.values ?? [];
  expect(value).toEqual({ traceId: 3, value: 20, enumString: null });
  Object.assign(value ?? {}, { value: 0 });
  expect(hairline?.getValue(3)).toBe(20);
});
