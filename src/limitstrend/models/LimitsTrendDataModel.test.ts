import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConnectedTrend } from '#hosts/trend/createConnectedTrend.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';
import { TrendFlagEnum, TrendPersistTypeEnum, ViewFlagEnum } from './LimitsTrendConstants.ts';

const HOUR = 3_600_000;
const NOON = Date.UTC(2024, 0, 15, 12);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function startTrend(prepare: (plant: TrendDataObjectDouble) => void = () => {}) {
  const plant = new TrendDataObjectDouble();
  prepare(plant);
  const trend = createConnectedTrend(plant);
  vi.advanceTimersByTime(1000);
  plant.takeCalls();
  return { plant, ...trend };
}

test('once started, it follows the time settings and leaves the rest to the operator', () => {
  const { plant, model } = startTrend();
  Object.assign(plant.settings, {
    flags: TrendFlagEnum.Average,
    viewFlags: ViewFlagEnum.LegendHidden,
    persistType: TrendPersistTypeEnum.InUserTrend,
    securityLevel: 7,
    interval: 60_000,
    periodId: 3,
    date: NOON - HOUR,
  });
  plant.sendSettings();
  const { timeData } = model;
  expect(timeData.realtime).toBe(false);
  expect(timeData.getSampleIntervalLabel()).toBe('*1 min avg');
  // An earlier date moves no window: it is the answer to something older.
  expect(timeData.dateWindow).toEqual([NOON - 8 * HOUR, NOON]);
  expect(model.legend.visible).toBe(true);
  expect(model).toMatchObject({ multiScale: true, persistType: 1, configurationSaveAllowed: true });
});

test('a plot that is hidden at the start is not selected', () => {
  const { model } = startTrend(({ plots, settings }) => {
    Object.assign(plots[1] ?? {}, { enabled: false });
    Object.assign(settings, { flags: settings.flags | TrendFlagEnum.CurrentPlotSelected, currentTrace: 1 });
  });
  expect(model.traces.selected).toEqual([]);
});

test('plots on their way keep their scales when the operator changes to percent', () => {
  const { plant, model } = startTrend();
  plant.deliver = (answer) => void setTimeout(answer, 500);
  const scale = () => model.traces.trace(2)?.yAxisInfo.getYAxisScale();
  const before = [...(scale() ?? [])];
  model.requestServerStateUpdate();
  vi.advanceTimersByTime(400);
  model.unitsInPercentage = true;
  vi.advanceTimersByTime(1000);
  expect(scale()).toEqual(before);
  model.requestServerStateUpdate();
  vi.advanceTimersByTime(1000);
  expect(scale()).toEqual(before);
});

test('a series replaces all plots at once', () => {
  const { plant, model, chart } = startTrend();
  plant.plots.splice(1, 1);
  const redraws = chart.redraws;
  plant.sendPlots();
  expect(model.traces.trace(1)).toBeNull();
  expect(model.traces.trace(2)?.point).toBe('FI330');
  expect(chart.redraws - redraws).toBeLessThan(5);
});

test.each([
  { name: 'after', delay: 0 },
  { name: 'before', delay: 100 },
])('the first full window, which comes $name its plots, is drawn and sets the scales', ({ delay }) => {
  const plant = new TrendDataObjectDouble();
  plant.settings.flags |= TrendFlagEnum.ScaleToVisibleData;
  const sendPlots = plant.sendPlots.bind(plant);
  if (delay) plant.sendPlots = () => void setTimeout(sendPlots, delay);
  const { model, chart } = createConnectedTrend(plant);
  // The chart would find it.
  model.addSignalListener('configurationDataReceived', () =>
    model.traces.trace(1)?.yAxisInfo.setVisibleDataRange(1, 2),
  );
  vi.advanceTimersByTime(1000);
  expect(chart.rows?.length).toBeGreaterThan(1);
  expect(model.traces.trace(1)?.yAxisInfo.getCurrentVisibleRange()).toEqual([0.99, 2.01]);
  model.requestServerStateUpdate();
  vi.advanceTimersByTime(1000);
  expect(model.traces.trace(1)?.yAxisInfo.getCurrentVisibleRange(), 'the plant knows them').toEqual([
    0.99, 2.01,
  ]);
});

test('tells changes of what is saved, which may be the scales alone', () => {
  const { model } = startTrend((plant) => {
    plant.settings.persistType = TrendPersistTypeEnum.InRangeOnly;
  });
  model.timeData.setPeriod(3);
  expect(model.configurationChanged).toBe(false);
  model.traces.setYAxisScale(1, 3, [1]);
  expect(model.configurationChanged).toBe(true);
  model.saveConfigurationToServer();
  vi.advanceTimersByTime(10);
  expect(model.configurationChanged).toBe(false);
});

test('exports what is visible, the newest first', () => {
  const { model } = startTrend((plant) => {
    plant.settings.numSamples = 3;
    plant.settings.periodId = 0;
  });
  const [header, newest, ...older] = model.getVisibleDataAsSingleString(true, false).split('\r\n');
  expect(header).toBe('Timestamp\tTIC101.PV\tPIC204.PV\tFI330.PV');
  expect(older).toHaveLength(2);
  expect(newest?.split('\t')).toHaveLength(4);
  expect(model.getVisibleDataAsSingleString(false, false).split('\r\n').at(-1)).toBe(newest);
});

test('a host without a size for the legend leaves it as it is', () => {
  const { model } = startTrend((plant) => {
    plant.settings.legend = [0, 35];
    plant.settings.viewFlags = ViewFlagEnum.LegendPositionLeft;
  });
  expect(model.legend.saveConfiguration()).toEqual({
    minimized: false,
    position: 'left',
    visible: true,
    widthPerc: 20,
    heightPerc: 35,
  });
});
