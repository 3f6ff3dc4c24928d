import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Range } from '#chart/ChartOptions.ts';
import { createTrend, drag, mouse, type TrendProbe } from '#hosts/trend/pluginFixture.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';

const START = 1_000_000;
const ROWS = [0, 1, 2, 3, 4].map((row) => [START + row * 100_000, 50, 150]);
/** The scale of each trace, and the one that they share: that of their data. */
const OWN = '0,200';
const SHARED = '49,151';

let trend: TrendProbe;
/** The scales of which a host hears: those that are no zoom. */
let told: string[];

beforeEach(() => {
  trend = createTrend(ROWS);
  const { traceCanvas, traces } = trend.model;
  told = [];
  traces.addSignalListener('scale', (_name, id?: number) => {
    const axis = traces.trace(id)?.yAxisInfo ?? traces.singleYAxisInfo;
    if (!traceCanvas.isZoomed('y')) told.push(axis.getDefaultVisibleRange().join());
  });
  traceCanvas.addSignalListener('zoomed', (_name, _window, ranges: Range[]) => {
    if (!traceCanvas.isZoomed('y')) told.push(...ranges.map(String));
  });
});

afterEach(() => {
  vi.useRealTimers();
  trend.dispose();
  trend.parentElement?.remove();
});

const shown = () => trend.chart.yRanges.map(String);
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function pressEscape(): void {
  document.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 27 }));
}

async function resetZoom(): Promise<void> {
  pressEscape();
  await vi.waitFor(() => expect(trend.model.traceCanvas.zooming).toBe(false), 10_000);
}

function setModes(...modes: YAxisMode[]): void {
  for (const mode of modes) trend.model.axes.yAxisMode = mode;
}

test.each([
  { name: 'a click', act: () => drag([200, 100]) },
  {
    name: 'a pan',
    act: () => {
      trend.model.traceCanvas.panMode = true;
      drag([200, 100], [250, 130], [260, 140]);
    },
  },
  { name: 'a second Escape', act: pressEscape },
  { name: 'a typed range', act: () => trend.views.axes.setCustomRangeY(null, '50', '100') },
  { name: 'a zoom', act: () => trend.model.traceCanvas.zoom([START + 100_000, START + 200_000]) },
  { name: 'another scale mode', act: () => setModes(YAxisMode.Single, YAxisMode.Multi) },
])('$name in the middle of a reset leaves the scales right', async ({ act }) => {
  const { chart, model } = trend;
  model.traceCanvas.zoomPerc(0.25, 0.75, 0.25, 0.5);
  // A busy machine would show no frame between the first and the last.
  vi.useFakeTimers();
  pressEscape();
  await vi.advanceTimersByTimeAsync(80);
  const [low] = chart.yRanges[0] as Range;
  expect(low > 0 && low < 50, 'on its way').toBe(true);
  act();
  await vi.advanceTimersByTimeAsync(250);
  await resetZoom();
  expect(chart.isZoomed()).toBe(false);
  expect(shown()).toEqual([OWN, OWN]);
  expect(told.filter((range) => range !== OWN && range !== SHARED)).toEqual([]);
});

test('a change of the scale mode ends a zoom', async () => {
  const { axes, traceCanvas } = trend.model;
  traceCanvas.zoomPerc(0.25, 0.75, 0.25, 0.5);
  for (const mode of [YAxisMode.Single, YAxisMode.Multi]) {
    setModes(mode);
    await vi.waitFor(() => expect(axes.yAxisMode).toBe(mode), 10_000);
  }
  expect(shown()).toEqual([OWN, OWN]);
});

test('a zoom to the whole time ends as any other does', async () => {
  const { model, views } = trend;
  model.timeData.dateWindow = [START, START + 400_000];
  drag([5, 100], [9, 100], [395, 100]);
  const isResetOffered = () => views.canvasFloatingToolbar.resetZoomVisible();
  await vi.waitFor(() => expect(isResetOffered()).toBe(true), 10_000);
  await resetZoom();
  expect(isResetOffered()).toBe(false);
});

