/*
 * Checks that the chart and its data models keep in step: a test changes a model or calls the
 * chart, then reads the outcome as ranges, painted pixels or signals. createTrazel gives a chart
 * that still has to be started through its model, drawTrazel one that already shows the rows
 * passed in. The plot measures 200 by 100 pixels, and the expected coordinates rest on that. Zooms
 * can be animated, so a test that needs the final state waits for the 'zoomed' signal or for the
 * callback of the reset.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ChartDataRows } from '#chart/DataTable.ts';
import type { PlotterContext } from '#chart/PlotterContext.ts';
import { inkAt } from '#hosts/trend/chartFixture.ts';
import { recordSignals } from '#hosts/trend/TrendChartDouble.ts';
import { createTrazel, drawTrazel } from '#hosts/trend/trazelFixture.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';
import { TouchInteractionKind } from './TouchInteractionKind.ts';
import type { TrazelExtended } from './TrazelExtended.ts';
import type { TrendGestureContext } from './TrendGestureContext.ts';

const T = 1_700_000_000_000;
/**
 * In a row, NaN and null differ: a reading between two samples passes over null, but a NaN beside
 * it makes the reading NaN.
 */
const { NaN: bad } = Number;

/** Rows a second apart. */
const rows = (...values: (number | null)[][]): ChartDataRows =>
  values.map((row, index) => [T + index * 1000, ...row]);

afterEach(() => {
  document.body.replaceChildren();
});

test('draws nothing before its start, once at it, and not while redraws are suspended', () => {
  const { model, chart } = createTrazel();
  // The spy still calls the real fireEvent, so the chart behaves as usual while its draw events
  // are counted.
  const events = vi.spyOn(chart, 'fireEvent');
  const draws = () => events.mock.calls.filter(([name]) => name === 'didDrawChart').length;
  chart.updateOptions({ rightGap: 50 });
  chart.resize(300, 300);
  chart.redrawGraph();
  expect(draws()).toBe(0);
  // Calls made before the start are dropped, not kept for later: the width is still 200 and
  // rightGap still null.
  expect({ width: chart.width, gap: chart.option('rightGap'), hasData: chart.hasData() }).toEqual({
    width: 200,
    gap: null,
    hasData: false,
  });

  model.start();
  expect({ draws: draws(), isReady: chart.trazelsReady }).toEqual({ draws: 1, isReady: true });
  chart.suspendRedraws();
  chart.updateOptions({ rightGap: 10 });
  chart.resize(300, 300);
  // With false, redraws are allowed again but none is made up for, so the count stays at 1;
  // without an argument, resuming draws at once.
  chart.resumeRedraws(false);
  expect(draws()).toBe(1);
  chart.suspendRedraws();
  chart.resumeRedraws();
  expect(draws()).toBe(2);
  // The two changes made during the suspension fare differently: the resize is lost, while the gap
  // of 10 is kept and leaves 200 - 10 = 190 for the plot.
  expect(chart).toMatchObject({ width: 200, plotArea: { w: 190 } });
});

test('tells the models which ranges it shows', () => {
  const { model } = drawTrazel(rows([0, 50], [10, 70], [bad, 60]));
  const [first, second] = model.traces.traces();
  // The NaN in the third row does not spoil the range, which comes from 0 and 10 alone.
  expect(first?.yAxisInfo.getVisibleDataRange()).toEqual([0, 10]);
  model.traces.autoScale();
  expect(second?.yAxisInfo.getYAxisScale()).toEqual([50, 70]);
  // Out of sight, it has no data to follow.
  Object.assign(second ?? {}, { visible: false });
  expect(second?.yAxisInfo.getYAxisScale()).toEqual([50, 70]);
  Object.assign(second ?? {}, { visible: true });

  model.axes.yAxisMode = YAxisMode.Single;
  model.traces.autoScale();
  // In single mode the traces share one scale, which spans them all: 0 to 10 and 50 to 70 give 0
  // to 70.
  expect(model.traces.getYAxisSingleScale()).toEqual([0, 70]);
});

