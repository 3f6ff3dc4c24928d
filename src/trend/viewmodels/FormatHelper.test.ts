/*
 * Checks the texts and ticks of a real FormatHelper on a trend double, mostly through tables of
 * input and expected text. Before each test, a new model and helper are built under British
 * English, so a test may change the model freely. The localisation is one shared instance, so its
 * culture is put back afterwards. Chart options come from a small lookup instead of a chart.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { AxisOptionLookup, AxisOptions } from '#chart/ChartOptions.ts';
import { Granularity } from '#chart/timeGranularities.ts';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { createTrend } from '#hosts/trend/TrendChartDouble.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';
import { FormatHelper } from './FormatHelper.ts';

const HOUR = 3_600_000;
const localisation = SorvikTsLocalisation.instance;
/**
 * Read once, before a test changes it, so that afterEach can restore what the shared instance had.
 */
const { culture } = localisation;
let model: DataModel;
let helper: FormatHelper;

beforeEach(async () => {
  localisation.culture = 'en-GB';
  const trend = createTrend();
  model = trend.model;
  helper = new FormatHelper(model, trend.logger, localisation);
  await localisation.getLocalisedStrings();
});

afterEach(() => {
  localisation.culture = culture;
});

/** What the chart answers for an axis of the trend. */
function options(own: AxisOptions = {}): AxisOptionLookup {
  const all: AxisOptions = { pixelsPerLabel: 50, digitsAfterDecimal: 2, maxNumberWidth: 9, ...own };
  // A name that is not set answers null, which sends the helper to its own fallbacks, such as
  // false for labelsUTC. The cast is needed because the type of the answer depends on the name.
  return (name) => (all[name] ?? null) as never;
}

describe('numbers', () => {
  // Rows without digits pass null, which leaves the choice to the options. The width decides where
  // an exponent begins: 1234567.89 is written out under a width of 9, while 1500000 takes one
  // under a width of 6. The rows with labelsKMG2 count in steps of 1024 for large values, so 3072
  // becomes 3k.
  test.each([
    { x: 12.5, text: '12.5' },
    { x: 123456, text: '123456' },
    { x: 0, text: '0' },
    { x: 1_234_567.89, text: '1234567.89' },
    { x: 1_500_000, own: { maxNumberWidth: 6 }, text: '1.50e+6' },
    { x: -0.004, text: '-4.00e-3' },
    { x: 0.4, digits: 0, text: '0' },
    { x: 0.0000001, digits: 8, text: '0.0000001' },
    { x: -0.5, digits: 0, own: { maxNumberWidth: 40 }, text: '-1' },
    { x: 1e30, own: { maxNumberWidth: 40 }, text: '1e+30' },
    { x: 0.004, culture: 'de-DE', text: '4,00e-3' },
    { x: 1234.5, own: { sigFigs: 3 }, text: '1.23e+3' },
    { x: 2_500_000, own: { labelsKMB: true }, text: '2.5M' },
    { x: 3 * 1024, own: { labelsKMG2: true }, text: '3k' },
    { x: 0.0005, own: { labelsKMG2: true }, text: '0.5m' },
    { x: 0.005, own: { labelsKMG2: true }, text: '5.00m' },
  ])('$x is written $text', ({ x, digits = null, own, culture = 'en-GB', text }) => {
    // Set after the helper was built: the decimal separator is read anew for each number, which
    // the German row with its comma relies on.
    localisation.culture = culture;
    expect(helper.numberValueFormatter(x, digits, options(own))).toBe(text);
  });

  test('a value carries its units and names, which are no markup', () => {
    // The three names are label, description and units, in that order. In the first case the
    // description equals the label and is therefore written once.
    const label = (...names: (string | null)[]) =>
      helper.yHairlineLabelFormatter(5, ...(names as [null, null, null]), 0, options());
    expect(label('TI-1', 'TI-1', '<m³>')).toBe('<b>5</b> &lt;m³&gt; – TI-1');
    expect(label(null, 'Oil & gas', null)).toBe('<b>5</b> – Oil &amp; gas');
    expect(label(null, null, null)).toBe('<b>5</b>');
    expect(helper.yHairlineStringValueFormatter('<Open>')).toBe('<b>&lt;Open&gt;</b>');
  });

  test('what is no number reads as such, without units', () => {
    expect(helper.yHairlineLabelFormatter(null, 'TI-1', null, '°C', 0, options())).toBe('N/A');
    expect(helper.yLegendFormatter(Number.NaN, 0, options())).toBe('NaN');
  });
});