test.each([true, false])('a reset takes the view out of the hand that pans: %s', async (panMode) => {
  const { chart, model } = trend;
  model.traceCanvas.zoomPerc(0.25, 0.75, 0.25, 0.5);
  model.traceCanvas.panMode = panMode;
  mouse('mousedown', 200, 100, { buttons: 1 });
  mouse('mousemove', 250, 150, { buttons: 1 });
  setModes(YAxisMode.Single, YAxisMode.Multi);
  await pause(80);
  mouse('mousemove', 260, 160, { buttons: 1 });
  mouse('mouseup', 260, 160);
  await resetZoom();
  expect(shown()).toEqual([OWN, OWN]);
  expect(chart.isZoomed()).toBe(false);
  expect(chart.interactiveCanvas.className).toBe(`interactive-canvas${panMode ? ' grab-all' : ''}`);
});

test("a script's scale goes with the zoom in which it was set", async () => {
  trend.model.traceCanvas.zoomPerc(0, 0, 0.25, 0.5);
  for (const id of [0, 1]) trend.traces.trace(id)?.setYAxisScale([10, 20]);
  expect(shown()).toEqual(['10,20', '10,20']);
  await resetZoom();
  expect(shown()).toEqual([OWN, OWN]);
});

test('a typed range shows where the values were panned and the time is zoomed', () => {
  const { chart, model, views } = trend;
  // What a pan leaves on the axes.
  chart.zoomY(chart.yRanges);
  model.traceCanvas.zoomPerc(0.25, 0.75, 0, 0);
  views.axes.setCustomRangeY(null, '10', '20');
  expect(shown()).toEqual(['10,20', '10,20']);
});

test.each([3, 9])('whatever comes in between, Escape leads back to the scales: walk %i', async (seed) => {
  const { chart, model, views } = trend;
  const { axes, timeData, traceCanvas } = model;
  const random = randomNumbers(seed);
  const upTo = (count: number) => Math.floor(random() * count);
  const pauseSome = () => pause([0, 30, 100, 250][upTo(4)] as number);

  // The plain model: the scales that were set outside a zoom, and the mode that was asked for last.
  const scales = { own: OWN, shared: SHARED };
  const known = new Set([OWN, SHARED]);
  let isSingle = false;

  const somewhere = (): [number, number] => [20 + upTo(360), 20 + upTo(160)];
  const dragAround = async (shiftKey: boolean) => {
    mouse('mousedown', ...somewhere(), { buttons: 1, shiftKey });
    for (let moves = upTo(4); moves > 0; moves--) {
      mouse('mousemove', ...somewhere(), { buttons: 1, shiftKey });
      if (random() < 0.3) await pauseSome();
      if (random() < 0.5) await act();
    }
    mouse('mouseup', ...somewhere(), { shiftKey });
  };
  const actions = [
    () => dragAround(false),
    () => dragAround(true),
    () => {
      const [clientX, clientY] = somewhere();
      const deltaY = random() < 0.7 ? -120 : 120;
      chart.mouseEventElement.dispatchEvent(new WheelEvent('wheel', { clientX, clientY, deltaY }));
    },
    pressEscape,
    () => {
      isSingle = random() < 0.5;
      setModes(isSingle ? YAxisMode.Single : YAxisMode.Multi);
    },
    () => {
      const range = [upTo(50), 100 + upTo(100)].map(String);
      if (!traceCanvas.isZoomed('y')) {
        scales[axes.yAxisMode === YAxisMode.Single ? 'shared' : 'own'] = range.join();
        known.add(range.join());
      }
      views.axes.setCustomRangeY(null, range[0], range[1]);
    },
    () => {
      const from = START + upTo(200_000);
      timeData.dateWindow = [from, from + 100_000];
    },
  ];
  const act = () => actions[upTo(actions.length)]?.();

  for (let step = 0; step < 40; step++) {
    await act();
    await pauseSome();
  }
  await resetZoom();
  expect(shown()).toEqual(isSingle ? [scales.shared] : [scales.own, scales.own]);
  expect(chart.xRange).toEqual(timeData.dateWindow);
  expect(told.filter((range) => !known.has(range))).toEqual([]);
});

/** From 0 to 1, the same ones for the same seed. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
