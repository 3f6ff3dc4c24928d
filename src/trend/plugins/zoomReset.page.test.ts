import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Range } from '#chart/ChartOptions.ts';
import { createTrend, drag, mouse, type TrendProbe } from '#hosts/trend/pluginFixture.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';

const ROWS = [0, 1, 2, 3, 4].map((row) => [1_000_000 + row * 100_000, 50, 150]);

let trend: TrendProbe;
/** The traces' scales that a host is told: those that are no zoom. */
let scales: string[];

beforeEach(() => {
  trend = createTrend(ROWS);
  const { traceCanvas, traces } = trend.model;
  scales = [];
  traces.addSignalListener('scale', (_name, id?: number) => {
    const scale = traces.trace(id)?.yAxisInfo.getDefaultVisibleRange();
    if (scale && !traceCanvas.isZoomed('y')) scales.push(scale.join());
  });
});

afterEach(() => {
  trend.dispose();
  trend.parentElement?.remove();
});

const pressEscape = () => document.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 27 }));
const settled = () => vi.waitFor(() => expect(trend.model.traceCanvas.zooming).toBe(false), 10_000);
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

test.each([
  { name: 'a click', act: () => drag([200, 100]) },
  { name: 'a pan', act: () => pan() },
  { name: 'a second Escape', act: pressEscape },
  { name: 'a typed range', act: () => trend.views.axes.setCustomRangeY(null, '50', '100') },
  { name: 'a zoom', act: () => trend.model.traceCanvas.zoom([1_100_000, 1_200_000]) },
  { name: 'another scale mode', act: () => setMode(YAxisMode.Single, YAxisMode.Multi) },
])('$name in the middle of a reset leaves the scales right', async ({ act }) => {
  const { chart, model } = trend;
  model.traceCanvas.zoomPerc(0.25, 0.75, 0.25, 0.5);
  pressEscape();
  await pause(80);
  expect((chart.yRanges[0] as Range)[0], 'on its way').toBeGreaterThan(0);
  act();
  await settled();
  await pause(250);
  pressEscape();
  await settled();
  await pause(250);
  expect(model.traceCanvas.zooming).toBe(false);
  expect(chart.isZoomed()).toBe(false);
  expect(chart.yRanges).toEqual([
    [0, 200],
    [0, 200],
  ]);
  expect(scales.filter((scale) => scale !== '0,200')).toEqual([]);
});

function pan(): void {
  trend.model.traceCanvas.panMode = true;
  drag([200, 100], [250, 130], [260, 140]);
}

function setMode(...modes: YAxisMode[]): void {
  for (const mode of modes) trend.model.axes.yAxisMode = mode;
}

test('a change of the scale mode ends a zoom', async () => {
  const { chart, model } = trend;
  model.traceCanvas.zoomPerc(0.25, 0.75, 0.25, 0.5);
  setMode(YAxisMode.Single);
  await vi.waitFor(() => expect(model.axes.yAxisMode).toBe(YAxisMode.Single), 10_000);
  setMode(YAxisMode.Multi);
  await vi.waitFor(() => expect(model.axes.yAxisMode).toBe(YAxisMode.Multi), 10_000);
  expect(chart.yRanges).toEqual([
    [0, 200],
    [0, 200],
  ]);
});

test("a script's scale goes with the zoom in which it was set", async () => {
  const { chart, model } = trend;
  model.traceCanvas.zoomPerc(0, 0, 0.25, 0.5);
  for (const id of [0, 1]) trend.traces.trace(id)?.setYAxisScale([10, 20]);
  expect(chart.yRanges[0]).toEqual([10, 20]);
  pressEscape();
  await settled();
  expect(chart.yRanges[0]).toEqual([0, 200]);
});

test.each([{ panMode: true }, { panMode: false }])(
  'a reset takes the view out of the hand: %o',
  async ({ panMode }) => {
    const { chart, model } = trend;
    model.traceCanvas.zoomPerc(0.25, 0.75, 0.25, 0.5);
    model.traceCanvas.panMode = panMode;
    mouse('mousedown', 200, 100, { buttons: 1 });
    mouse('mousemove', 250, 150, { buttons: 1 });
    setMode(YAxisMode.Single, YAxisMode.Multi);
    await pause(80);
    mouse('mousemove', 260, 160, { buttons: 1 });
    mouse('mouseup', 260, 160);
    await settled();
    expect(chart.yRanges[0]).toEqual([0, 200]);
    expect(chart.isZoomed()).toBe(false);
    expect(chart.interactiveCanvas.className).toBe(
      panMode ? 'interactive-canvas grab-all' : 'interactive-canvas',
    );
  },
);
