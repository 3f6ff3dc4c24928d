import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import type { Range } from '#chart/ChartOptions.ts';
import { createTrend, type TrendProbe } from '#hosts/trend/pluginFixture.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';

const START = 1_000_000;
const CTRL = 2;
const SHIFT = 8;

type Place = [x: number, y: number];

let trend: TrendProbe;
let raised: unknown[][];

beforeEach(() => {
  // One row for each hundred pixels, which are as many seconds. The first trace lies at y 150, the second at 50.
  trend = createTrend(rows(0));
  const { traceCanvas, traces } = trend.model;
  traceCanvas.animatedZooms = false;
  trend.chart.updateOptions({ animatedZooms: false });
  raised = [];
  const record = (...args: unknown[]) => void raised.push(args);
  traceCanvas.addSignalListener(['zoomed', 'panned'], (name) => record(name));
  traces.addSignalListener('lastSelected', record);
  trend.views.plotInteraction.addSignalListener(['showTraceConfig', 'showTrendConfig'], (name, show) =>
    record(name, show),
  );
});

afterEach(async () => {
  await mouse('mouseMoved', [410, 300]);
  trend.dispose();
  trend.parentElement?.remove();
});

function rows(second: number) {
  return [0, 1, 2, 3, 4].map((row) => [START + second * 1000 + row * 100_000, 50, 150]);
}

/** The view in the pixels of the first one: its left and right edge, its lower and upper value. */
function view(): number[] {
  const { xRange, yRanges } = trend.chart;
  return [...xRange.map((time) => (time - START) / 1000), ...(yRanges[0] as Range)].map(Math.round);
}

// The browser's own input, which comes to the page as that of an operator does

function onScreen([x, y]: Place): { x: number; y: number } {
  const frame = window.frameElement as HTMLElement;
  const { left, top, width } = frame.getBoundingClientRect();
  const scale = width / window.innerWidth;
  return { x: left + x * scale, y: top + y * scale };
}

async function mouse(
  type: 'mousePressed' | 'mouseMoved' | 'mouseReleased',
  place: Place,
  { button = 'left' as 'left' | 'right' | 'middle' | 'none', modifiers = 0 } = {},
): Promise<void> {
  const buttons = type === 'mouseReleased' ? 0 : { left: 1, right: 2, middle: 4, none: 0 }[button];
  await cdp().send('Input.dispatchMouseEvent', {
    ...{ type, button, buttons, modifiers, clickCount: 1 },
    ...onScreen(place),
  });
}

async function drag(places: Place[], options?: Parameters<typeof mouse>[2]): Promise<void> {
  await mouse('mousePressed', places[0] as Place, options);
  for (const place of places.slice(1)) await mouse('mouseMoved', place, options);
  await mouse('mouseReleased', places.at(-1) as Place, options);
}

async function touch(type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', ...places: Place[]) {
  const touchPoints = places.map((place, id) => ({ ...onScreen(place), id }));
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
}

async function wheel(place: Place, deltaY: number): Promise<void> {
  await cdp().send('Input.dispatchMouseEvent', { type: 'mouseWheel', deltaX: 0, deltaY, ...onScreen(place) });
}

