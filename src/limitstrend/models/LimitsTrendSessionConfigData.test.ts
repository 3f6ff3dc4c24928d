/*
 * Checks that a limits trend hands its time window, selection, colours and visibility to the next
 * one through the station's dictionary. Most tests call up one display, change it, call up a
 * second on the same station and compare the second's requests and state with what the first left.
 * Time runs on fake timers, so stored entries and answers are there only after the clock has been
 * advanced.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { createConnectedTrend } from '#hosts/trend/createConnectedTrend.ts';
import { TrendDataObjectDouble } from '#hosts/trend/TrendDataObjectDouble.ts';
import { TrendPersistTypeEnum } from './LimitsTrendConstants.ts';
import type { LimitsTrendTraceData } from './LimitsTrendTraceData.ts';

const HOUR = 3_600_000;
const NOON = Date.UTC(2024, 0, 15, 12);

let station: StationDouble;

beforeEach(() => {
  vi.useFakeTimers();
  station = new StationDouble().install();
  // The display was called up for the feed flow, which is plot 2.
  vi.stubGlobal('DisplayDataRepository', { GetValue: () => 'FI330' });
});

afterEach(() => {
  station.remove();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function callUpDisplay(prepare: (plant: TrendDataObjectDouble) => void = () => {}) {
  const plant = new TrendDataObjectDouble();
  plant.settings.persistType = TrendPersistTypeEnum.InUserTrend;
  // Runs before the trend is connected, so that the first records already reflect the changes.
  prepare(plant);
  const { model, logger } = createConnectedTrend(plant);
  vi.advanceTimersByTime(2000);
  return { plant, model, logger, trace: (id: number) => model.traces.trace(id) as LimitsTrendTraceData };
}

function entry(name: string): string {
  return station.applicationDictionary.Item(name).Value;
}

test('the first trend of a session creates the entries and restores nothing', () => {
  const { plant } = callUpDisplay();
  // With no entry to read, the present settings are stored and count as restored at once, so no
  // request follows.
  expect(plant.takeCalls()).toEqual(['ResolveDelayedBinding']);
  expect(entry('LimitsTrendSession')).toBe(
    'PeriodId=2;Interval=5000;NumSamples=721;CurrentPlotSelected=false;CurrentTrace=0;RealTime=true;AverageSamples=false;FirstSampleDate=45306.5',
  );
  // Plot 2 is unresolved because its name equals the current point; 32 is not a value plot, so it
  // is stored as not visible.
  expect(entry('LimitsTrendTrace')).toMatch(
    /^0Visible=true;0Color=rgb\(63, 143, 210\);0Resolved=true;1Visible=true;.*;2Resolved=false;32Visible=false;/,
  );
});

test.each<[string, (plant: TrendDataObjectDouble) => void]>([
  ['at once', () => {}],
  [
    'late',
    (plant) => {
      plant.deliver = (answer) => void setTimeout(answer, 70);
    },
  ],
  [
    'twice',
    (plant) => {
      plant.deliver = (answer) => {
        setTimeout(answer);
        setTimeout(answer);
      };
    },
  ],
])('the next trend starts as the operator left the last one, if its answers come %s', (_name, prepare) => {
  const before = callUpDisplay();
  before.model.timeData.setSampleInterval(60_000, true);
  vi.advanceTimersByTime(10);
  before.model.timeData.setDateWindow(NOON - 10 * HOUR, NOON - 2 * HOUR);
  before.trace(0).color = 'rgb(1, 2, 3)';
  before.trace(0).visible = false;
  before.trace(1).color = 'rgb(4, 5, 6)';
  vi.advanceTimersByTime(2000);
  before.model.traces.select(1);
  vi.advanceTimersByTime(2000);

  const { plant, model, trace } = callUpDisplay(prepare);
  const requests = plant.takeCalls().filter((call) => call.startsWith('ChartRequest'));
  // Repeated answers can repeat a request, hence the set. The interval goes first; the window then
  // ends at 10:00, day fraction 0.41667, and its 8 hours at one minute make 480 steps, so 481
  // samples.
  expect([...new Set(requests)].slice(0, 2)).toEqual([
    'ChartRequestChangeSampleInterval 60000 14 45306.41666666667 -60',
    'ChartRequestCustomTimePeriod 0 45306.41666666667 -60 481',
  ]);
  expect(model.timeData.dateWindow).toEqual([NOON - 10 * HOUR, NOON - 2 * HOUR]);
  expect(model.timeData.getSampleInterval()).toBe(60_000);
  expect(model.timeData.areSamplesAveraged()).toBe(true);
  expect(model.timeData.realtime).toBe(false);
  expect(trace(0)).toMatchObject({ visible: false, color: 'rgb(1, 2, 3)' });
  expect(trace(1).color).toBe('rgb(4, 5, 6)');
  expect(model.traces.selected).toEqual([1]);
  expect(model.dataCache.calculateDateRangeForDataRequest(model.timeData.dateWindow)).toBeNull();
});

test('a trend data object that takes no stored setting is asked a few times, and still shows its samples', () => {
  const before = callUpDisplay();
  before.model.timeData.setSampleInterval(60_000, true);
  before.trace(0).visible = false;
  vi.advanceTimersByTime(2000);

  const { plant, model, trace } = callUpDisplay((stubborn) => {
    // It answers with unchanged settings. The answer matters: the next attempt is made only when a
    // record arrives.
    stubborn.ChartRequestChangeSampleInterval = (...args) => {
      stubborn.calls.push(['interval', ...args]);
      stubborn.sendSettings();
    };
    stubborn.PlotRequestChangeEnabled = (...args) => {
      stubborn.calls.push(['enabled', ...args]);
      stubborn.sendPlots();
    };
  });
  const requests = plant.takeCalls().map((call) => call.split(' ')[0]);
  // The sixth attempt is refused, which ends the restoration of the interval and lets the samples
  // be requested.
  expect(requests.filter((name) => name === 'interval')).toHaveLength(5);
  expect(requests.filter((name) => name === 'enabled')).toHaveLength(5);
  expect(requests.at(-1)).toBe('ChartRequestRuntimeData');
  expect(model.timeData.getSampleInterval()).toBe(5000);
  expect(trace(0).visible).toBe(true);
});

test('a custom period that equals an offered one counts as restored, so its samples are requested', () => {
  const before = callUpDisplay((plant) => {
    plant.settings.periodId = 0;
  });
  before.model.timeData.setSampleInterval(60_000, false);
  vi.advanceTimersByTime(2000);
  // 61 samples a minute apart span one hour, as do the 721 samples at 5 seconds that a trend
  // starts with under period 2.
  expect(entry('LimitsTrendSession')).toMatch(/^PeriodId=0;Interval=60000;NumSamples=61;/);

  const { plant } = callUpDisplay();
  // Once the interval is taken, sample count and real time match too, so no custom period is
  // requested although the period ids still differ.
  expect(plant.takeCalls()).toEqual([
    'ResolveDelayedBinding',
    'ChartRequestChangeSampleInterval 60000 12 0 0',
    'ChartRequestRuntimeData -1 61 45306.5',
  ]);
});

test('a host without a dictionary costs log lines only', () => {
  station.remove();
  const { plant, model, logger } = callUpDisplay();
  // The failed lookup counts as no entry, and the failed write is caught and logged, so nothing is
  // restored and the plots still arrive.
  expect(plant.takeCalls()).toEqual(['ResolveDelayedBinding']);
  expect(model.traces.count).toBeGreaterThan(3);
  expect(logger.takeProblems()).toContain(
    'error LimitsTrendSessionConfigData::applyTrendValues .. failed to write dictionary value for LimitsTrendSession',
  );
});
