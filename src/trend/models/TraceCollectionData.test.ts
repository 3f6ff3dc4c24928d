/*
 * Checks the signals and chart updates that a collection of traces raises, together with the
 * slots, looks, scales and saved state that it works out. Signals and calls to the chart double go
 * into one shared log, so a test can compare their relative order as well as their content. The
 * log, the logger and the collection are made anew before each test. Tests that compare the log
 * usually empty it after their setup, since adding, selecting or hiding a trace leaves entries of
 * its own. Scale tests feed in ranges or rows and compare the resulting bounds.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { LoggerDouble } from '#hosts/trend/LoggerDouble.ts';
import { ScaleMode } from './ScaleMode.ts';
import { SignalBase } from './SignalBase.ts';
import type { TraceCollectionContext } from './TraceCollectionBase.ts';
import { TraceCollectionData } from './TraceCollectionData.ts';
import type { ChartAxis, TrendChart, TrendRange } from './TrendChart.ts';

const { Auto, Custom } = ScaleMode;

/**
 * A real signal source, because the collection listens to its canvas: tests raise "panned" and
 * "zoomed" on it directly.
 */
class TraceCanvasDouble extends SignalBase {
  zoomed = false;
  readonly zooming = false;
  /**
   * The two callbacks are separate functions on purpose: matchers compare functions by identity,
   * so a test can tell which style was looked up.
   */
  readonly markerStyleLookup = new Map([
    ['X', () => {}],
    ['Square', () => {}],
  ]);

  isZoomed(_axis?: ChartAxis): boolean {
    return this.zoomed;
  }
}

/** Stands for the trend around the traces; each series options update is noted as "draw". */
class TrendDouble {
  readonly log: unknown[][] = [];
  readonly traceCanvas = new TraceCanvasDouble();
  /**
   * The identity of trazelOptions matters: it must stay one object for the whole test, since the
   * chart double recognises an axis update by it.
   */
  readonly axes = { isStackedYAxis: false, trazelOptions: { axes: {} } };
  multiScale = true;
  unitsInPercentage = false;
  readonly trazel = {
    // pushAxisOptions passes the very object held in axes, whereas updateOptions passes one
    // freshly built by a getter. Comparing by reference therefore tells the two apart. Boolean()
    // turns an omitted blockRedraw into false, so that log rows have one form.
    updateOptions: (options: object, blockRedraw?: boolean) =>
      this.log.push(options === this.axes.trazelOptions ? ['axes', Boolean(blockRedraw)] : ['draw']),
    // Logs undefined when no ids are given, which means the view of all traces is dropped.
    deleteValueWindow: (ids?: readonly number[]) => this.log.push(['unzoom', ids]),
    // A negative time stands for "no point found". Other times give a value of 0, which a
    // truthiness check would mistake for a missing one.
    getClosestValue: (_id: number, time: number) => (time < 0 ? null : { xval: time, yval: 0 }),
  } as unknown as TrendChart;

  dataTraceCountMatchsTrazelsTraceCount(count: number): boolean {
    return count === 2;
  }
}

/**
 * A signal that is not named here leaves no entry. Line widths, line styles, marker sizes, marker
 * styles and "scale" are absent, so an empty log says nothing about those signals, only that no
 * chart update went with them.
 */
const SIGNALS = [
  ...['added', 'removed', 'updated', 'traces', 'selection', 'description', 'units', 'visible', 'color'],
  ...['colors', 'steps', 'enumStringsChanged', 'digitsAfterDecimal', 'scaleMode', 'lastSelected'],
  'sortedTraces',
];

let trend: TrendDouble;
let logger: LoggerDouble;
let traces: TraceCollectionData;

beforeEach(() => {
  logger = new LoggerDouble();
  trend = new TrendDouble();
  traces = new TraceCollectionData(logger);
  traces.initialize(trend satisfies TraceCollectionContext);
  // The arguments start with the signal's name, so an entry reads like ['added', 1]. Listening
  // starts after initialize(), so signals raised during it would not be logged.
  traces.addSignalListener(SIGNALS, (...args: unknown[]) => trend.log.push(args));
});