test.each([
  { name: 'goes', gone: [1], come: [] },
  { name: 'comes', gone: [], come: [0] },
  { name: 'takes the place of another', gone: [1], come: [4] },
  { name: 'takes the id of another', gone: [1], come: [1] },
])('a trace that $name leaves the others their scales', ({ gone, come }) => {
  const { model, chart } = createTrazel();
  const { traces } = model;
  for (const id of [1, 2]) traces.add(id);
  model.start();
  model.updateData(rows([0, 500], [100, 600]));
  // Trace 1 gets 100 to 150 and trace 2 gets 200 to 250, so the expected scale follows from the id
  // wherever the trace ends up in the list.
  for (const id of [1, 2]) traces.setYAxisScale(id * 100, id * 100 + 50, [id]);
  // What a zoom or a pan leaves on the axes.
  chart.zoomY(chart.yRanges);

  // Removal comes first, because in the last case the new trace takes the very id that has just
  // become free.
  for (const id of gone) traces.remove(id);
  for (const id of come) traces.add(id);
  // A trace that reuses an id counts as new, so only trace 2 is left to compare in that case.
  const rest = traces.traces().filter(({ id }) => !come.includes(id as never));
  const scales = rest.map(({ id }) => [id * 100, id * 100 + 50]);
  expect(rest.map(({ yAxisInfo }) => yAxisInfo.getYAxisScale())).toEqual(scales);
  expect(chart.layout.points.map(({ name }) => name)).toEqual(rest.map(({ stringId }) => stringId));
  // The new trace has no values yet.
  expect(come.map((id) => chart.getClosestValue(id, T))).toEqual(come.map(() => null));
  // The columns follow the current order of the traces. The value 50 lies outside both scales, so
  // a scale that wrongly followed the data would show.
  const row = traces.traces().map((trace) => (rest.includes(trace) ? 50 : null));
  model.updateData(rows(row, row));
  expect(rest.map(({ yAxisInfo }) => yAxisInfo.getYAxisScale())).toEqual(scales);
  expect(rest.map(({ id }) => chart.yRanges[traces.getYAxesIdx(id) ?? 0])).toEqual(scales);
  expect(rest.map(({ stringId }) => chart.axisOf(stringId).computedRange)).toEqual(scales);
});

test('a scale that is chosen during a zoom holds, also for a trace that has just replaced another', () => {
  const { model, chart } = drawTrazel(rows([0], [100]));
  model.traces.remove(0);
  model.traces.add(0);
  chart.zoomY([[10, 20]]);
  // The chosen scale replaces the zoomed range of 10 to 20, and the values 7 and 8 that arrive
  // next do not narrow it.
  model.traces.trace(0)?.setScale(5, 50);
  model.updateData(rows([7], [8]));
  expect(chart.yRanges).toEqual([[5, 50]]);
});

test('the plot, the event lane and both together are areas of their own', () => {
  const { model, chart } = drawTrazel(rows([1], [2]), { rightGap: 0 });
  expect(chart.getInsideAxesArea()).toEqual(chart.getTraceArea());
  model.trendLayout.bottomLaneHeight = 40;
  model.trendLayout.bottomLaneVisible = true;
  // The lane is added below the plot and takes nothing from it: it starts at y 100, and both
  // together are 100 + 40 = 140 high.
  expect(chart.getEventArea()).toEqual({ x: 0, y: 100, w: 200, h: 40 });
  expect(chart.getInsideAxesArea().h).toBe(140);
});

test('stacked traces are kept to bands of their own', () => {
  // Paints from y -50 to 150, well beyond the plot, so that only the clipping decides which pixels
  // are filled.
  const plotter = ({ drawingContext }: PlotterContext) => drawingContext.fillRect(0, -50, 200, 200);
  const { model, chart } = drawTrazel(rows([1, 2, 3, 4], [2, 3, 4, 5]), { plotter: [plotter] });
  const painted = () => {
    const { data } = chart.drawingContext.getImageData(100, 0, 1, 100);
    return Array.from({ length: 100 }, (_, y) => (data[y * 4 + 3] ? '#' : '.')).join('');
  };
  expect(painted()).toBe('#'.repeat(100));
  model.axes.yAxisMode = YAxisMode.Stacked;
  // Four traces share 100 pixels, 25 each. A band loses one pixel at its top and one at its
  // bottom, which leaves 23 painted.
  expect(painted()).toBe(`.${'#'.repeat(23)}.`.repeat(4));
});

