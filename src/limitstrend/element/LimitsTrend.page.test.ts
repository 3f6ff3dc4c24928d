/*
 * Starts the real trend element in a browser page on a plant double and checks what a user would
 * meet: its size, wheel and paste handling, copied text, drawn colours and the choice of scale.
 * The tests share `started`, which `start` fills and the hook after each test removes, so a test
 * that starts a second trend has to remove one itself. The limit tests read single pixels from the
 * canvas. The scale tests change one plot's value, let the answers pass and read the axis range.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';
import { TrendFlagEnum, ViewLimitsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';

let started: StartedTrend | null = null;
afterEach(() => {
  // Some tests have already removed their trend by now, so `remove` has to bear a second call.
  started?.remove();
  started = null;
  vi.useRealTimers();
});

const start = async (options?: Parameters<typeof startLimitsTrend>[0]) => {
  started = await startLimitsTrend(options);
  // Returned as well as stored, so callers get a value that can't be null.
  return started;
};

test('starts with its first complete settings and takes its listeners along', async () => {
  const { trend, logger, plant } = await start();
  expect(trend.isInitialized).toBe(true);
  expect(trend.matches('.zk-trend.zk-limits-trend:not(.touch-panel)')).toBe(true);
  expect(customElements.get('zk-trend')).toBeDefined();
  expect(plant.calls.filter(([member]) => member === 'ResolveDelayedBinding')).toHaveLength(1);
  expect(logger.lines.filter((line) => line.includes('PERF LOAD'))).toEqual([
    expect.stringMatching(/^warn PERF LOAD Config data received\. Time from create: \d+\.\d\dms, time from/),
    expect.stringMatching(/^warn PERF LOAD First data rendered\. /),
  ]);
  expect(Object.keys(trend.limitsTrendViewModels)).toHaveLength(13);

  // Started past `start`, so the shared variable keeps the first trend and this one is removed by
  // hand. Two trends on a page must share one legend script.
  const other = await startLimitsTrend();
  expect(document.querySelectorAll('script[id="legend"]')).toHaveLength(1);
  other.remove();
});

test.each([
  { name: 'its place', place: '400px', height: 400 },
  { name: 'a share of its place', place: '400px', rule: 'height: 50%', height: 200 },
  { name: 'what its display says', place: 'auto', rule: 'height: 250px', height: 250 },
  { name: 'one of its own, where nothing else has any', place: 'auto', height: 400 },
])('has the height of $name, and keeps it', async ({ place, rule = '', height }) => {
  const { trend } = await start();
  const sheet = document.createElement('style');
  sheet.textContent = `zk-limits-trend { ${rule} }`;
  // Put in front of the other styles, so that a later rule of equal weight still wins over it, as
  // over a display's own.
  document.head.prepend(sheet);
  (trend.parentElement as HTMLElement).style.height = place;
  // Several frames pass so that a height which grows or shrinks with each layout would show.
  for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  // The element and its first child are both measured, since the content has to fill the element.
  const heights = [trend, trend.firstElementChild as HTMLElement].map(({ offsetHeight }) => offsetHeight);
  expect(heights).toEqual([height, height]);
  sheet.remove();
});

test('has nothing to save when it opens, though its legend takes whole pixels', async () => {
  const { trend } = await start({ height: 333 });
  // Layout after the start may run over more than one frame, hence the two waits before the check.
  const nextFrame = () => new Promise(requestAnimationFrame);
  await nextFrame();
  await nextFrame();
  expect(trend.limitsTrendDataModel.configurationChanged).toBe(false);
});

test('only a system trend keeps the wheel from the page, until it goes', async () => {
  const isStopped = () =>
    !document.body.dispatchEvent(new WheelEvent('wheel', { bubbles: true, cancelable: true }));
  await start();
  expect(isStopped()).toBe(false);
  started?.remove();
  await start({ systemTrend: true });
  expect(isStopped()).toBe(true);
  started?.remove();
  expect(isStopped()).toBe(false);
});

test('refuses a second paste within half a second', async () => {
  const { trend, logger } = await start();
  // Faked only after the start, which runs on real timers.
  vi.useFakeTimers();
  const paste = () => trend.dispatchEvent(new Event('paste', { cancelable: true }));
  expect(paste()).toBe(true);
  vi.advanceTimersByTime(100);
  expect(paste()).toBe(false);
  expect(logger.lines.at(-1)).toBe('error LimitsTrend::Preventing Paste Event');
  // The refused paste doesn't begin a new half second: this brings the time to 500 ms after the
  // accepted one, but only 400 after the refused one.
  vi.advanceTimersByTime(400);
  expect(paste()).toBe(true);
});

test('copies what it shows, the newest row first', async () => {
  const { trend } = await start();
  // The event carries its own data object, so the test doesn't depend on the system's clipboard.
  const clipboardData = new DataTransfer();
  trend.limitsTrendViewModels.plotInteraction.hiddenCopyInput?.dispatchEvent(
    new ClipboardEvent('copy', { clipboardData, cancelable: true }),
  );
  const [header, newest] = clipboardData.getData('text/plain').split('\r\n');
  expect(header).toBe('Timestamp\tTIC101.PV\tPIC204.PV\tFI330.PV');
  expect(newest).toContain('1:00:00');
});

/**
 * One plot at 50 on a scale from 0 to 100 that rises to 90 in the middle of the window, with a target range of 40 to 60,
 * standard limits at 20 and 80 and advanced ones at 10 and 95. Every part has its own colour.
 */