/** Adds these traces and forgets what that raised. */
function addTraces(...ids: number[]): void {
  for (const id of ids) traces.add(id);
  // Emptied in place, as the log is a readonly field that the chart double and the listener both
  // push to.
  trend.log.length = 0;
}

describe('slots', () => {
  test('a trace has the id of its slot, and new ones take the lowest free slot', () => {
    expect(traces.add(1)?.stringId).toBe('Trace0001');
    // Slot 1 is taken already, so filling up to three traces walks from slot 0 and adds 0 and 2,
    // in that order.
    traces.reserve(3);
    expect(traces.ids).toEqual([0, 1, 2]);
    // Filtered by name because each addition also logs a "draw".
    expect(trend.log.filter(([name]) => name === 'added')).toEqual([
      ['added', 1],
      ['added', 0],
      ['added', 2],
    ]);
    // Three traces exist already, so reserving two adds nothing and removes nothing. Only the
    // removal below frees slot 0 for the next add().
    traces.reserve(2);
    traces.remove(0);
    expect(traces.add()?.id).toBe(0);
    expect(traces.trazelsLabels).toEqual(['Time', 'Trace0000', 'Trace0001', 'Trace0002']);
    expect(traces.traceByStringId('Trace0002')).toBe(traces.trace(2));
  });

  // The slots are filled with null, so the "in" check holds for exactly 0 to 31. 32, -1 and NaN
  // fail it and are logged as errors; 5 passes it and then meets the occupied slot, which is only
  // a warning.
  test.each([
    { id: 32, line: 'error Invalid trace Id: 32. Trace not added.' },
    { id: -1, line: 'error Invalid trace Id: -1. Trace not added.' },
    { id: Number.NaN, line: 'error Invalid trace Id: NaN. Trace not added.' },
    { id: 5, line: 'warn Trace Id: 5 already exists.' },
  ])('refuses id $id', ({ id, line }) => {
    addTraces(5);
    expect(traces.add(id)).toBeNull();
    expect(logger.lines).toEqual([line]);
    expect(traces.ids).toEqual([5]);
    expect(trend.log).toEqual([]);
  });

  test('a full collection adds nothing', () => {
    // The walk ends with the last slot, so asking for 99 stops at 32 without an error. Id 32 is
    // then one past the end and reads as no trace.
    traces.reserve(99);
    expect(traces.count).toBe(32);
    expect(traces.add()).toBeNull();
    expect(traces.trace(32)).toBeNull();
    expect(traces.remove(32)).toBe(false);
  });

  test('a selected trace is unselected before it goes', () => {
    addTraces(0, 1, 2);
    traces.select(0);
    traces.select(1, false);
    trend.log.length = 0;
    traces.remove(0);
    // The order counts: listeners hear of the selection while the trace is still in its slot, and
    // of the removal once the slot is empty.
    expect(trend.log).toEqual([['selection'], ['draw'], ['unzoom', [0]], ['removed', 0], ['draw']]);
    trend.log.length = 0;
    const trace = traces.trace(1);
    // Without events, neither signal is raised, yet the trace is still unselected and its view
    // still dropped.
    traces.remove(1, false);
    expect(trend.log).toEqual([['unzoom', [1]]]);
    expect(trace?.selected).toBe(false);
    // On one scale, dropping the view of a single id would reset it for all traces, so the chart
    // isn't called and the log keeps its one entry.
    trend.multiScale = false;
    traces.remove(2, false);
    expect(trend.log, 'the others keep the view of their one scale').toHaveLength(1);
  });

  test('axes are numbered by the traces that exist', () => {
    addTraces(0, 3, 7);
    // The index is the position among existing ids, not the id: 0, 3 and 7 give 0, 1 and 2, thus
    // y, y2 and y3. Id 9 isn't found, and its -1 is raised to 0, the first axis.
    const names = () => [0, 3, 7, 9].map((id) => traces.getYAxesName(traces.getYAxesIdx(id)));
    expect(names()).toEqual(['y', 'y2', 'y3', 'y']);
    trend.multiScale = false;
    expect(names()).toEqual(['y', 'y', 'y', 'y']);
  });

  test('a value of zero under a hairline is a value', () => {
    addTraces(0);
    expect(traces.getValueForHairline(0, 5)).toBe(0);
    expect(traces.getValueForHairline(0, -5)).toBeNull();
    // No trace has id 1, so the result is null before the chart is asked.
    expect(traces.getValueForHairline(1, 5)).toBeNull();
  });
});