describe('a drag zooms to its band', () => {
  test.each<{ name: string; places: Place[]; shown: number[]; modifiers?: number }>([
    {
      name: 'time',
      places: [
        [100, 100],
        [107, 101],
        [300, 105],
      ],
      shown: [100, 300, 0, 200],
    },
    {
      name: 'values',
      places: [
        [100, 50],
        [101, 57],
        [102, 150],
      ],
      shown: [0, 400, 50, 150],
    },
    {
      name: 'nothing where a fast first move left it free, but flat',
      places: [
        [100, 100],
        [300, 101],
      ],
      shown: [0, 400, 0, 200],
    },
    {
      name: 'both',
      places: [
        [100, 50],
        [200, 150],
      ],
      shown: [100, 200, 50, 150],
    },
    {
      name: 'both with Ctrl',
      places: [
        [100, 90],
        [300, 110],
      ],
      shown: [100, 300, 90, 110],
      modifiers: CTRL,
    },
    {
      name: 'nothing far outside',
      places: [
        [100, 100],
        [300, 100],
        [300, 310],
        [300, 100],
      ],
      shown: [0, 400, 0, 200],
    },
    {
      name: 'nothing in a click',
      places: [
        [100, 100],
        [103, 100],
      ],
      shown: [0, 400, 0, 200],
    },
  ])('$name', async ({ places, shown, modifiers }) => {
    await drag(places, { modifiers });
    expect(view()).toEqual(shown);
    expect(raised.filter(([name]) => name === 'zoomed')).toHaveLength(shown.join() === '0,400,0,200' ? 0 : 1);
    expect(trend.model.traceCanvas.zooming).toBe(false);
    // New data leaves the zoomed view alone.
    trend.dataArray = rows(1);
    if (shown[0] !== 0) expect(view()).toEqual(shown);
  });

  test('the picture stands still under it, and Escape gives it up', async () => {
    await mouse('mousePressed', [100, 100]);
    await mouse('mouseMoved', [105, 100]);
    await mouse('mouseMoved', [200, 100]);
    const isMarked = () =>
      trend.chart.interactiveContext.getImageData(150 * devicePixelRatio, 50, 1, 1).data[3];
    expect(isMarked()).toBeGreaterThan(0);
    trend.dataArray = rows(10);
    expect(view()).toEqual([0, 400, 0, 200]);
    await userEvent.keyboard('{Escape}');
    await mouse('mouseMoved', [250, 100]);
    expect(isMarked()).toBe(0);
    await mouse('mouseReleased', [250, 100]);
    trend.dataArray = rows(20);
    expect(view()).toEqual([20, 420, 0, 200]);
  });

  test('a time window that came meanwhile is shown at the release', async () => {
    await mouse('mousePressed', [100, 100]);
    await mouse('mouseMoved', [103, 100]);
    trend.model.timeData.dateWindow = [START - 100_000, START + 100_000];
    expect(view()).toEqual([0, 400, 0, 200]);
    await mouse('mouseReleased', [103, 100]);
    expect(view()).toEqual([-100, 100, 0, 200]);
  });

  test('of two zooms that follow each other at once, the last one is announced', async () => {
    trend.chart.updateOptions({ animatedZooms: true });
    const { traceCanvas } = trend.model;
    traceCanvas.zoom([START, START + 200_000]);
    traceCanvas.zoom([START + 100_000, START + 300_000], [[50, 100]]);
    await vi.waitFor(() => expect(traceCanvas.zooming).toBe(false), 10_000);
    expect(raised).toEqual([['zoomed']]);
    expect(view()).toEqual([100, 300, 50, 100]);
    expect(trend.model.timeData.zoomedDateWindow).toEqual([START + 100_000, START + 300_000]);

    await userEvent.keyboard('{Escape}');
    await vi.waitFor(() => expect(view()).toEqual([0, 400, 0, 200]), 10_000);
  });
});

describe('a pan', () => {
  test('follows the pointer to the end and takes the trend out of real time', async () => {
    await drag(
      [
        [100, 100],
        [110, 100],
        [150, 130],
      ],
      { modifiers: SHIFT },
    );
    expect(view()).toEqual([-50, 350, 0, 200]);
    expect(raised).toEqual([['panned']]);
    expect(trend.chart.interactiveCanvas.className).toBe('interactive-canvas');
    trend.dataArray = rows(10);
    expect(view()).toEqual([-50, 350, 0, 200]);
  });

  test('of a zoomed chart goes both ways and outlasts new data', async () => {
    await drag([
      [100, 50],
      [300, 150],
    ]);
    trend.model.traceCanvas.panMode = true;
    await drag([
      [100, 100],
      [200, 150],
    ]);
    expect(view()).toEqual([50, 250, 75, 175]);
    trend.dataArray = rows(10);
    expect(view()).toEqual([50, 250, 75, 175]);

    trend.model.axes.yAxis.locked = true;
    await drag([
      [100, 100],
      [200, 150],
    ]);
    expect(view()).toEqual([0, 200, 75, 175]);
  });

  test('that is but a click leaves the trend in real time', async () => {
    trend.model.traceCanvas.panMode = true;
    await drag([
      [100, 100],
      [102, 100],
    ]);
    trend.dataArray = rows(10);
    expect(view()).toEqual([10, 410, 0, 200]);
    expect(raised.map(([name]) => name)).not.toContain('panned');
  });
});