describe('value axis', () => {
  // Null goes in for the chart, which the ticker hands on only for a logarithmic scale; these
  // options have none.
  const ticks = (low: number, high: number, pixels: number, traceId: number | null = null) =>
    helper.yAxisTicker(low, high, pixels, options(), null, traceId);
  const labels = (...range: Parameters<typeof ticks>) => ticks(...range).map(({ label }) => label);

  // Both ends of the range are ticks even when they are not round, so labels may repeat. From
  // -0.01 to 1.01 the ticks are -0.01, 0, 0.5, 1 and 1.01, and one digit turns them into 0 0 0.5 1
  // 1. The row without mixture has 500 million below the limit for exponents and two billion above
  // it, yet all but zero get one.
  test.each([
    { name: 'round steps', range: [0, 100, 300], expected: '0 20 40 60 80 100' },
    { name: 'ends that are not round', range: [12.3, 17.9, 200], expected: '12.3 14 16 17.9' },
    { name: 'an end next to zero', range: [-0.01, 1.01, 200], expected: '0 0 0.5 1 1' },
    { name: 'a short span', range: [0.001, 0.009, 200], expected: '0.001 0.002 0.004 0.006 0.008 0.009' },
    { name: 'a tiny span', range: [0, 3e-8, 200], expected: '0 1.00e-8 2.00e-8 3.00e-8' },
    { name: 'values far from zero', range: [100, 100.01, 150], expected: '100 100.005 100.01' },
    { name: 'a million', range: [0, 1_000_000, 150], expected: '0 500000 1000000' },
    { name: 'large values', range: [0, 5e9, 200], expected: '0 2e+9 4e+9 5e+9' },
    { name: 'no mixture', range: [0, 2e9, 250], expected: '0 5.0e+8 1.0e+9 1.5e+9 2.0e+9' },
    {
      name: 'large values far from zero',
      range: [1e10, 1.003e10, 200],
      expected: '1.000e+10 1.001e+10 1.002e+10 1.003e+10',
    },
    { name: 'a reversed range', range: [100, 0, 150], expected: '100 50 0' },
    { name: 'hardly any height', range: [10.55, 10.95, 40], expected: '10.55 10.95' },
    { name: 'no height', range: [10, 20, 0], expected: '10 20' },
    { name: 'a flat range', range: [5, 5, 100], expected: '5 5' },
  ])('$name', ({ range, expected }) => {
    expect(labels(...(range as [number, number, number])).join(' ')).toBe(expected);
  });

  test('digits follow the span unless more than two are configured', () => {
    const trace = model.traces.add(0);
    // A visible span of 5 asks for one digit, so 1.25 reads 1.3 although the options say two.
    trace?.yAxisInfo.setDefaultVisibleRange(0, 5);
    expect(helper.yAxisLabelFormatter(1.25, 0, options())).toBe('1.3');
    // Three configured digits are more than two, so the span no longer counts.
    Object.assign(trace ?? {}, { digitsAfterDecimal: 3 });
    expect(helper.yAxisLabelFormatter(1.2345, 0, options())).toBe('1.234');
  });

  test('in percent, ticks stand at round shares of the source range', () => {
    model.traces.add(0)?.yAxisInfo.setSourceRange(100, 300);
    model.unitsInPercentage = true;
    // The positions stay in the trace's units while the labels are percentages: 200 lies halfway
    // between 100 and 300 and reads 50.
    expect(ticks(100, 300, 110, 0)).toEqual([
      { v: 100, label: '0' },
      { v: 200, label: '50' },
      { v: 300, label: '100' },
    ]);
    // Without a trace id there is no source range to convert with.
    expect(() => ticks(100, 300, 110)).toThrow('Can not convert tick values to percentage');
  });

  test('a stacked trace has the ticks of its own band', () => {
    // Only the second trace's axis is of interest; the first has to exist so that two bands share
    // the height.
    const [, axis] = [0, 1].map((id) => (model.traces.add(id) as TraceData).yAxisInfo);
    model.traces.setYAxisScale(0, 100);
    model.axes.yAxisMode = YAxisMode.Stacked;
    const [low, high] = axis?.getYAxisScale() ?? [];
    expect(high).toBeGreaterThan(200);
    // The low and high passed in are stacked ones, but the ticks come from the trace's own 0 to
    // 100. Two traces share 220 pixels, which leaves 110 for this band and room for three labels.
    expect(labels(low as number, high as number, 220, 1)).toEqual(['0', '50', '100']);
  });
});