describe('signals', () => {
  type Row = { name: string; change: () => unknown; log: unknown[][] };
  test.each<Row>([
    { name: 'select', change: () => traces.select(0), log: [['selection'], ['draw']] },
    { name: 'select the selected trace', change: () => traces.select(3), log: [] },
    { name: 'select no trace', change: () => traces.select(9), log: [['selection'], ['draw']] },
    { name: 'unselect another trace', change: () => traces.unselect(0), log: [] },
    {
      name: 'last selected',
      change: () => {
        traces.lastSelected = 3;
      },
      log: [['lastSelected', 3]],
    },
    {
      name: 'display order',
      change: () => {
        // Id 9 has no trace, yet the list is kept and announced as given; such ids are skipped
        // when the order is used.
        traces.sortedTraces = [9, 3, 0];
      },
      log: [['sortedTraces', [9, 3, 0]], ['draw']],
    },
    {
      name: 'colours',
      // Colours pair with ids by position: 0 gets red, 9 has no trace, and 3 has no colour left in
      // the list. However many traces change, one collective signal follows.
      change: () => traces.setColors([0, 9, 3], ['red', 'red']),
      log: [['colors'], ['draw']],
    },
    { name: 'present colours', change: () => traces.setColors([0, 3], ['grey', null]), log: [] },
    {
      name: 'colours while signals are suspended',
      change: () => {
        // Object.assign gets round the protected modifier. setColors puts back the flag it found,
        // here true, so the later fireTracesChanged stays silent too.
        Object.assign(traces, { _updateEventsSuspended: true });
        traces.setColors([0], ['red']);
        traces.fireTracesChanged();
      },
      log: [],
    },
    {
      name: 'texts',
      // Texts are announced without a "draw", and the new label adds no entry.
      change: () => Object.assign(traces.trace(3) ?? {}, { description: 'Level', units: 'm', label: 'L' }),
      log: [
        ['description', 3, 'Level'],
        ['units', 3, 'm'],
      ],
    },
    {
      name: 'looks that push',
      // Object.assign runs the setters in the order of the keys, which fixes the order of the log.
      // Each of these looks is followed by its own chart update.
      change: () => Object.assign(traces.trace(3) ?? {}, { visible: false, color: 'red', step: true }),
      log: [['visible', 3, false], ['draw'], ['color', 3, 'red'], ['draw'], ['steps'], ['draw']],
    },
    {
      name: 'looks that wait for the next push',
      change: () => Object.assign(traces.trace(3) ?? {}, { lineWidth: 4, lineStyle: [2], markerSize: 3 }),
      log: [],
    },
    {
      name: 'the values that a trace has',
      change: () => Object.assign(traces.trace(3) ?? {}, { visible: true, units: '', digitsAfterDecimal: 2 }),
      log: [],
    },
  ])('$name', ({ change, log }) => {
    addTraces(0, 3);
    // Trace 3 is selected before each row's change, which is why selecting it again is silent and
    // selecting the absent id 9 counts as a change.
    traces.select(3);
    trend.log.length = 0;
    change();
    expect(trend.log).toEqual(log);
  });

  test('state texts are announced when they differ', () => {
    addTraces(2);
    const trace = traces.trace(2);
    trace?.setEnumStrings(null);
    expect(trace?.enumerated).toBe(false);
    trace?.setEnumStrings({ 0: 'Closed', 1: 'Open' });
    // A second object with equal texts: the comparison goes by content, so this logs an error and
    // raises no signal.
    trace?.setEnumStrings({ 0: 'Closed', 1: 'Open' });
    expect(trace?.getEnumString(0)).toBe('Closed');
    expect(trace?.getEnumString(2)).toBeNull();
    trace?.setEnumStrings({ 0: 'Closed', 1: 'Opened' });
    trace?.setEnumStrings(null);
    expect(trend.log).toEqual([
      ['enumStringsChanged', 2, { 0: 'Closed', 1: 'Open' }],
      ['enumStringsChanged', 2, { 0: 'Closed', 1: 'Opened' }],
      ['enumStringsChanged', 2, null],
    ]);
    expect(logger.lines).toEqual([
      'error TraceData::setEnumStrings .. Trace (2 received duplicate enum strings array',
    ]);
  });

  test('the first visible and selected traces follow the order of display', () => {
    addTraces(0, 1, 2);
    // Trace 1 is left out and 9 doesn't exist, so just 2 and 0 are searched, in that order.
    traces.sortedTraces = [9, 2, 0];
    traces.select(0);
    expect(traces).toMatchObject({ firstVisible: { id: 2 }, firstSelected: { id: 0 } });
  });
});

