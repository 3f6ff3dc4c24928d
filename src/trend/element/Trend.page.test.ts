import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ChartDataRows } from '#chart/DataTable.ts';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { LoggerDouble } from '#hosts/trend/LoggerDouble.ts';
import limitsTrendToolbar from '#limitstrend/templates/floatingtoolbar.html?raw';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { YAxisMode } from '#trend/models/YAxisMode.ts';
import type { TraceScriptInterface } from '#trend/script/TraceScriptInterface.ts';
import type { TrendViewModelSet } from '#trend/viewmodels/TrendViewModelSet.ts';
import { Trend } from './Trend.ts';
import '#trend/styles/trend.css';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const NOON = new Date(2025, 4, 5, 12).getTime();

class TrendProbe extends Trend {
  get model(): DataModel {
    return this._dataModel;
  }

  get views(): TrendViewModelSet {
    return this._viewModels;
  }

  get chart(): TrazelExtended {
    return this._trendObject as TrazelExtended;
  }
}

const localisation = SorvikTsLocalisation.instance;
const { culture } = localisation;
const logger = new LoggerDouble();
const place = document.createElement('div');

beforeEach(() => {
  Trend.register(logger, localisation);
  if (!customElements.get('trend-probe')) customElements.define('trend-probe', TrendProbe);
  document.body.append(place);
  logger.lines.length = 0;
});

afterEach(() => {
  for (const trend of place.children) (trend as TrendProbe).dispose();
  place.replaceChildren();
  localisation.culture = culture;
});

function createTrend(width = 600, height = 300, traces = 1): TrendProbe {
  place.style.cssText = `width: ${width}px; height: ${height}px`;
  place.insertAdjacentHTML('beforeend', '<trend-probe></trend-probe>');
  const trend = place.lastElementChild as TrendProbe;
  for (let id = 0; id < traces; id++) trend.model.traces.add(id);
  return trend;
}

/** Rows whose columns run from 0 to their highest value. */
function rows(end: number, period: number, ...highest: number[]): ChartDataRows {
  return Array.from({ length: 101 }, (_, index) => [
    end - period + (index * period) / 100,
    ...highest.map((high) => (high * (index % 21)) / 20),
  ]);
}

const labelsOf = (trend: Trend, axis: 'x' | 'y') =>
  [...trend.querySelectorAll<HTMLElement>(`.trazel-axis-label-${axis}`)].filter((label) =>
    label.checkVisibility({ visibilityProperty: true }),
  );
const textsOf = (trend: Trend, axis: 'x' | 'y') =>
  labelsOf(trend, axis).map((label) => label.textContent.trim());

function expectLabelsApart(trend: Trend): void {
  const frame = trend.getBoundingClientRect();
  const labels = (['x', 'y'] as const).flatMap((axis) => labelsOf(trend, axis));
  const boxes = labels.map((label) => ({
    text: label.textContent,
    box: (label.parentElement as HTMLElement).getBoundingClientRect(),
  }));
  for (const [index, { text, box }] of boxes.entries()) {
    const inside = box.left >= frame.left && box.right <= frame.right && box.bottom <= frame.bottom;
    expect(inside, `${text} lies inside the trend`).toBe(true);
    for (const { text: other, box: next } of boxes.slice(index + 1)) {
      const isCovered =
        box.left < next.right && next.left < box.right && box.top < next.bottom && next.top < box.bottom;
      expect(isCovered, `${text} covers ${other}`).toBe(false);
    }
  }
}

test('starts as soon as it is in the page and fills its place', async () => {
  const trend = createTrend(600, 300);
  expect(trend.isInitialized).toBe(true);
  expect(trend.matches('.zk-trend')).toBe(true);
  expect(trend.querySelector('.trazelsContainer > .trazelsContent canvas')).not.toBeNull();
  expect(trend.multiScale).toBe(true);
  expect(trend.chart).toMatchObject({ width: 600, height: 300 });

  place.style.width = '400px';
  await vi.waitFor(() => expect(trend.chart.width).toBe(400), 10_000);
});