describe('limits', () => {
  // In seconds, because the plant's value functions take seconds.
  const HALF = Date.UTC(2024, 0, 15, 11, 30) / 1000;
  const RED = 'rgb(255, 0, 0)';
  const GREEN = 'rgb(0, 255, 0)';
  const BLUE = 'rgb(0, 0, 255)';

  async function startPlot(hidden: string[] = []) {
    const begun = await start({
      properties: { gridLines: { y: { visible: false }, x: { visible: false } } },
      prepare: (plant) => {
        // The keys are a plot's `param` with its `type` appended, so the last digits belong to the
        // type: `$LIMITS.Low.Standard` with type 18 gives the key for 20. The `hidden` list uses
        // the same form.
        const limits = new Map<string, number | null>([
          ['$LIMITS.Normal.Target2', 40],
          ['$LIMITS.Normal.Target3', 60],
          ['$LIMITS.Aim.Target1', 50],
          ['$LIMITS.Low.Standard18', 20],
          ['$LIMITS.High.Standard19', 80],
          ['$LIMITS.Low.Safe operation34', 10],
          ['$LIMITS.High.Safe operation35', 95],
        ]);
        const plots = plant.plots.filter(({ id, ref }) => id === 0 || (id >= 32 && ref === 0));
        // Replaces the contents but keeps the array itself, which the plant goes on using.
        plant.plots.splice(0, Number.POSITIVE_INFINITY, ...plots);
        for (const plot of plots) {
          plot.range = [0, 100];
          plot.scale = [0, 100];
          const limit = limits.get(plot.param + plot.type);
          const isHidden = hidden.includes(plot.param + plot.type);
          // Plot 0 steps from 50 to 90 at half time; the others hold their limit, or give null
          // when hidden.
          plot.value =
            plot.id === 0 ? (t) => (t < HALF ? 50 : 90) : () => (isHidden ? null : (limit ?? null));
        }
      },
    });
    const { limitsTrendTraces: traces } = begun.trend.limitsTrendDataModel;
    traces.targetRangeFillColor = BLUE;
    traces.limitLineColor = RED;
    traces.otherLimitLineColor = GREEN;
    // A selected plot draws limit lines, which would disturb the colours that the tests read.
    traces.clearSelection();
    begun.chart.redrawGraph();
    return { ...begun, traces };
  }

  /** The colour at a share of the window's width and at a value, over a white ground. */
  function colorAt({ chart }: StartedTrend, share: number, value: number): number[] {
    const { x, w } = chart.plotArea;
    const ratio = devicePixelRatio;
    // Pixel data is read in device pixels, so positions in CSS pixels are scaled first: 100.4 at a
    // ratio of 2 becomes 200.
    const place = [x + share * w, chart.toCanvasY(value)].map((pixels) => Math.floor(pixels * ratio));
    const [r = 0, g = 0, b = 0, a = 0] = chart.drawingContext.getImageData(
      place[0] as number,
      place[1] as number,
      1,
      1,
    ).data;
    // Blends the pixel with white by its alpha. Pure blue with an alpha of 51 gives 0 + 255 - 51 =
    // 204 for red and green and 255 for blue, while an empty pixel gives white.
    return [r, g, b].map((part) => Math.round((part * a) / 255 + 255 - a));
  }

  const WHITE = [255, 255, 255];

  test('the target range is a band, and what leaves it is shaded', async () => {
    const trend = await startPlot();
    // A share of 0.25 lies before the step, where the value is 50 and within the range; 0.75 lies
    // after it, where the value is 90.
    expect(colorAt(trend, 0.25, 55)).toEqual([0, 0, 255]);
    expect(colorAt(trend, 0.25, 65)).toEqual(WHITE);
    expect(colorAt(trend, 0.25, 35)).toEqual(WHITE);
    // Between the limit and the value line, but not inside the range nor beyond the line.
    expect(colorAt(trend, 0.75, 75)).not.toEqual(WHITE);
    expect(colorAt(trend, 0.75, 55)).toEqual([0, 0, 255]);
    // 97 is above the value line at 90, so the shading must have ended.
    expect(colorAt(trend, 0.75, 97)).toEqual(WHITE);
    trend.traces.exceedanceVisible = false;
    trend.chart.redrawGraph();
    expect(colorAt(trend, 0.75, 75)).toEqual(WHITE);
  });

  test('a band with one limit fades away from it', async () => {
    const trend = await startPlot(['$LIMITS.Normal.Target3']);
    // Blue over white lowers the red part, so 255 minus red measures how strong the band is. With
    // the upper limit hidden, it starts at 40 and has to weaken from 45 to 97.
    const blueness = [45, 70, 97].map((value) => 255 - (colorAt(trend, 0.1, value)[0] as number));
    expect(blueness[0]).toBeGreaterThan(blueness[1] as number);
    expect(blueness[1]).toBeGreaterThan(blueness[2] as number);
    expect(colorAt(trend, 0.1, 35)).toEqual(WHITE);
  });

  test('a selected plot shows its standard and, if wanted, its advanced limits', async () => {
    const trend = await startPlot();
    // Reads the places of the four limits from the bottom up; the outer two are the advanced ones.
    const linesAt = () => [10, 20, 80, 95].map((value) => colorAt(trend, 0.25, value).join());
    const white = WHITE.join();
    expect(linesAt()).toEqual([white, white, white, white]);
    // No redraw is asked for here, so the selection itself has to bring the lines onto the canvas.
    trend.traces.select(0);
    expect(linesAt()).toEqual([white, '255,0,0', '255,0,0', white]);
    trend.traces.visibleLimits = ViewLimitsEnum.Advanced;
    expect(linesAt()).toEqual(['0,255,0', '255,0,0', '255,0,0', '0,255,0']);
  });
});