test('each plotter draws all traces before the next; a trace with its own is drawn by that alone, at last', () => {
  const drawn: string[] = [];
  const plotter = (name: string) => (series: PlotterContext) => {
    drawn.push(`${name} ${series.seriesIndex} of ${series.seriesCount} ${series.drawingContext.lineWidth}`);
  };
  const { chart } = drawTrazel(rows([1, 2], [2, 3]), { plotter: [plotter('A'), plotter('B')] });
  const prePlotter = plotter('never');
  // Creating the chart has already drawn once; only the redraw that follows is of interest.
  drawn.length = 0;
  chart.updateOptions({ series: { Trace0000: { plotter: plotter('C'), strokeWidth: 7, prePlotter } } });
  // C draws trace 0 once, in the first pass and with its own line width of 7; B then has only
  // trace 1 left. The prePlotter given for a single series is not called.
  expect(drawn).toEqual(['A 1 of 2 1', 'C 0 of 2 7', 'B 1 of 2 1']);
});

test.each([
  { name: 'before the first value', time: 0, xval: 1, yval: 10 },
  { name: 'at a value', time: 3, xval: 3, yval: 30 },
  { name: 'between two values', time: 1.5, xval: 1.5, yval: 15 },
  { name: 'between two values of a step trace', time: 1.5, step: true, xval: 1.5, yval: 10 },
  { name: 'next to a value that is not a number', time: 3.5, xval: 3.5, yval: bad },
  { name: 'after the last value', time: 9, xval: 5, yval: 50 },
])('reads a trace $name', ({ time, step = false, xval, yval }) => {
  const { model, chart } = drawTrazel(
    rows([null, null], [10, null], [null, null], [30, null], [bad, null], [50, null]),
  );
  const trace = model.traces.trace(0);
  if (trace) trace.step = step;
  // At 1.5 the neighbours are 10 at 1 and 30 at 3, since the null at 2 is passed over: 10 + 20 *
  // 0.5 / 2 = 15. A step trace holds the 10 instead. Outside the samples, the time is moved to the
  // first or last one.
  expect(chart.getClosestValue(0, T + time * 1000)).toEqual({ xval: T + xval * 1000, yval });
  // A trace without any value gives an object of nulls, whereas an id that no trace has gives null
  // itself.
  expect(chart.getClosestValue(1, T)).toEqual({ xval: null, yval: null });
  expect(chart.getClosestValue(7, T)).toBeNull();
});

test('finds the row nearest to a time, of two the earlier', () => {
  const { chart } = drawTrazel(rows([1], [2], [3]));
  const times = [-5000, 499, 500, 501, 1000, 1500, 9000];
  expect(times.map((time) => chart.findClosestRowByXVal(T + time))).toEqual([0, 0, 0, 1, 1, 1, 2]);
  chart.updateOptions({ data: [] });
  // Without rows there is no index to return, so callers have to expect -1.
  expect(chart.findClosestRowByXVal(T)).toBe(-1);
});

test('finds the trace whose line the pointer is on or nearly on', () => {
  // One trace runs along the bottom, one along the top with a gap, one steps up in the middle.
  const { model, chart } = drawTrazel(
    rows([0, 100, 20], [0, 100, null], [0, bad, 80], [0, 100, 80], [0, bad, 80]),
  );
  // One scale of 0 to 100 over 100 pixels makes a unit one pixel: value v lies at y 100 - v, and
  // the five rows lie 50 pixels apart.
  model.axes.yAxisMode = YAxisMode.Single;
  model.traces.setYAxisScale(0, 100);
  const pick = (x: number, y: number) => chart.closestTraceIdToPoint(x, y);
  const step = model.traces.trace(2);
  if (step) step.step = true;

  // Trace 0 runs along y 100, so a pointer 5 pixels away still hits it and one 6 pixels away
  // misses. The x returned is the place on the line, not that of the nearest sample.
  expect(pick(70, 95)).toEqual({ traceId: 0, closestX: 70 });
  expect(pick(70, 94)).toBeNull();
  expect(pick(20, 5)?.traceId).toBe(1);
  // Trace 1 has a NaN at x 100, so no line leads there from its sample at x 50.
  expect(pick(75, 0)).toBeNull();
  // A lone value between gaps is hit by its mark.
  expect(pick(151, 3)).toEqual({ traceId: 1, closestX: 150 });
  // The null at x 50 does not end the step: the value 20 holds, at y 80, until the sample at x
  // 100.
  expect(pick(60, 80)?.traceId, 'the step line before its step').toBe(2);
  expect(pick(96, 50)?.traceId, 'its step').toBe(2);
  expect(pick(60, 56), 'the straight way between its samples').toBeNull();
});