test('the wheel zooms around the pointer, and only time on a stacked chart', async () => {
  await wheel([100, 150], -120);
  await vi.waitFor(() => expect(raised).toEqual([['zoomed']]), 10_000);
  expect(trend.chart.toTime(100)).toBeCloseTo(START + 100_000, 0);
  const [left = 0, right = 0, low = 0, high = 0] = view();
  expect(right - left).toBeLessThan(400);
  expect(high - low).toBeLessThan(200);
  expect(trend.chart.toValue(150)).toBeCloseTo(50, 0);

  trend.model.axes.yAxisMode = YAxisMode.Stacked;
  const { yRanges } = trend.chart;
  await wheel([100, 100], 120);
  await vi.waitFor(() => expect(view()[0]).toBeLessThan(0), 10_000);
  expect(trend.chart.yRanges).toEqual(yRanges);
});

test('the first double click after a drag zoom is taken for a part of it', async () => {
  trend.model.traceCanvas.dblClickZoomEnabled = true;
  await drag([
    [100, 50],
    [300, 150],
  ]);
  const zoomed = view();
  const doubleClick = () =>
    trend.chart.mouseEventElement.dispatchEvent(new MouseEvent('dblclick', { clientX: 200, clientY: 100 }));
  await drag([[200, 100]]);
  doubleClick();
  expect(view()).toEqual(zoomed);
  doubleClick();
  expect(view()).toEqual([175, 225, 88, 113]);
});

test('a direction without a bias keeps its view', () => {
  trend.views.plotInteraction.doPercZoom(0.5, 0, 0);
  expect(view()).toEqual([0, 400, 0, 200]);
  expect(raised).toEqual([]);
  trend.views.plotInteraction.doPercZoom(0.5, 0.5, 0);
  expect(view()).toEqual([100, 300, 0, 200]);
});

test('a zoom ends where the models have no finer times', () => {
  const { plotInteraction } = trend.views;
  const span = () => trend.chart.xRange[1] - trend.chart.xRange[0];
  for (let notch = 0; notch < 60; notch++) plotInteraction.doPercZoom(0.5, 0.25, 0.25);
  const { xRange, yRanges } = trend.chart;
  plotInteraction.doPercZoom(0.5, 0.25, 0.25);
  expect(trend.chart).toMatchObject({ xRange, yRanges });
  expect(span()).toBeCloseTo(10, 2);
  for (let notch = 0; notch < 60; notch++) plotInteraction.doPercZoom(-1, 0.5, null);
  expect(span()).toBeLessThan(4e12);
});

