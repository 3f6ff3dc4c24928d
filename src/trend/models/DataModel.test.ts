import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { LoggerDouble } from '#hosts/trend/LoggerDouble.ts';
import { createTrend, recordSignals, type TrendChartDouble } from '#hosts/trend/TrendChartDouble.ts';
import { type DataModel, TrendTheme } from './DataModel.ts';
import { YAxisMode } from './YAxisMode.ts';

const T = Date.UTC(2024, 9, 27, 8);
const SECOND = 1000;

let model: DataModel;
let chart: TrendChartDouble;
let logger: LoggerDouble;

beforeEach(() => {
  ({ model, chart, logger } = createTrend());
  model.traces.add(0);
  model.traces.add(2);
});

function start(): unknown[][] {
  model.start();
  chart.redraws = 0;
  return recordSignals(model, 'dataChanged');
}

describe('data', () => {
  test('rows reach the chart with their window and axes in one redraw', () => {
    model.updateData([[T, 1, 2]]);
    expect(chart.rows).toBeNull();

    const raised = start();
    const rows = [
      [T, 1, 20],
      [T + 5 * SECOND, 3, 40],
    ];
    model.updateData(rows);
    expect(chart.redraws).toBe(1);
    expect(chart.options).toMatchObject({
      data: rows,
      labels: ['Time', 'Trace0000', 'Trace0002'],
      visibility: [true, true],
      dateWindow: [T, T + 5 * SECOND],
      isZoomedIgnoreProgrammaticZoom: true,
      series: { Trace0000: { axis: 0 }, Trace0002: { axis: 1 } },
    });
    expect(model.traces.trace(2)?.yAxisInfo.getCurrentVisibleRange()).toEqual([19.8, 40.2]);
    expect(raised).toEqual([['dataChanged', [T, T + 5 * SECOND]]]);
  });

  test('rows that match no longer, or are none, leave the chart as it was', () => {
    const raised = start();
    model.updateData([[T, 1, 2]]);
    raised.length = 0;
    const { options } = chart;
    for (const rows of [[[T, 1, 2, 3]], null, undefined, 'rows' as never]) model.updateData(rows);
    expect(chart.options).toBe(options);
    expect(raised).toEqual([]);
    expect(logger.lines.filter((line) => !line.startsWith('info'))).toEqual([
      'warn DataModel::updateData .. trace counts in data (3) not expected (2). Possibly just added/removed trace.',
      'error Value passed in is not an recognizable array',
    ]);
  });

  test('the last data going away is announced once', () => {
    const raised = start();
    model.updateData([[T, 1, 2]]);
    raised.length = 0;
    model.updateData([]);
    model.updateData([]);
    expect(chart.rows).toEqual([]);
    expect(raised).toEqual([['dataChanged', null]]);
  });

  test('a fault in a listener does not leave the chart frozen', () => {
    start();
    model.timeData.addSignalListener('dateWindow', () => {
      throw new Error('listener');
    });
    const rows = [
      [T, 1, 2],
      [T + SECOND, 1, 2],
    ];
    expect(() => model.updateData(rows)).toThrow('listener');
    chart.redrawGraph();
    expect(chart.redraws).toBe(1);
  });

  test('percent units are signalled once and applied to the present data', () => {
    const raised = start();
    model.updateData([[T, 1, 2]]);
    const units = recordSignals(model, 'unitsInPercentage');
    raised.length = 0;
    model.unitsInPercentage = true;
    model.unitsInPercentage = true;
    expect(units).toEqual([['unitsInPercentage', true]]);
    expect(raised).toHaveLength(1);

    model.traces.remove(0);
    model.traces.add(3);
    chart.redraws = 0;
    model.unitsInPercentage = false;
    expect(chart.redraws).toBe(1);
    expect(chart.options.labels, 'the rows stay those of the old traces').toContain('Trace0000');
  });
});

test('backgrounds fill the plot and the strips of the axes beside it', () => {
  model.axes.xAxis.backgroundColor = 'silver';
  model.traceCanvas.backgroundColor = 'white';
  model.traceCanvas.setSize(300, 200);
  model.start();
  const filled: unknown[][] = [];
  const context = {
    fillStyle: '',
    fillRect(...rectangle: number[]) {
      filled.push([this.fillStyle, ...rectangle]);
    },
  };
  chart.options.underlay?.(context as never, { x: 40, y: 10, w: 250, h: 160 }, {} as never);
  expect(filled).toEqual([
    ['silver', 0, 170, 290, 30],
    ['white', 39.5, 9.5, 251, 162],
  ]);
});