describe('time axis', () => {
  const ticks = (from: Date, to: Date, pixels: number, own?: AxisOptions) =>
    helper.xAxisTicker(from.getTime(), to.getTime(), pixels, options({ pixelsPerLabel: 100, ...own }));
  const labels = (...window: Parameters<typeof ticks>) => ticks(...window).map(({ label }) => label);

  // Dates are built from local parts, so most rows hold in any time zone. The spring row expects
  // nothing between midnight and 04:00, which needs a zone whose clocks skip 02:00 on 30 March
  // 2025, as in Central Europe. In the weekly row, 11 and 18 May are the Sundays, and the two ends
  // are added as they are.
  test.each([
    {
      name: 'ends of the window are not repeated',
      window: [new Date(2025, 4, 5, 10), new Date(2025, 4, 5, 11), 400],
      expected: ['10:00:00', '10:15:00', '10:30:00', '10:45:00', '11:00:00'],
    },
    {
      name: 'midnight names the day',
      window: [new Date(2025, 4, 5, 22, 10), new Date(2025, 4, 6, 2), 200],
      expected: ['22:10:00', '6 May', '02:00:00'],
    },
    {
      name: 'weeks begin on Sunday',
      window: [new Date(2025, 4, 5), new Date(2025, 4, 20), 300],
      expected: ['5 May', '11 May', '18 May', '20 May'],
    },
    {
      name: 'the missing hour of spring',
      window: [new Date(2025, 2, 29, 23), new Date(2025, 2, 30, 9), 500],
      expected: ['23:00:00', '30 Mar', '04:00:00', '06:00:00', '08:00:00', '09:00:00'],
    },
    { name: 'no width', window: [new Date(2025, 4, 5), new Date(2025, 4, 6), 0], expected: [] },
  ])('$name', ({ window, expected }) => {
    expect(labels(...(window as [Date, Date, number]))).toEqual(expected);
  });

  test('the last label may carry the date', () => {
    model.axes.xAxis.showDateAndTimeOnMostRightXAxisLabel = true;
    // Only the last tick is checked, as the switch leaves the others alone.
    expect(labels(new Date(2025, 4, 5, 10), new Date(2025, 4, 5, 11), 100).at(-1)).toBe(
      '05/05/2025 11:00:00',
    );
  });

  test('names months and decades by themselves', () => {
    const date = new Date(2020, 0, 1).getTime();
    expect(helper.xAxisLabelFormatter(date, Granularity.Monthly)).toBe('Jan 2020');
    expect(helper.xAxisLabelFormatter(date, Granularity.Decadal)).toBe('2020');
  });

  test('the crosshair names the date only where the window spans two days', () => {
    const noon = new Date(2025, 4, 5, 12).getTime();
    // From 11:00 to 12:00 on 5 May, hence a single day.
    model.timeData.dateWindow = [noon - HOUR, noon];
    // A zoom that was reset long ago.
    model.timeData.zoomedDateWindow = [noon - 48 * HOUR, noon - 47 * HOUR];
    expect(helper.xHairlineLabelFormatter(noon)).toBe('12:00:00');
    // Now the window starts at 23:00 on 4 May. The old zoom lies wholly within 3 May, so a helper
    // that still used it would leave out the date and fail here.
    model.timeData.dateWindow = [noon - 13 * HOUR, noon];
    expect(helper.xHairlineLabelFormatter(noon)).toBe('05/05/2025 12:00:00');
  });
});
