import { beforeEach, describe, expect, test } from 'vitest';
import { LoggerDouble } from '#hosts/trend/LoggerDouble.ts';
import { ScaleMode } from './ScaleMode.ts';
import { TraceAxisData } from './TraceAxisData.ts';
import type { TrendRange } from './TrendChart.ts';

const { Auto, Custom } = ScaleMode;

let notices: unknown[][];
let zoomed: boolean;
let zooming: boolean;
let drops: number;
let logger: LoggerDouble;
let axis: TraceAxisData;

beforeEach(() => {
  notices = [];
  zoomed = false;
  zooming = false;
  drops = 0;
  logger = new LoggerDouble();
  axis = new TraceAxisData(
    {
      id: 4,
      isZoomed: (direction) => zoomed && direction === 'y',
      isZooming: () => zooming,
      fireScaleChanged: (min, max) => notices.push(['scale', min, max]),
      notifyScaleModeChanged: (mode) => notices.push(['mode', mode]),
      dropValueWindow: () => {
        drops++;
      },
    },
    logger,
  );
});

describe('setting the scale', () => {
  type Row = {
    name: string;
    mode?: ScaleMode;
    zoomed?: boolean;
    zooming?: boolean;
    set: (axis: TraceAxisData) => unknown;
    result?: boolean;
    current: TrendRange;
    unzoomed: TrendRange;
    notices: unknown[][];
    endMode: ScaleMode;
  };
  const both = (range: TrendRange) => ({ current: range, unzoomed: range });
  test.each<Row>([
    {
      name: 'a user ends the automatic scale',
      set: (a) => a.setYAxisScale(20, 80),
      result: true,
      ...both([20, 80]),
      notices: [
        ['mode', Custom],
        ['scale', 20, 80],
      ],
      endMode: Custom,
    },
    {
      name: 'one bound leaves the other end',
      set: (a) => a.setYAxisScale(null, 80),
      result: true,
      ...both([0, 80]),
      notices: [
        ['mode', Custom],
        ['scale', null, 80],
      ],
      endMode: Custom,
    },
    {
      name: 'zero is a bound',
      mode: Custom,
      set: (a) => a.setYAxisScale(-10, 0),
      result: true,
      ...both([-10, 0]),
      notices: [['scale', -10, 0]],
      endMode: Custom,
    },
    {
      name: 'while zoomed the scale to return to stays',
      zoomed: true,
      mode: Custom,
      set: (a) => a.setYAxisScale(20, 80),
      result: true,
      current: [20, 80],
      unzoomed: [0, 100],
      notices: [['scale', 20, 80]],
      endMode: Custom,
    },
    {
      name: 'a zoom of time under way keeps no scale from its user',
      zooming: true,
      mode: Custom,
      set: (a) => a.setYAxisScale(20, 80),
      result: true,
      ...both([20, 80]),
      notices: [['scale', 20, 80]],
      endMode: Custom,
    },
    {
      name: 'two bounds that are not numbers only end the automatic scale',
      set: (a) => a.setYAxisScale(Number.NaN, Number.NaN),
      result: true,
      ...both([0, 100]),
      notices: [
        ['mode', Custom],
        ['scale', Number.NaN, Number.NaN],
      ],
      endMode: Custom,
    },
    {
      name: 'no bounds change nothing',
      set: (a) => a.setYAxisScale(null, undefined),
      result: false,
      ...both([0, 100]),
      notices: [],
      endMode: Auto,
    },
    {
      name: 'the range that the chart computed keeps the automatic scale',
      set: (a) => a.setYAxisScaleFromTrazels(3, 9),
      ...both([3, 9]),
      notices: [['scale', 3, 9]],
      endMode: Auto,
    },
  ])('$name', (row) => {
    axis.setYAxisScale(0, 100);
    axis.scaleMode = row.mode ?? Auto;
    notices.length = 0;
    zoomed = row.zoomed ?? false;
    zooming = row.zooming ?? false;
    expect(row.set(axis)).toBe(row.result);
    expect(axis.getCurrentVisibleRange()).toEqual(row.current);
    expect(axis.getDefaultVisibleRange()).toEqual(row.unzoomed);
    expect(notices).toEqual(row.notices);
    expect(axis.scaleMode).toBe(row.endMode);
  });

  test('cleared ranges take nothing from the chart until they are set again', () => {
    axis.setSourceRange(0, 10);
    axis.setYAxisScale(0, 5);
    notices.length = 0;
    axis.clearRanges();
    axis.setYAxisScaleFromTrazels(3, 9);
    expect(axis.isCleared()).toBe(true);
    expect(axis.getSourceRange()).toEqual([null, null]);
    expect(notices).toEqual([['mode', Custom]]);
    expect(drops).toBe(1);
    axis.setDefaultVisibleRange(1, null);
    axis.setYAxisScaleFromTrazels(3, 9);
    expect(axis.getYAxisScale()).toEqual([3, 9]);
  });

  test('a new source range matters to a set scale only', () => {
    axis.setSourceRange(0, 100);
    axis.setSourceRange(0, 100);
    axis.scaleToSourceRange();
    expect(axis.scaleIsSourceRange).toBe(true);
    axis.scaleMode = Auto;
    axis.setSourceRange(0, 50);
    expect(axis.scaleIsSourceRange).toBe(false);
    expect(notices).toEqual([
      ['mode', Custom],
      ['scale', 0, 100],
      ['mode', Auto],
    ]);
  });

  test('the chart is told a range unless it is to compute one', () => {
    axis.setYAxisScale(0, 100);
    expect(axis.getYAxisScaleForTrazels()).toEqual([0, 100]);
    axis.scaleMode = Auto;
    expect(axis.getYAxisScaleForTrazels()).toBeNull();
    axis.stackedScale = true;
    expect(axis.getYAxisScaleForTrazels()).toEqual([0, 100]);
  });
});