test('one that a script makes has its models at once and waits for the script', () => {
  const trend = document.createElement('trend-probe') as TrendProbe;
  expect(logger.lines).toContain('info The Trend object has to be initialized manually');
  expect(trend.traces.addEmptyTrace()?.id).toBe(0);
  trend.yAxisMode = YAxisMode.Stacked;
  place.append(trend);
  expect(trend.isInitialized, 'initialized').toBe(false);
  expect(trend.querySelector('canvas')).toBeNull();
  trend.initialize();
  expect(trend.isInitialized).toBe(true);
  expect(trend.querySelector('canvas')).not.toBeNull();
});

test('a scale that a script gives a trace is drawn at once', () => {
  const trend = createTrend();
  trend.dataArray = rows(NOON, HOUR, 2.5);
  const trace = trend.traces.trace('0') as TraceScriptInterface;
  trace.setYAxisScale([0, 400]);
  expect(textsOf(trend, 'y')).toEqual(['0', '100', '200', '300', '400']);
  trace.continuousAutoScale = true;
  expect(textsOf(trend, 'y').at(-1)).toBe('2.5');
});

describe('axes', () => {
  test.each([
    { name: 'goes before the selected one', selected: 2, gone: 1 },
    { name: 'comes before the selected one', selected: 2, come: 0 },
    { name: 'goes after the selected one while another comes', selected: 1, gone: 2, come: 0 },
  ])('a trace that $name leaves the axis its zoomed scale', ({ selected, gone, come }) => {
    const trend = createTrend(600, 300, 3);
    trend.traces.removeTrace(0);
    trend.dataArray = rows(NOON, HOUR, 100, 4);
    trend.model.traces.select(selected);
    Object.assign(trend.traces.trace(selected) ?? {}, { continuousAutoScale: true });
    trend.chart.zoomY([
      [0, 3],
      [1, 3],
    ]);
    const texts = textsOf(trend, 'y');
    expect(texts).toContain('3');
    if (gone != null) trend.traces.removeTrace(gone);
    if (come != null) trend.traces.addEmptyTrace(come);
    expect(textsOf(trend, 'y')).toEqual(texts);
  });

  test('follow a live signal', () => {
    localisation.culture = 'de-DE';
    const trend = createTrend();
    trend.dataArray = rows(NOON, 10 * MINUTE, 2.5);
    expect(textsOf(trend, 'x')).toEqual([
      '11:50:00',
      '11:52:00',
      '11:54:00',
      '11:56:00',
      '11:58:00',
      '12:00:00',
    ]);
    expect(textsOf(trend, 'y')).toEqual(['0', '0,5', '1', '1,5', '2', '2,5']);

    trend.dataArray = rows(NOON + MINUTE, 10 * MINUTE, 2.5);
    expect(textsOf(trend, 'x').at(-1)).toBe('12:01:00');
    expect(textsOf(trend, 'x')[1]).toBe('11:52:00');
  });

  test('show a new scale although its ticks stand where they stood', () => {
    const trend = createTrend();
    trend.model.multiScale = false;
    trend.dataArray = rows(NOON, 10 * MINUTE, 100);
    trend.model.traces.setYAxisScale(0, 100);
    const before = textsOf(trend, 'y');
    trend.model.traces.setYAxisScale(0, 1000);
    expect(textsOf(trend, 'y')).toEqual(before.map((text) => `${Number(text) * 10}`));
  });

  test('show the scale of the selected trace, in its colour', () => {
    const trend = createTrend(600, 300, 2);
    trend.dataArray = rows(NOON, HOUR, 100, 4);
    trend.model.axes.yAxis.useTraceColorForTickLabels = true;
    Object.assign(trend.model.traces.trace(1) ?? {}, { color: 'teal' });
    expect(textsOf(trend, 'y').at(-1)).toBe('101');
    trend.model.traces.select(1);
    trend.dataArray = rows(NOON, HOUR, 100, 4);
    expect(textsOf(trend, 'y').at(-1)).toBe('4');
    expect(labelsOf(trend, 'y').map((label) => getComputedStyle(label).color)).toContain('rgb(0, 128, 128)');
  });

  test('take a range as the operator types it', async () => {
    localisation.culture = 'de-DE';
    const trend = createTrend(600, 300, 2);
    trend.dataArray = rows(NOON, HOUR, 100, 4);
    trend.views.axes.setCustomRangeY('Trace0000', '12,5', null);
    expect(trend.chart.yRanges).toEqual([
      [12.5, 101],
      [-0.04, 4.04],
    ]);
    trend.views.axes.setCustomRangeY('Trace0000', 'viel', '90');
    expect(trend.chart.yRanges[0]).toEqual([12.5, 90]);
    trend.model.traceCanvas.zoomPerc(0, 0, 0.2, 0.4);
    const [low] = trend.chart.yRanges[0] ?? [];
    trend.views.axes.setCustomRangeY(['Trace0000'], null, '50');
    await vi.waitFor(() => expect(trend.chart.yRanges[0]).toEqual([low, 50]), 10_000);

    trend.model.unitsInPercentage = true;
    trend.model.traces.trace(0)?.yAxisInfo.setSourceRange(0, 200);
    trend.views.axes.setCustomRangeY('Trace0000', null, '30');
    await vi.waitFor(() => expect(trend.chart.yRanges[0]).toEqual([low, 60]), 10_000);
  });

  test.each([
    { name: 'wide', size: [1400, 400], period: 10 * MINUTE },
    { name: 'narrow', size: [260, 200], period: 10 * MINUTE },
    { name: 'hardly any room', size: [130, 70], period: 10 * MINUTE },
    { name: 'large letters', size: [620, 200], period: 10 * MINUTE, fontSize: 20 },
    {
      name: 'the night in which the clocks go forward',
      size: [640, 200],
      period: 14 * HOUR,
      end: new Date(2025, 2, 30, 11, 17),
    },
    {
      name: 'the night in which they go back',
      size: [640, 200],
      period: 14 * HOUR,
      end: new Date(2025, 9, 26, 11, 17),
    },
    { name: 'one scale', size: [500, 200], period: HOUR, mode: YAxisMode.Single },
    { name: 'stacked', size: [500, 400], period: HOUR, mode: YAxisMode.Stacked },
    { name: 'stacked without room', size: [500, 90], period: HOUR, mode: YAxisMode.Stacked },
  ])('labels never overlap: $name', ({ size, period, end = NOON, mode = YAxisMode.Multi, fontSize = 13 }) => {
    localisation.culture = 'en-US';
    const trend = createTrend(...(size as [number, number]), 3);
    trend.yAxisMode = mode;
    trend.model.axes.xAxis.tickLabelFontSize = fontSize;
    // Windows that begin anywhere between two round times, as a live trend's do.
    for (let shift = 0; shift < 40; shift++) {
      trend.dataArray = rows(Number(end) + (shift * period) / 97, period, 100, 0.37, 4_700_000);
      expectLabelsApart(trend);
    }
    expect(trend.querySelectorAll('.trazel-axis-label').length).toBeGreaterThan(0);
  });

  test('a long number is written smaller, never cut off', () => {
    const trend = createTrend();
    trend.dataArray = rows(NOON, HOUR, 1);
    trend.model.traces.setYAxisScale(-123456.7891, -123456.1234);
    const [lowest] = labelsOf(trend, 'y');
    expect(lowest?.textContent.trim()).toBe('-123456.79');
    const box = lowest?.parentElement as HTMLElement;
    expect(box.scrollWidth).toBeLessThanOrEqual(box.clientWidth);
  });

  test.each([1e6, 2e9])('a scale that reaches %i keeps its letters', (highest) => {
    const trend = createTrend();
    trend.dataArray = rows(NOON, HOUR, highest);
    trend.model.traces.setYAxisScale(0, highest);
    const sizes = labelsOf(trend, 'y').map((label) => getComputedStyle(label).fontSize);
    expect(new Set(sizes)).toEqual(new Set(['13px']));
  });

  test('give way where there is no room for their labels', () => {
    const trend = createTrend(600, 300);
    trend.dataArray = rows(NOON, HOUR, 100);
    expect(trend.chart.plotArea).toEqual({ x: 67, y: 0, w: 532, h: 280 });
    trend.chart.resize(600, 50);
    expect(textsOf(trend, 'y')).toEqual([]);
    expect(trend.chart.plotArea.x).toBe(4);
    // The last time is wider than the plot: no time axis either, until there is room again.
    trend.chart.resize(60, 200);
    expect(textsOf(trend, 'x')).toEqual([]);
    expect(trend.chart.plotArea.h).toBe(200);
    trend.chart.resize(600, 300);
    expect(trend.chart.plotArea).toEqual({ x: 67, y: 0, w: 532, h: 280 });
  });

  test('responsive labels keep room for the widest time', () => {
    const trend = createTrend(700, 200);
    trend.model.axes.xAxis.responsiveTickLabels = true;
    trend.dataArray = rows(NOON, 10 * MINUTE, 100);
    expect(trend.model.axes.xAxis.pixelsPerTickLabel).toBeGreaterThan(65);
    expect(logger.lines.filter((line) => line.includes('Wanted 65 pixels per label'))).toHaveLength(1);
    expectLabelsApart(trend);
    trend.chart.resize(440, 200);
    expect(textsOf(trend, 'x')).not.toContain('12:00:00 PM');
  });

  test.each([
    { width: 200, hasValues: true, times: 1 },
    { width: 150, hasValues: false, times: 1 },
    { width: 50, hasValues: false, times: 0 },
  ])('a narrow trend of $width pixels keeps a time if there is room for a whole one', (narrow) => {
    const trend = createTrend(narrow.width, 200);
    const { xAxis, yAxis } = trend.model.axes;
    xAxis.responsiveTickLabels = true;
    yAxis.visible = narrow.hasValues;
    trend.dataArray = rows(NOON, 10 * MINUTE, 100);
    expect(textsOf(trend, 'x')).toHaveLength(narrow.times);
    expectLabelsApart(trend);
  });
});