describe('looks', () => {
  test('new traces take the look that a user saved, then the general one', () => {
    traces.defaultColors = ['blue', 'green'];
    addTraces(0, 5);
    // General colours repeat by id: 5 % 2 = 1, the second one.
    expect(traces.trace(5)?.color).toBe('green');
    Object.assign(traces.trace(5) ?? {}, { color: 'red', lineStyle: [7, 3], lineWidth: 2 });
    // Saving goes by position among the present traces, not by id: trace 5 is the second one, so
    // its look lands at index 1.
    traces.saveDefaults();
    expect(traces.getDefaults()).toEqual({
      colors: ['blue', 'red'],
      widths: [1, 2],
      styles: [null, [7, 3]],
      markers: ['None', 'None'],
    });
    expect(traces.add(1)).toMatchObject({ color: 'red', lineWidth: 2, lineStyleString: '7,3' });
    // The saved lists hold two entries, so id 2 lies past their end and falls back to the general
    // look: 2 % 2 = 0 gives blue.
    expect(traces.add(2)).toMatchObject({ color: 'blue', lineWidth: 1, lineStyleString: '' });
    traces.clearDefaults();
    traces.setDefaults({ colors: ['white'] });
    expect(traces.getDefaultColorForTrace(0)).toBe('white');
    traces.setDefaults(null);
    expect(logger.lines).toEqual(['info No trace collection defaults defined']);
  });

  test('the chart is told every option of a series, so that none of an earlier trace stays', () => {
    addTraces(0);
    const trace = traces.trace(0);
    const { markerStyleLookup } = trend.traceCanvas;
    // Without a marker style, the callback is still the one for isolated points, while drawPoints
    // stays false so that ordinary points aren't marked.
    expect(traces.trazelOptions).toMatchObject({
      visibility: [true],
      digitsAfterDecimal: 2,
      series: {
        Trace0000: {
          drawPointCallback: markerStyleLookup.get('X'),
          pointSize: 5,
          drawPoints: false,
          strokeWidth: 1,
          strokePattern: null,
        },
      },
    });
    Object.assign(trace ?? {}, { markerStyle: 'Square', selected: true });
    // The selection adds its border of 0.5 on both sides of the line: 1 + 2 * 0.5 = 2.
    expect(traces.trazelOptions.series?.Trace0000).toMatchObject({
      drawPointCallback: markerStyleLookup.get('Square'),
      drawPoints: true,
      strokeWidth: 2,
    });
    traces.remove(0);
    expect(traces.trazelsVisibility).toBeNull();
  });
});