describe('a flow that has stood at 50 for an hour', () => {
  const { Realtime, Multirange, Percent, ScaleToVisibleData } = TrendFlagEnum;
  let flow: number;

  /** The scale once all requests and answers, which take a task each, have passed. */
  async function readScale(): Promise<[low: number, high: number]> {
    // Each turn lets one task run, so a chain of requests and answers up to twelve tasks long can
    // finish.
    for (let task = 0; task < 12; task++) await new Promise((resolve) => setTimeout(resolve));
    const { multiScale, traces } = (started as StartedTrend).trend.limitsTrendDataModel;
    const axis = multiScale ? traces.trace(2)?.yAxisInfo : traces.singleYAxisInfo;
    // Copied, so a range read earlier keeps its numbers for comparison when the axis changes.
    return [...(axis?.getDefaultVisibleRange() ?? [])] as [number, number];
  }

  function scaleAt(value: number): Promise<[low: number, high: number]> {
    // The plot's value function reads this variable, so the new value has to be set before the
    // tick that samples it.
    flow = value;
    started?.plant.tick();
    return readScale();
  }

  async function startAt50(flags: number = Multirange, range = [0, 400], widensScales = true) {
    // Set before the start, because the plant may read the value as soon as the trend asks for
    // data.
    flow = 50;
    const { trend } = await start({
      properties: { widensScales },
      settings: { flags: Realtime | ScaleToVisibleData | flags },
      prepare: ({ plots }) => {
        // Plot 2 alone is enabled, so no other plot can influence a shared scale.
        for (const plot of plots) plot.enabled = plot.id === 2;
        Object.assign(plots[2] ?? {}, { range, value: () => flow });
      },
    });
    return { model: trend.limitsTrendDataModel, first: await readScale() };
  }

  test.each([
    { name: 'on a scale of its own', flags: Multirange },
    { name: 'in percent, which is rounded', flags: Multirange | Percent, range: [0, 300] },
    { name: 'on the scale of all plots', flags: 0 },
    { name: 'before its range is known', flags: Multirange, range: [0, 0] },
    { name: 'in a range that runs downwards', flags: Multirange, range: [400, 0] },
  ])('stays on view when it rises or falls: $name', async ({ flags, range }) => {
    const { first } = await startAt50(flags, range);
    // The first scale must end below 55, or 80 would already be on view and the next step would
    // prove nothing.
    expect(first[1]).toBeLessThan(55);
    const risen = await scaleAt(80);
    // The low end stays, and the new top leaves a quarter of the span as room: with a low end of
    // 40, it is 80 + 40 / 4 = 90.
    expect(risen).toEqual([expect.closeTo(first[0]), expect.closeTo(80 + (80 - first[0]) / 4)]);
    // 85 still fits into that room, so the scale must not move again.
    expect(await scaleAt(85), 'a steady climb').toEqual(risen);
    expect((await scaleAt(10))[0]).toBeLessThan(0);
  });

  test("stays on view beyond the point's range, too, with little room and few new scales", async () => {
    await startAt50(Multirange, [0, 100]);
    expect((await scaleAt(100))[1]).toBeCloseTo(100.5, 1);
    expect((await scaleAt(0))[0]).toBeCloseTo(-1, 1);
    expect((await scaleAt(102))[1]).toBeCloseTo(105, 1);
    const tops = new Set<number>();
    // Sixteen values from 105 to 150 may lead to at most four different tops, so the scale has to
    // grow in large steps and not with each sample.
    for (let value = 105; value <= 150; value += 3) tops.add((await scaleAt(value))[1]);
    // A set keeps the order of insertion, so its last entry is the newest top.
    expect([...tops].at(-1)).toBeGreaterThan(150);
    expect(tops.size).toBeLessThan(5);
  });

  test('stays on view in its strip and on the scale that the settings give the other mode', async () => {
    const { model } = await startAt50();
    started?.trend.limitsTrendViewModels.trendConfig.stackScales();
    expect((await scaleAt(80))[1]).toBeGreaterThan(80);
    model.multiScale = false;
    expect((await scaleAt(120))[1], 'from 100').toBeGreaterThan(120);
  });

  test("leaves the point's range that somebody has chosen, also if the trend was on it before", async () => {
    const { model } = await startAt50(Multirange, [0, 100]);
    model.multiScale = false;
    model.traces.scaleToSourceRange();
    // The value of 120 lies outside, yet a range chosen on purpose stays.
    expect(await scaleAt(120)).toEqual([0, 100]);
  });

  test('leaves a scale that somebody has chosen, until the trend is to find one again', async () => {
    const { model } = await startAt50();
    model.traces.setYAxisScale(0, 60);
    expect(await scaleAt(80)).toEqual([0, 60]);
    // Asking for the data range hands the scale back to the trend, so the next value may widen it
    // again.
    model.traces.scaleToDataRange();
    expect((await scaleAt(120))[1]).toBeGreaterThan(120);
  });

  test('moves no scale under a zoom or a pause, but after it', async () => {
    const { model, first } = await startAt50();
    model.traceCanvas.zoomPerc(0, 0, 0.2, 0.6);
    expect(await scaleAt(80)).toEqual(first);
    // The reset reports its end through a callback, and the test goes on only then.
    await new Promise<void>((resolve) => model.traceCanvas.resetZoom(resolve));
    model.timeData.realtime = false;
    expect(await scaleAt(80)).toEqual(first);
    model.timeData.realtime = true;
    await readScale();
    // The host hands its plots over before the next sample.
    started?.plant.sendPlots();
    expect((await readScale())[1]).toBeGreaterThan(80);
  });

  test("leaves the scale in a station's own displays", async () => {
    const { first } = await startAt50(Multirange, [0, 400], false);
    // With `widensScales` off, the value of 80 leaves the first scale untouched although it is out
    // of view.
    expect(await scaleAt(80)).toEqual(first);
  });
});