test('a zoomed plot offers the way back', async () => {
  const trend = createTrend();
  trend.model.traceCanvas.animatedZooms = false;
  trend.dataArray = rows(NOON, HOUR, 100);
  const button = trend.querySelector('.floating-toolbar button') as HTMLButtonElement;
  await vi.waitFor(() => expect(button.textContent).toBe('Reset zoom'), 10_000);
  expect(button.checkVisibility()).toBe(false);
  trend.model.traceCanvas.zoomPerc(0.2, 0.4, 0, 0);
  expect(button.checkVisibility()).toBe(true);
  button.click();
  await vi.waitFor(() => expect(button.checkVisibility()).toBe(false), 10_000);
});

test('takes the toolbar of a limits trend that was on the page before', () => {
  const template = document.createElement('script');
  Object.assign(template, { type: 'text/html', id: 'floatingtoolbar', textContent: limitsTrendToolbar });
  document.body.append(template);
  const trend = createTrend();
  template.remove();
  trend.model.traceCanvas.animatedZooms = false;
  trend.dataArray = rows(NOON, HOUR, 100);
  trend.model.traceCanvas.zoomPerc(0.2, 0.4, 0, 0);
  const shown = [...trend.querySelectorAll('.floating-toolbar button')].filter((button) =>
    button.checkVisibility(),
  );
  expect(shown.map((button) => button.getAttribute('title'))).toEqual(['Reset zoom']);
});