// The rows sit on both sides of each limit: up to 2 pixels and under 500 ms is a tap, from 500 ms
// a press; 3 pixels or a second finger rule out both.
test.each([
  { touches: 1, moved: 2, lasted: 499, kind: TouchInteractionKind.Tap },
  { touches: 1, moved: 2, lasted: 500, kind: TouchInteractionKind.Press },
  { touches: 1, moved: 3, lasted: 100, kind: TouchInteractionKind.Other },
  { touches: 2, moved: 0, lasted: 100, kind: TouchInteractionKind.Other },
])('$touches fingers that move $moved px and stay for $lasted ms', ({ touches, moved, lasted, kind }) => {
  // The faked clock stands at the moment the finger lifts, so the duration is exactly the
  // difference from the start time T.
  vi.useFakeTimers({ now: T + lasted });
  try {
    const { chart } = createTrazel();
    const context = chart.gestureContext as TrendGestureContext;
    context.initialTouches = Array.from({ length: touches }, () => ({ pageX: 50, pageY: 50 }));
    context.startTimeForTap = T;
    const place = { clientX: 0, clientY: 0, pageX: 50 + moved, pageY: 50 - moved };
    const changedTouches = [new Touch({ identifier: 0, target: document.body, ...place })];
    expect(chart.wasTouchInteractionTapOrPress(new TouchEvent('touchend', { changedTouches }), context)).toBe(
      kind,
    );
  } finally {
    // Restored even when the expectation fails, as later tests wait for animations in real time.
    vi.useRealTimers();
  }
});

test('knows along which axis it was panned', () => {
  const { chart } = createTrazel();
  chart.panned_y_ = true;
  expect({ any: chart.isPanned(), x: chart.isPanned('x'), y: chart.isPanned('y') }).toEqual({
    any: true,
    x: false,
    y: true,
  });
  expect(() => chart.isPanned('z' as 'x')).toThrow("axis parameter is [z] must be null, 'x' or 'y'.");
});

/** Ten seconds of two traces, from 0 to 100 and from 0 to 10. */
function drawZoomable(animatedZooms: boolean) {
  // Both traces rise evenly to the top of their scales, so a fraction of the view is easily turned
  // into a time or a value.
  const trend = drawTrazel(rows(...Array.from({ length: 11 }, (_, index) => [index * 10, index])));
  trend.model.traces.setYAxisScale(0, 100, [0]);
  trend.model.traces.setYAxisScale(0, 10, [1]);
  trend.chart.updateOptions({ animatedZooms });
  return { ...trend, zooms: recordSignals(trend.model.traceCanvas, 'zoomed') };
}

/** The directions in which a chart counts as zoomed. */
const zoomed = (chart: TrazelExtended) => (['x', 'y'] as const).filter((axis) => chart.isZoomed(axis)).join();

test('zooms to fractions of the view and announces it once', () => {
  const { chart, zooms } = drawZoomable(false);
  // The fractions are start and end in time, then in value. The whole time span and an empty value
  // span change nothing, so no signal is sent.
  chart.doZoomByPerc(0, 1, 1, 1);
  expect(zooms).toEqual([]);
  expect(zoomed(chart)).toBe('');
  chart.doZoomByPerc(0.25, 0.75, 1, 0);
  expect(zoomed(chart)).toBe('x');
  // The empty time span leaves the earlier time zoom in place, and each trace is cut to the upper
  // half of its own scale: 50 to 100 and 5 to 10.
  chart.doZoomByPerc(0, 0, 0.5, 1);
  expect(zooms).toEqual([
    [
      'zoomed',
      [T + 2500, T + 7500],
      [
        [0, 100],
        [0, 10],
      ],
    ],
    [
      'zoomed',
      [T + 2500, T + 7500],
      [
        [50, 100],
        [5, 10],
      ],
    ],
  ]);
});