describe('export', () => {
  const rows = [
    [T, 1.5, 0],
    [T + SECOND, null, 1],
    [T + 2 * SECOND, Number.NaN, 2],
    [T + 3 * SECOND, 4, 0],
  ];

  beforeEach(() => {
    start();
    const states = model.traces.trace(2);
    if (states) states.label = 'Pump';
    states?.setEnumStrings({ 0: 'Off', 1: 'On' });
  });

  test('the visible data as texts, with states, gaps and the time in two forms', () => {
    expect(model.getVisibleDataAsStrings()).toEqual([]);
    model.updateData(rows);
    expect(model.getVisibleDataAsStrings()).toEqual([
      ['Timestamp', 'Trace0000', 'Pump'],
      ['2024-10-27 09:00:00', '1.5', 'Off'],
      ['2024-10-27 09:00:01', '', 'On'],
      ['2024-10-27 09:00:02', 'NaN', '2'],
      ['2024-10-27 09:00:03', '4', 'Off'],
    ]);
    expect(model.getVisibleDataAsStrings(true)[1]?.[0]).toBe('10/27/2024 9:00:00 AM');
    expect(chart.rows).toBe(rows);
  });

  test.each([
    { name: 'zoomed', zoomed: true, window: [T + SECOND, T + 2 * SECOND], seconds: ['01', '02'] },
    { name: 'half a window', zoomed: true, window: [T + SECOND, null], seconds: ['00', '01', '02', '03'] },
    { name: 'an earlier zoom', zoomed: false, window: [T, T], seconds: ['00', '01', '02', '03'] },
  ])('only what is in view and of visible traces: $name', ({ zoomed, window, seconds }) => {
    model.updateData(rows);
    if (zoomed) chart.zoomed.add('x');
    model.timeData.zoomedDateWindow = window as [number, number];
    const hidden = model.traces.trace(2);
    if (hidden) hidden.visible = false;
    const [header, ...cells] = model.getVisibleDataAsStrings();
    expect(header).toEqual(['Timestamp', 'Trace0000']);
    expect(cells.map((row) => row[0]?.slice(-2))).toEqual(seconds);
    expect(cells.every((row) => row.length === 2)).toBe(true);
  });

  test('values keep the name of their trace when others come or go, also in its place', () => {
    model.updateData(rows);
    model.traces.add(1);
    expect(model.getVisibleDataAsStrings()[1]).toEqual(['2024-10-27 09:00:00', '1.5', 'Off']);
    model.traces.remove(0);
    model.traces.add(0);
    expect(model.getVisibleDataAsStrings().slice(0, 2)).toEqual([
      ['Timestamp', 'Pump'],
      ['2024-10-27 09:00:00', 'Off'],
    ]);
  });

  test('nothing of what is no list', () => {
    const record = { length: 1 } as never;
    expect(model.convertDataToStrings(record)).toEqual([]);
    expect(model.convertEventDataToStrings(record)).toEqual([]);
    expect(model.trimDataToDateWindow(record, [T, T])).toEqual([]);
    expect(model.trimDataToDateWindow([null, record, [], [T, 1]] as never, [T, T])).toEqual([[T, 1]]);
  });

  test('the visible events, quoted', () => {
    expect(model.getVisibleEventDataAsStrings()).toEqual([]);
    model.updateData(rows);
    const event = { id: 1, timestamp: T, description: 'Valve "V1" shut', priority: 1 };
    const eventsInRange = vi.spyOn(model.events, 'eventsInRange').mockReturnValue([event]);
    expect(model.getVisibleEventDataAsStrings()).toEqual([
      ['Timestamp', 'Description'],
      ['2024-10-27 09:00:00', '"Valve ""V1"" shut"'],
    ]);
    expect(eventsInRange).toHaveBeenCalledWith([T, T + 3 * SECOND]);
  });
});

describe('configuration', () => {
  test('a saved trend gives its notes, layout and theme to a new one', () => {
    model.theme = TrendTheme.Dark;
    model.trendLayout.bottomLaneHeight = 55;
    const note = model.annotations.add(T, 0.25);
    if (note) note.text = 'Filter changed';
    const saved = model.saveConfiguration();
    expect(Object.keys(saved)).toEqual([
      ...['TraceCollection', 'TraceCanvas', 'AxisCollection', 'Legend', 'Time', 'TrendLayout'],
      ...['HairlineCollection', 'AnnotationCollection', 'EventDetailCollection'],
      ...['multiScale', 'unitsInPercentage', 'theme'],
    ]);

    const { model: restored } = createTrend();
    restored.loadConfiguration(JSON.parse(JSON.stringify(saved)));
    const sections = ['TrendLayout', 'AnnotationCollection', 'EventDetailCollection', 'theme'];
    for (const section of sections) expect(restored.saveConfiguration()[section]).toEqual(saved[section]);
    expect(restored.traces.count).toBe(0);
  });

  test('user defaults keep the looks of the traces and the theme', () => {
    const savePreference = vi.fn();
    model.theme = TrendTheme.Dark;
    model.setUserPreferenceStore({ savePreference });
    model.saveDefaults();
    expect(savePreference).toHaveBeenLastCalledWith('trendDefaults', {
      theme: TrendTheme.Dark,
      traceCollection: {
        colors: ['grey', 'grey'],
        widths: [1, 1],
        styles: [null, null],
        markers: ['None', 'None'],
      },
    });
    model.clearDefaults();
    expect(savePreference).toHaveBeenLastCalledWith('trendDefaults', null);
    model.setDefaults({ ...model.getDefaults(), theme: 5 as never });
    expect(model).toMatchObject({ theme: TrendTheme.Dark, userDefaultTheme: TrendTheme.Default });
  });
});