describe('scaling', () => {
  const scaleOf = (id: number) => traces.trace(id)?.yAxisInfo.getYAxisScale();
  const modes = () => traces.traces().map(({ yAxisInfo }) => yAxisInfo.scaleMode);

  // Gives trace n the n-th range, both as source range and as range of the visible data.
  function addScaledTraces(...sources: TrendRange[]): void {
    addTraces(...sources.keys());
    for (const [id, source] of sources.entries()) {
      traces.trace(id)?.yAxisInfo.setSourceRange(...source);
      traces.trace(id)?.yAxisInfo.setVisibleDataRange(...source);
    }
    trend.log.length = 0;
  }

  test.each<{
    name: string;
    setup?: Partial<TrendDouble>;
    ids?: number[];
    bounds: [number | null, number | null];
    scales: TrendRange[];
    shared?: TrendRange;
  }>([
    {
      name: 'every visible trace',
      bounds: [0, 50],
      scales: [
        [0, 50],
        [0, 50],
      ],
    },
    {
      name: 'listed traces',
      ids: [1, 2],
      bounds: [0, 50],
      scales: [
        [null, null],
        [0, 50],
      ],
    },
    {
      name: 'percent of each source range',
      setup: { unitsInPercentage: true },
      bounds: [0, 50],
      scales: [
        [0, 5],
        [100, 200],
      ],
    },
    {
      name: 'the shared axis',
      setup: { multiScale: false },
      ids: [1],
      bounds: [0, 50],
      scales: [
        [null, null],
        [null, null],
      ],
      shared: [0, 50],
    },
  ])('sets the range of $name', ({ setup, ids, bounds, scales, shared = [null, null] }) => {
    addScaledTraces([0, 10], [100, 300], [0, 1]);
    // Trace 2 stays without a scale in each row, even where its id is listed, because it is
    // hidden.
    Object.assign(traces.trace(2) ?? {}, { visible: false });
    Object.assign(trend, setup);
    trend.log.length = 0;
    traces.setYAxisScale(...bounds, ids);
    // In percent, 0 to 50 of the source range 100 to 300 is 100 to 100 + 0.5 * 200 = 200; of 0 to
    // 10 it is 0 to 5.
    expect([scaleOf(0), scaleOf(1)]).toEqual(scales);
    expect(scaleOf(2)).toEqual([null, null]);
    expect(traces.getYAxisSingleScale()).toEqual(shared);
    expect(trend.log).toEqual([
      ['unzoom', undefined],
      ['axes', false],
    ]);
    // The same bounds again change nothing, so no further axis update or dropped view follows.
    traces.setYAxisScale(...bounds, ids);
    expect(trend.log).toHaveLength(2);
  });

  test('listeners hear of an automatic scale once all traces have one', () => {
    addScaledTraces([0, 10], [0, 100]);
    traces.autoScale();
    expect(modes()).toEqual([Auto, Auto]);
    // A hundredth of the span is added at both ends: 0 to 100 becomes -1 to 101.
    expect(scaleOf(1)).toEqual([-1, 101]);
    expect(trend.log).toEqual([
      ['unzoom', undefined],
      ['axes', false],
      ['scaleMode', 0, Custom],
      ['scaleMode', 1, Auto],
      ['axes', false],
    ]);
    // A scale given by hand ends automatic scaling for its trace, even when the bounds are NaN.
    traces.setYAxisScale(Number.NaN, Number.NaN, [1]);
    expect(modes()).toEqual([Auto, Custom]);
    expect(traces.areAllTracesInAutoScale).toBe(false);
  });

  test('after a pan, automatic scales follow their data again unless the view is zoomed', () => {
    addScaledTraces([0, 10], [0, 100]);
    traces.autoScale([1]);
    trend.log.length = 0;
    trend.traceCanvas.signalChanged('panned');
    trend.traceCanvas.zoomed = true;
    trend.traceCanvas.signalChanged('zoomed');
    // One entry covers both cases: the pan drops the view of trace 1 alone, as trace 0 isn't
    // automatic, and the signal raised while zoomed drops none.
    expect(trend.log).toEqual([['unzoom', [1]]]);
  });

  test('stacked, each visible trace has a strip in the order of display, and later its own scale again', () => {
    addScaledTraces([0, 10], [0, 100], [0, 1]);
    traces.autoScale();
    traces.sortedTraces = [2, 0, 1];
    Object.assign(traces.trace(0) ?? {}, { visible: false });
    trend.axes.isStackedYAxis = true;
    traces.stackScales();
    // The upper of two strips runs from the middle of the plot to its top.
    expect(scaleOf(2)).toEqual([expect.closeTo(-1.15), expect.closeTo(1.05)]);
    // The range gets a twentieth of its span at both ends, -5 to 105, which fills one strip of
    // height 110. The strip above adds another 110, giving 215. Trace 2 grows downwards likewise:
    // -0.05 - 1.1 = -1.15.
    expect(scaleOf(1)).toEqual([expect.closeTo(-5), expect.closeTo(215)]);
    expect(modes()).toEqual([Auto, Auto, Auto]);
    // While stacked, the given bounds become the trace's unstacked scale, which is what unstacking
    // brings back.
    traces.setYAxisScale(0, 10, [1]);
    expect(traces.trace(1)?.yAxisInfo.getUnstackedScale()).toEqual([0, 10]);
    // Hidden before unstacking, to show that hidden traces get their own scale back too.
    Object.assign(traces.trace(1) ?? {}, { visible: false });
    traces.unstackScales();
    expect(scaleOf(1)).toEqual([0, 10]);
    expect(scaleOf(2)).toEqual([0, 1]);
    expect(modes()).toEqual([Auto, Custom, Auto]);
  });

  test('a trace without a range takes no strip', () => {
    addScaledTraces([0, 100], [null, null], [0, 100]);
    traces.autoScaleToSourceRangeStacked();
    // The height is still divided by three. A padded range is 110 high, so trace 0 at the top has
    // two strips below it: -5 - 220 = -225. Trace 2 moves up to the middle, with one strip below
    // (-115) and one above (215).
    expect(scaleOf(0)).toEqual([expect.closeTo(-225), expect.closeTo(105)]);
    expect(scaleOf(1)).toEqual([null, null]);
    expect(scaleOf(2)).toEqual([expect.closeTo(-115), expect.closeTo(215)]);
  });

  test.each([false, true])(
    'a point without a range leaves its scale as it is, stacked: %j',
    (isStackedYAxis) => {
      addScaledTraces([0, 100], [0, 0]);
      traces.setYAxisScale(12, 17, [1]);
      trend.axes.isStackedYAxis = isStackedYAxis;
      if (isStackedYAxis) traces.stackScales();
      traces.scaleToSourceRange();
      // The unstacked scale is read because it can be compared in both modes; the drawn one
      // depends on the strips.
      const scales = [0, 1].map((id) => traces.trace(id)?.yAxisInfo.getUnstackedScale());
      expect(scales).toEqual([
        [0, 100],
        [12, 17],
      ]);
    },
  );

  test('the shared axis covers the ranges of the visible traces', () => {
    addScaledTraces([0, 10], [-5, 100], [null, null], [0, 900]);
    Object.assign(traces.trace(3) ?? {}, { visible: false });
    // Trace 2 has no range and adds nothing, and 900 is left out with its hidden trace. What
    // remains is the lowest minimum, -5, and the highest maximum, 100.
    expect(traces.singleYAxisInfo.getSourceRange()).toEqual([-5, 100]);
    expect(traces.singleYAxisInfo.getVisibleDataRange()).toEqual([-5, 100]);
  });
});