describe('percent of the source range', () => {
  test.each([
    { value: 50, percent: 25 },
    { value: -50, percent: -25 },
    { value: 0, percent: 0 },
    { value: null, percent: null },
    { value: Number.NaN, percent: Number.NaN },
  ])('$value is $percent % of 0 to 200', ({ value, percent }) => {
    axis.setSourceRange(0, 200);
    expect(axis.convertValueToPercentage(value)).toBe(percent);
    expect(axis.convertValueFromPercentage(percent)).toBe(value);
  });

  test('a span has no offset', () => {
    axis.setSourceRange(100, 300);
    expect(axis.convertSpanFromPercentage(10)).toBe(20);
    expect(axis.convertValueFromPercentage(10, [0, null])).toBe(120);
  });

  test('without a source range there is no percentage, and a warning', () => {
    expect(axis.convertValueToPercentage(50)).toBeNull();
    expect(axis.convertValueFromPercentage(Number.NaN)).toBeNaN();
    expect(logger.lines).toEqual([
      'warn TraceAxisData::convertValueToPercentage .. Trace(4) does not have source range. Can not convert value to percentage',
    ]);
    axis.setSourceRange(0, 0);
    expect([axis.convertValueToPercentage(50), axis.convertValueFromPercentage(50)]).toEqual([null, null]);
  });
});

describe('strips', () => {
  test.each<{ range: [number, number]; count: number; position: number; expanded: [number, number] }>([
    { range: [0, 100], count: 4, position: 0, expanded: [-335, 105] },
    { range: [0, 100], count: 4, position: 1, expanded: [-225, 215] },
    { range: [0, 100], count: 4, position: 3, expanded: [-5, 435] },
    { range: [4.5, 5.5], count: 1, position: 0, expanded: [4.45, 5.55] },
  ])('strip $position of $count for $range', ({ range, count, position, expanded }) => {
    const scale = axis.expandStackedScale(range, count, position) as [number, number];
    expect(scale[0]).toBeCloseTo(expanded[0]);
    expect(scale[1]).toBeCloseTo(expanded[1]);
    const shrunk = axis.shrinkStackedScale(scale, count, position) as [number, number];
    expect(shrunk[0]).toBeCloseTo(range[0]);
    expect(shrunk[1]).toBeCloseTo(range[1]);
  });

  test.each<[TrendRange | null, number, number]>([
    [null, 2, 0],
    [[0, null], 2, 0],
    [[0, 1], 0, 0],
    [[0, 1], 2, -1],
  ])('none for range %j with %i strips at %i', (range, count, position) => {
    expect(axis.expandStackedScale(range, count, position)).toBeNull();
    expect(axis.shrinkStackedScale(range, count, position)).toBeNull();
  });

  test('a stacked trace keeps its own scale beside the one of the whole plot', () => {
    expect(axis.setUnstackedScale(10, 50, 2, 1)).toBe(false);
    axis.stackedScale = true;
    axis.setUnstackedScale(10, 50, 2, 1);
    expect(axis.setUnstackedScale(null, 80, 2, 1)).toBe(true);
    expect(axis.getUnstackedScale()).toEqual([10, 80]);
    expect(axis.getYAxisScale()).toEqual(axis.expandStackedScale([10, 80], 2, 1));
    axis.setStackedScale(0, 220, 2, 1);
    expect(axis.getUnstackedScale()).toEqual([expect.closeTo(5), expect.closeTo(105)]);
  });
});

test.each<{ data: TrendRange; source: TrendRange; scale: TrendRange; name: string }>([
  { name: 'with a margin', data: [10, 20], source: [0, 100], scale: [9.9, 20.1] },
  { name: 'flat: with a margin of the source range', data: [5, 5], source: [0, 100], scale: [4, 6] },
  { name: 'without a source range: as it is', data: [10, 20], source: [null, null], scale: [10, 20] },
  { name: 'none: unchanged', data: [null, null], source: [0, 100], scale: [null, null] },
])('scales to the data, $name', ({ data, source, scale }) => {
  axis.setSourceRange(...source);
  axis.setVisibleDataRange(...data);
  axis.scaleToDataRange();
  expect(axis.getYAxisScale()).toEqual(scale);
});

test('saves the zoomed scale only where it differs, and the own scale of a stacked trace', () => {
  axis.setYAxisScale(0, 100);
  expect(axis.saveConfiguration()).toEqual({ yAxisScale: [0, 100], unstackedScale: [0, 100], scaleMode: 1 });
  axis.stackedScale = true;
  axis.setUnstackedScale(0, 10, 1, 0);
  axis.scaleMode = Auto;
  zoomed = true;
  axis.setYAxisScaleFromTrazels(2, 3);
  expect(axis.saveConfiguration()).toEqual({
    yAxisScale: [-0.5, 10.5],
    yAxisScaleZoomed: [2, 3],
    unstackedScale: [0, 10],
    scaleMode: 0,
  });
});