test('zooms the value axes of some traces, and keeps an end that is not given', async () => {
  const { chart, zooms } = drawZoomable(true);
  // NaN stands for the end not given, so the upper end stays at 10; trace 0 is not named and keeps
  // its scale.
  chart.doAnimatedZoomY(['Trace0001'], 2, bad);
  await vi.waitFor(() => expect(zooms).toHaveLength(1), 10_000);
  expect(chart.yRanges).toEqual([
    [0, 100],
    [2, 10],
  ]);
  expect(zoomed(chart)).toBe('y');
  // An empty list means no axis, not all of them: the window of 2 to 10 survives it.
  chart.deleteValueWindow([]);
  chart.deleteValueWindow([0]);
  expect(chart.valueAxes.map(({ valueWindow }) => valueWindow)).toEqual([null, [2, 10]]);
});

test.each([true, false])('returns from a zoom, animated: %s', async (animated) => {
  const { model, chart, zooms } = drawZoomable(animated);
  const done = vi.fn();
  model.traceCanvas.resetZoom(done);
  // With nothing to undo, the callback still runs, before resetZoom returns, but no signal is
  // sent.
  expect(done).toHaveBeenCalledOnce();
  expect(zooms).toEqual([]);

  chart.doZoomByPerc(0.25, 0.75, 0.5, 1);
  model.traceCanvas.resetZoom(done);
  expect(model.traceCanvas.zooming).toBe(animated);
  await vi.waitFor(() => expect(done).toHaveBeenCalledTimes(2), 10_000);
  expect(zooms.at(-1)).toEqual([
    'zoomed',
    [T, T + 10_000],
    [
      [0, 100],
      [0, 10],
    ],
  ]);
  // One signal for the zoom and one for the reset: the steps of an animation are not announced.
  expect(zooms).toHaveLength(2);
  expect(zoomed(chart)).toBe('');
  expect(model.traceCanvas.zooming, 'zooming').toBe(false);
  expect(inkAt(chart.canvas, 100)?.to).toBeGreaterThan(45);
});

test.each([
  { name: 'after a pan', before: ['pan'], after: [] },
  { name: 'after a zoom', before: ['zoom', 'reset'], after: [] },
  { name: 'during a zoom', before: ['zoom'], after: [] },
  { name: 'and after a zoom that was there before it', before: ['zoom'], after: ['reset'] },
] as const)('another quantity has its own scale $name', async ({ before, after }) => {
  const { model, chart } = drawZoomable(true);
  const { traceCanvas, traces } = model;
  const steps = {
    pan: () => chart.zoomY(chart.yRanges),
    zoom: () => traceCanvas.zoomPerc(0, 1, 0.25, 0.5),
    // Wraps the callback in a promise, so that the loops below can wait for the end of the
    // animation before the next step.
    reset: () => new Promise<void>((resolve) => traceCanvas.resetZoom(resolve)),
  };
  for (const step of before) await steps[step]();
  const axis = traces.trace(0)?.yAxisInfo;
  axis?.clearRanges();
  axis?.setYAxisScale(0, 5000);
  traces.fireTraceUpdated(0);
  for (const step of after) await steps[step]();
  // Neither the range left by a pan or zoom nor the one that a reset goes back to may replace the
  // new scale.
  expect(chart.yRanges[0]).toEqual([0, 5000]);
});

test('a zoom that takes over from a reset keeps its mark and reports alone', async () => {
  const { model, chart, zooms } = drawZoomable(true);
  chart.doZoomByPerc(0.25, 0.75, 0, 0);
  zooms.length = 0;
  const done = vi.fn();
  chart.resetZoom(done);
  chart.doAnimatedZoomY(null, 5, 10);
  // The callback of the interrupted reset runs at once instead of being lost, so whoever waits for
  // it is not left hanging.
  expect(done).toHaveBeenCalledOnce();
  expect(model.traceCanvas.zooming, 'zooming').toBe(false);
  expect(zoomed(chart)).toBe('y');
  await vi.waitFor(() => expect(zooms).toHaveLength(1), 10_000);
  // The time axis has arrived where the interrupted reset was taking it, and null as the list of
  // traces has zoomed both of them.
  expect(chart.xRange).toEqual([T, T + 10_000]);
  expect(chart.yRanges).toEqual([
    [5, 10],
    [5, 10],
  ]);
});