describe('ranges from rows', () => {
  const unzoomed = (id: number) => traces.trace(id)?.yAxisInfo.getDefaultVisibleRange();

  test('the first values give a trace its range; the shared axis covers all', () => {
    addTraces(0, 1);
    // A row is a time followed by one value per trace. With nothing but nulls there is no range to
    // set, hence no update.
    traces.updateRangesFromData([[1, null, null]]);
    expect(trend.log).toEqual([]);
    traces.updateRangesFromData([
      [1, 0, Number.NaN],
      [2, 10, 100],
      [3, null, 200],
    ]);
    // NaN and null are passed over. A hundredth of the span pads each end: 0 to 10 gives -0.1 to
    // 10.1, and 100 to 200 gives 99 to 201. The shared axis pads the joint range 0 to 200 by 2.
    expect(unzoomed(0)).toEqual([-0.1, 10.1]);
    expect(unzoomed(1)).toEqual([99, 201]);
    expect(traces.getYAxisSingleScale()).toEqual([-2, 202]);
    expect(trend.log).toEqual([['axes', true]]);
    // Once a trace has its range, later rows don't widen it, even with a value of 500 far outside.
    traces.updateRangesFromData([[4, 500, 500]]);
    expect(unzoomed(1)).toEqual([99, 201]);
    expect(trend.log).toHaveLength(1);
  });

  test('a constant value stands in the middle of its range', () => {
    addTraces(0);
    traces.updateRangesFromData([[1, 5]]);
    // A single value has no span to pad, so half a unit is left on each side instead of a range
    // without height.
    expect(unzoomed(0)).toEqual([4.5, 5.5]);
    expect(traces.getYAxisSingleScale()).toEqual([4.5, 5.5]);
  });

  test('the shared range grows with a trace that joins', () => {
    addTraces(0);
    traces.trace(0)?.yAxisInfo.setDefaultVisibleRange(0, 100);
    traces.singleYAxisInfo.setDefaultVisibleRange(0, 100);
    traces.singleYAxisInfo.setCurrentVisibleRange(50, 60);
    addTraces(1);
    traces.updateRangesFromData([[1, 20, 300]]);
    // The default range keeps its lower bound of 0 and takes only the new upper one, 300 + 3. The
    // scale below covers 0 to 300 with the padding of 3 at both ends, and the zoom to 50 to 60
    // enters neither.
    expect(traces.singleYAxisInfo.getDefaultVisibleRange()).toEqual([0, 303]);
    expect(traces.getYAxisSingleScale()).toEqual([-3, 303]);
  });
});

test('saves each trace at the index of its id', () => {
  addTraces(1);
  traces.select(1);
  traces.trace(1)?.yAxisInfo.setYAxisScale(0, 10);
  traces.singleYAxisInfo.setYAxisScale(0, 20);
  traces.singleYAxisInfo.setCurrentVisibleRange(5, 6);
  // Compared as text, so the order of the keys counts too. The empty slot 0 is saved as null,
  // which keeps trace 1 at index 1, and the zoomed range is stored apart from the scale.
  expect(JSON.stringify(traces.saveConfiguration())).toBe(
    JSON.stringify({
      traces: [
        null,
        {
          id: 1,
          description: '',
          units: '',
          visible: true,
          color: 'grey',
          lineWidth: 1,
          lineStyle: null,
          step: false,
          connectSeparatedPoints: false,
          selected: true,
          markerStyle: 'None',
          digitsAfterDecimal: 2,
          TraceAxisData: { yAxisScale: [0, 10], unstackedScale: [0, 10], scaleMode: 1 },
        },
      ],
      singleScaleMode: 1,
      yAxisScale: [0, 20],
      singleYAxisScaleZoomed: [5, 6],
    }),
  );
});