describe('value axes', () => {
  const { Multi, Single, Stacked } = YAxisMode;

  test.each([
    { from: Stacked, multiScale: true, to: Stacked },
    { from: Single, multiScale: true, to: Multi },
    { from: Stacked, multiScale: false, to: Single },
  ])('mode $from with multiScale $multiScale becomes $to', ({ from, multiScale, to }) => {
    model.axes.yAxisMode = from;
    model.multiScale = multiScale;
    expect(model.axes.yAxisMode).toBe(to);
  });

  test('the mode follows the zoom reset, and the last request holds', () => {
    start();
    model.updateData([[T, 1, 2]]);
    model.unitsInPercentage = true;
    const raised = recordSignals(model.axes, 'axisMode');
    chart.pendingResets = [];
    model.axes.yAxisMode = Stacked;
    model.axes.yAxisMode = Single;
    expect(model).toMatchObject({ axes: { yAxisMode: Multi }, unitsInPercentage: false });
    expect(raised).toEqual([]);
    for (const complete of chart.pendingResets) complete();
    expect(raised).toEqual([['axisMode', Single]]);
    expect(Object.keys(chart.options.axes ?? {})).toEqual(['x', 'y']);
    expect(chart.options.series).toEqual({ Trace0000: { axis: 0 }, Trace0002: { axis: 0 } });

    chart.pendingResets = [];
    model.multiScale = true;
    model.multiScale = false;
    for (const complete of chart.pendingResets) complete();
    expect(model.axes.yAxisMode).toBe(Single);
  });

  test('a locked value axis keeps its range and takes no vertical gestures', () => {
    start();
    model.updateData([[T, 1, 2]]);
    model.traces.autoScale();
    expect(chart.options.axes?.y?.valueRange).toBeNull();
    model.axes.yAxis.locked = true;
    expect(chart.options.axes?.y?.valueRange).toEqual([0.5, 1.5]);
    const { verticalPanEnabled, verticalZoomEnabled, rubberBandZoomEnabled } = model.traceCanvas;
    expect({ verticalPanEnabled, verticalZoomEnabled, rubberBandZoomEnabled }).toEqual({
      verticalPanEnabled: false,
      verticalZoomEnabled: false,
      rubberBandZoomEnabled: false,
    });
  });
});

describe('canvas', () => {
  test.each([
    { name: 'no time range', x: null, y: [[0, 1]], raised: 0 },
    {
      name: 'the present view',
      x: [1000, 2000],
      y: [
        [0, 10],
        [5, 6],
      ],
      raised: 0,
    },
    { name: 'another end', x: [1000, 2001], y: null, raised: 1 },
    { name: 'another high value', x: [1000, 2000], y: [[0, 9]], raised: 1 },
  ])('a zoom is asked for when it changes something: $name', ({ x, y, raised }) => {
    chart.yRanges = [
      [0, 10],
      [5, 6],
    ];
    model.traceCanvas.fireZoomed([1000.6, 2000.2]);
    const requests = recordSignals(model.traceCanvas, 'zoom');
    model.traceCanvas.zoom(x as [number, number] | null, y as [number, number][] | null);
    expect(requests).toHaveLength(raised);
  });

  test('a size is passed on once unless it is forced', () => {
    model.traceCanvas.setSize(800, 600);
    model.traceCanvas.setSize(800, 600);
    model.traceCanvas.setSize(800, 600, true);
    expect(chart.calls).toEqual(['resize 800 600', 'resize 800 600']);
  });

  test('resetting the zoom always calls back', () => {
    const callback = vi.fn();
    model.traceCanvas.fireZoomed([1, 2]);
    model.traceCanvas.resetZoom(callback);
    expect(model.timeData.zoomedDateWindow).toEqual([1, 2]);
    model.start();
    model.traceCanvas.resetZoom(callback);
    expect(model.timeData.zoomedDateWindow).toEqual([null, null]);
    expect(callback).toHaveBeenCalledTimes(2);
  });
});

test('the legend and the event lane announce what changes on the screen', () => {
  const { legend, trendLayout } = model;
  const raised = recordSignals(legend, 'visible', 'position', 'minimized');
  legend.dockPosition = 'left';
  legend.dockPosition = null;
  expect(legend.visible).toBe(false);
  legend.minimized = true;
  legend.dockPosition = 'bottom';
  expect(raised).toEqual([
    ['position', 'left'],
    ['position', null],
    ['minimized', true],
  ]);

  const heights = recordSignals(trendLayout, 'bottomLaneHeight', 'topToolBarHeight');
  trendLayout.loadConfiguration({ bottomLaneVisible: true });
  trendLayout.bottomLaneVisible = false;
  trendLayout.bottomLaneHeight = 55;
  trendLayout.topToolbarVisible = true;
  expect(trendLayout.bottomLaneHeight).toBe(0);
  trendLayout.bottomLaneVisible = true;
  expect(heights).toEqual([
    ['topToolBarHeight', 30],
    ['bottomLaneHeight', 40],
    ['bottomLaneHeight', 0],
    ['bottomLaneHeight', 55],
  ]);
});