describe('clicks', () => {
  const FIRST: Place = [200, 150];
  const SECOND: Place = [200, 50];
  const EMPTY: Place = [200, 100];
  const hides = [
    ['showTrendConfig', false],
    ['showTraceConfig', false],
  ];

  test.each<{
    name: string;
    selected?: number[];
    place: Place;
    options?: Parameters<typeof mouse>[2];
    left: number[];
    signals: unknown[][];
  }>([
    {
      name: 'select a trace alone',
      selected: [1],
      place: FIRST,
      left: [0],
      signals: [['lastSelected', 0], ...hides],
    },
    {
      name: 'unselect a trace alone',
      selected: [0, 1],
      place: FIRST,
      left: [1],
      signals: [['lastSelected', 0], ...hides],
    },
    {
      name: 'with Ctrl add a trace',
      selected: [1],
      place: FIRST,
      options: { modifiers: CTRL },
      left: [0, 1],
      signals: [['lastSelected', 0], ...hides],
    },
    { name: 'beside the traces keep the selection', selected: [1], place: EMPTY, left: [1], signals: hides },
    {
      name: 'of the middle button do nothing',
      selected: [1],
      place: FIRST,
      options: { button: 'middle' },
      left: [1],
      signals: [],
    },
    {
      name: 'on the right ask for the menu of a trace',
      selected: [0],
      place: SECOND,
      options: { button: 'right' },
      left: [1],
      signals: [
        ['lastSelected', 1],
        ['showTrendConfig', false],
        ['showTraceConfig', true],
      ],
    },
    {
      name: 'on the right ask for the menu of the trend',
      selected: [0],
      place: EMPTY,
      options: { button: 'right' },
      left: [0],
      signals: [
        ['showTraceConfig', false],
        ['showTrendConfig', true],
      ],
    },
  ])('$name', async ({ selected = [], place, options, left, signals }) => {
    const { hairlines, traces } = trend.model;
    for (const id of selected) traces.select(id, false);
    hairlines.clickToAddHairline = true;
    await drag([place], options);
    expect(traces.selected).toEqual(left);
    expect(raised).toEqual(signals);
    await new Promise((resolve) => setTimeout(resolve, 320));
    expect(hairlines.count).toBe(place === EMPTY && !options ? 1 : 0);
  });

  test('the cursor tells where', async () => {
    const { classList } = trend.chart.graphElement;
    await mouse('mouseMoved', FIRST, { button: 'none' });
    await vi.waitFor(() => expect(classList).toContain('pointer'), 10_000);
    await mouse('mouseMoved', EMPTY, { button: 'none' });
    await vi.waitFor(() => expect(classList).not.toContain('pointer'), 10_000);
  });
});

describe('fingers', () => {
  test('tap a trace, and hold it for its menu', async () => {
    trend.model.hairlines.clickToAddHairline = true;
    await touch('touchStart', [200, 150]);
    await touch('touchMove', [202, 151]);
    await touch('touchEnd');
    expect(trend.model.traces.selected).toEqual([0]);
    raised = [];
    await touch('touchStart', [200, 100]);
    await new Promise((resolve) => setTimeout(resolve, 520));
    await touch('touchEnd');
    expect(raised).toEqual([
      ['showTraceConfig', false],
      ['showTrendConfig', true],
    ]);
    await new Promise((resolve) => setTimeout(resolve, 320));
    expect(trend.model.hairlines.count).toBe(0);
    expect(trend.model.timeData.realtime).toBe(true);
  });

  test('one pans along the time, two zoom, and the system may take them away', async () => {
    await touch('touchStart', [100, 100]);
    await touch('touchMove', [150, 140]);
    expect(view()).toEqual([-50, 350, 0, 200]);
    await touch('touchStart', [150, 140], [250, 180]);
    expect(raised).toEqual([['panned']]);
    await touch('touchMove', [100, 140], [300, 180]);
    expect(trend.chart.interactiveCanvas.className).toBe('interactive-canvas');
    expect(trend.model.traceCanvas.zooming).toBe(true);
    await touch('touchEnd');
    expect(raised).toEqual([['panned'], ['zoomed']]);
    expect(view()).toEqual([50, 250, 0, 200]);
    trend.dataArray = rows(10);
    expect(view()).toEqual([50, 250, 0, 200]);

    await touch('touchStart', [100, 100]);
    await touch('touchMove', [150, 100]);
    await touch('touchCancel');
    // Nothing can prevent it, so the browser answers before the page has heard of it.
    await vi.waitFor(() => expect(trend.model.traceCanvas.panning).toBe(false), 10_000);
    trend.dataArray = rows(20);
    expect(view()).toEqual([25, 225, 0, 200]);
  });
});

test('a gesture selects the element that takes the copy command', async () => {
  const { plotInteraction } = trend.views;
  plotInteraction.createHiddenCopyElement();
  await drag([[100, 100]]);
  await vi.waitFor(() => expect(document.activeElement).toBe(plotInteraction.hiddenCopyInput), 10_000);
  expect(plotInteraction.hiddenCopyInput?.selectionEnd).toBe(1);
});
