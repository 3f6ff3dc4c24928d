import { afterEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { createChart, inkAt } from '#hosts/trend/chartFixture.ts';
import type { Chart } from './Chart.ts';
import type { ChartOptions } from './ChartOptions.ts';
import type { ChartPlugin } from './ChartPlugin.ts';
import type { ChartDataRows } from './DataTable.ts';
import { parseColor } from './parseColor.ts';
import { sharpenHalf, sharpenWidth } from './sharpen.ts';
import { ThinPath } from './ThinPath.ts';

const { NaN: bad } = Number;

afterEach(() => {
  document.body.replaceChildren();
});

/** The same value at the given times, another one in the rows between. */
function stretch(count: number, value: (time: number) => number | null): ChartDataRows {
  return Array.from({ length: count + 1 }, (_, row) => [(row * 200) / count, value((row * 200) / count)]);
}

test.each([
  { name: 'few samples', count: 20 },
  { name: 'samples that crowd the pixels', count: 50_000 },
])('draws $name where they belong and lets no gap close', ({ count }) => {
  const chart = createChart({ data: stretch(count, (time) => (time > 95 && time < 135 ? bad : time / 2)) });
  for (const x of [20, 60, 150]) {
    expect(inkAt(chart.canvas, x)?.from).toBeCloseTo(x / 2, -0.5);
    expect(inkAt(chart.canvas, x)?.to).toBeCloseTo(x / 2, -0.5);
  }
  expect(inkAt(chart.canvas, 110)).toBeNull();
});

test('a step line of crowded samples holds its last value until one without a number', () => {
  const data = stretch(50_000, (time) => (time > 60 ? bad : 50)).filter(
    ([time]) => (time ?? 0) <= 60 || time === 200,
  );
  const chart = createChart({ data, stepPlot: true });
  for (const x of [30, 70, 190]) expect(inkAt(chart.canvas, x)?.from).toBeCloseTo(50, -0.5);
});

test('loses no peak and no dip among thousands of samples, however the view is moved', () => {
  const data = stretch(50_000, (time) => ({ 80: 10, 120: 90 })[time] ?? 50);
  const chart = createChart({ data, strokeWidth: 3 });
  for (const from of [0, 0.3, 17]) {
    chart.dateWindow = [from, from + 200];
    chart.draw();
    // The line is three pixels wide, also where it stands out.
    const [dip, calm, peak] = [79, 100, 121].map((time) => inkAt(chart.canvas, time - from));
    expect(dip?.from).toBeLessThan(11);
    expect(dip?.to).toBeCloseTo(calm?.to ?? bad);
    expect(calm?.from).toBeGreaterThan(47);
    expect(calm?.to).toBeLessThan(53);
    expect(peak?.from).toBeCloseTo(calm?.from ?? bad);
    expect(peak?.to).toBeGreaterThan(89);
  }
});

test.each<{ name: string; rows: ChartDataRows; options?: ChartOptions; ink: Record<number, number | null> }>([
  {
    name: 'rows without a value part a line',
    rows: [
      [0, 50],
      [50, 50],
      [100, null],
      [150, 50],
      [200, 50],
    ],
    ink: { 25: 50, 75: null, 125: null, 175: 50 },
  },
  {
    name: 'a line can bridge rows without a value',
    rows: [
      [0, 50],
      [50, 50],
      [100, null],
      [150, 50],
      [200, 50],
    ],
    options: { connectSeparatedPoints: true },
    ink: { 25: 50, 75: 50, 125: 50, 175: 50 },
  },
  {
    name: 'no line bridges a value that is not a number',
    rows: [
      [0, 50],
      [50, 50],
      [100, bad],
      [150, 50],
      [200, 50],
    ],
    options: { connectSeparatedPoints: true },
    ink: { 25: 50, 75: null, 125: null, 175: 50 },
  },
  {
    name: 'a step line keeps its value until the next sample',
    rows: [
      [0, 20],
      [100, 80],
      [200, 80],
    ],
    options: { stepPlot: true },
    ink: { 50: 20, 90: 20, 110: 80 },
  },
  {
    name: 'a step line keeps its value until a sample without one, also outside the view, but not beyond the last',
    rows: [
      [-50, 20],
      [60, bad],
      [80, 80],
      [100, null],
      [120, 40],
      [140, 60],
      [160, bad],
      [180, 30],
    ],
    options: { stepPlot: true },
    ink: { 10: 20, 50: 20, 70: null, 90: 80, 110: null, 130: 40, 150: 60, 170: null, 190: null },
  },
  {
    name: 'a lone value between gaps is marked',
    rows: [
      [0, bad],
      [100, 50],
      [200, bad],
    ],
    options: { pointSize: 3 },
    ink: { 50: null, 100: 50, 150: null },
  },
  {
    name: 'a line comes from samples far outside the view',
    rows: [
      [-1e9, 50],
      [1e9, 50],
    ],
    options: { strokePattern: [1000, 1] },
    ink: { 10: 50, 190: 50 },
  },
])('$name', ({ rows, options, ink }) => {
  const chart = createChart({ data: rows, ...options });
  for (const [x, y] of Object.entries(ink)) {
    const painted = inkAt(chart.canvas, Number(x));
    if (y === null) expect(painted).toBeNull();
    else expect(((painted?.from ?? bad) + (painted?.to ?? bad)) / 2).toBeCloseTo(y, -0.5);
  }
});

test('the markers of a dashed line are whole', () => {
  const drawPointCallback = vi.fn((_chart, _series, context: CanvasRenderingContext2D) => {
    expect(context.getLineDash()).toEqual([]);
  });
  createChart({ data: stretch(4, () => 50), strokePattern: [7, 3], drawPoints: true, drawPointCallback });
  expect(drawPointCallback).toHaveBeenCalled();
});

test('an axis shows its zoom, else the range of its options, else all that its lines reach in view', () => {
  const chart = createChart({
    data: [
      [-50, 70, 5, 1],
      [100, 10, 5, 1],
      [300, 90, 5, 1],
    ],
    series: { s1: { stepPlot: true }, s2: { axis: 1 }, s3: { axis: 2 } },
    valueRange: null,
    axes: { y3: { valueRange: [0, 4] } },
  });
  // The step line enters with 70 and never shows 90; the flat one runs through the middle.
  expect(chart.yRanges).toEqual([
    [10, 70],
    [4.5, 5.5],
    [0, 4],
  ]);
  (chart.valueAxes[2] as Chart['valueAxes'][number]).valueWindow = [1, 2];
  chart.updateOptions({ axes: { y3: { valueRange: [0, 8] } }, yRangePad: 10 });
  expect(chart.yRanges[2]).toEqual([1, 2]);
  expect(chart.toCanvasY(70)).toBeCloseTo(10);
  expect(chart.toValue(chart.toCanvasY(1.25, 2), 2)).toBeCloseTo(1.25);
  expect(chart.toTime(chart.toCanvasX(123))).toBeCloseTo(123);
});

test('a pan keeps to the axes that were laid out, though options for new data are there already', () => {
  const chart = createChart({
    data: [
      [0, 50],
      [200, 50],
    ],
  });
  chart.updateOptions({ series: { s1: { axis: 3 } } }, true);
  chart.draw();
  const axes = () => ({ count: chart.yAxisCount, indexOfSeries: chart.axisOf('s1').index });
  expect(axes()).toEqual({ count: 1, indexOfSeries: 0 });
  chart.updateOptions({});
  expect(axes()).toEqual({ count: 4, indexOfSeries: 3 });
});

test('draws in whole screen pixels, whatever their ratio to the page', async () => {
  const chart = createChart({
    data: [
      [0, 10],
      [200, 10],
    ],
  });
  await cdp().send('Emulation.setDeviceMetricsOverride', {
    width: 800,
    height: 600,
    deviceScaleFactor: 1.5,
    mobile: false,
  });
  try {
    // The browser announces a new ratio to a page, but not to the frame in which this test runs.
    chart.updateOptions({});
    const { canvas } = chart;
    const width = { onScreen: canvas.width, inPage: canvas.getBoundingClientRect().width };
    expect(width).toEqual({ onScreen: 300, inPage: 200 });

    const context = chart.drawingContext;
    context.lineWidth = sharpenWidth(1);
    const x = sharpenHalf(50.4, 1);
    context.strokeRect(x, -10, 1000, 1000);
    const { data } = context.getImageData(70, 30, 12, 1);
    // Every screen pixel is either painted or not.
    const alphas = Array.from({ length: 12 }, (_, pixel) => data[pixel * 4 + 3]);
    expect(alphas.filter((alpha) => alpha === 255)).toHaveLength(2);
    expect(alphas.filter((alpha) => alpha === 0)).toHaveLength(10);
  } finally {
    await cdp().send('Emulation.clearDeviceMetricsOverride');
  }
});

test('plugins take strips from its edges and hear of each redraw, the last one first', () => {
  const heard: string[] = [];
  const plugin = (name: string) => ({
    activate: () => ({
      layout: (event: { reserveSpaceBottom(pixels: number): unknown }) => {
        heard.push(`${name} layout ${JSON.stringify(event.reserveSpaceBottom(10))}`);
      },
      preRender: () => void heard.push(`${name} preRender`),
      didDrawChart: () => void heard.push(`${name} didDrawChart`),
      click: (event: { stopPropagation(): void }) => {
        heard.push(`${name} click`);
        event.stopPropagation();
      },
    }),
  });
  const chart = createChart({
    data: [
      [0, 1],
      [200, 1],
    ],
    plugins: [plugin('first'), plugin('last')],
  });
  expect(heard).toEqual([
    'last layout {"x":0,"y":90,"w":200,"h":10}',
    'first layout {"x":0,"y":80,"w":200,"h":10}',
    'last preRender',
    'first preRender',
    'last didDrawChart',
    'first didDrawChart',
  ]);
  expect(chart.plotArea).toEqual({ x: 0, y: 0, w: 200, h: 80 });

  heard.length = 0;
  chart.draw();
  chart.fireEvent('click', { canvasx: 1, canvasy: 1, mouseEvent: new MouseEvent('mouseup') });
  expect(heard).toEqual([
    'last preRender',
    'first preRender',
    'last didDrawChart',
    'first didDrawChart',
    'last click',
  ]);
});

test('a change that a plugin makes in the middle of a redraw is drawn after it', () => {
  const widths: number[] = [];
  const changesOptions: ChartPlugin = {
    activate: () => ({
      preRender: ({ trazel }) => {
        if (trazel.plotArea.w === 200) trazel.updateOptions({ rightGap: 30 });
      },
      didDrawChart: ({ trazel }) => {
        widths.push(trazel.plotArea.w);
      },
    }),
  };
  createChart({
    data: [
      [0, 1],
      [200, 1],
    ],
    plugins: [changesOptions],
  });
  expect(widths).toEqual([170]);
});

test('a zoom moves in steps and reports its end once, also when another one takes over', async () => {
  const chart = createChart({
    data: [
      [0, 1],
      [200, 1],
    ],
    animatedZooms: true,
  });
  const done: [string, boolean, unknown][] = [];
  const zoom = (name: string, to: [number, number]) =>
    chart.animateZoom({ x: to, y: null }, (isReplaced) => done.push([name, isReplaced, chart.dateWindow]));
  zoom('first', [50, 60]);
  zoom('second', [80, 90]);
  expect(done).toEqual([['first', true, [50, 60]]]);
  // New data arrives with the window from before the zoom.
  chart.updateOptions({ dateWindow: [0, 200], isZoomedIgnoreProgrammaticZoom: true });
  await vi.waitFor(() => expect(done).toHaveLength(2), 10_000);
  expect(done[1]).toEqual(['second', false, [80, 90]]);
  expect(chart.xRange).toEqual([80, 90]);
});

test('finds the row nearest to a place among those with a value in view', () => {
  const data = [
    [0, 1, null],
    [50, null, null],
    [80, null, 1],
    [120, 1, null],
    [200, 1, 1],
  ];
  const chart = createChart({ data });
  expect([0, 45, 55, 99, 100, 101, 199].map((x) => chart.findClosestRow(x))).toEqual([0, 2, 2, 2, 2, 3, 4]);
  chart.updateOptions({ visibility: [true, false] });
  expect(chart.findClosestRow(70)).toBe(3);
  chart.updateOptions({ data: null });
  expect(chart.findClosestRow(70)).toBe(-1);
});

test.each([
  { text: 'rgb(1, 2, 3)', color: { r: 1, g: 2, b: 3 } },
  { text: 'rgba(95, 176, 255, 0.33)', color: { r: 95, g: 176, b: 255 } },
  { text: 'white', color: { r: 255, g: 255, b: 255 } },
  { text: 'no colour', color: null },
])('reads the colour $text', ({ text, color }) => {
  expect(parseColor(text)).toEqual(color);
});

test('a thinned path reaches as far as the whole one with a few of its points', () => {
  const { drawingContext: context, canvas } = createChart();
  const lineTo = vi.spyOn(context, 'lineTo');
  const path = new ThinPath(context, devicePixelRatio);
  context.beginPath();
  path.moveTo(0, 100);
  for (let index = 0; index < 20_000; index++)
    path.lineTo(index / 100, index === 7777 ? 5 : 60 + (index % 7));
  path.lineTo(200, 100);
  path.end();
  context.fill();
  expect([10, 150].map((x) => Math.round((inkAt(canvas, x)?.to ?? 0) / 5))).toEqual([8, 8]);
  expect(inkAt(canvas, 77)?.to).toBeGreaterThan(70);
  expect(lineTo.mock.calls.length).toBeLessThan(1000);
});
