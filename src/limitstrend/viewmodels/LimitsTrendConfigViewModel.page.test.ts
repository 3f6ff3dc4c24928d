import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';
import { TrendFlagEnum, ViewLimitsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';

let station: StationDouble;
let started: StartedTrend;
const room = document.createElement('style');
room.textContent = '.custom-prop-toolsbar-pane-trend { height: 40px }';

beforeEach(() => {
  station = new StationDouble().install();
  document.head.append(room);
});

afterEach(() => {
  started.remove();
  station.remove();
  room.remove();
});

async function start(systemTrend = true) {
  started = await startLimitsTrend({ width: 1000, height: 300, systemTrend });
  const { trend, plant } = started;
  await expect.poll(() => plant.takeCalls()).not.toEqual([]);
  return {
    ...started,
    toolbar: trend.limitsTrendViewModels.trendConfig,
    model: trend.limitsTrendDataModel,
    commands: () => station.argumentsOf('application.ExecuteOperatorCommand').flat(),
  };
}

/** Opens a menu, picks an entry and tells what the menu offered. */
async function choose(menu: string, entry: string): Promise<string[]> {
  await page.getByTitle(menu, { exact: true }).click();
  const entries = page.getByRole('menuitemradio');
  const offered = entries.elements().map(({ textContent, ariaChecked }) => {
    return (ariaChecked === 'true' ? '✓' : '') + textContent.trim();
  });
  await page.getByRole('menuitemradio', { name: entry, exact: true }).click();
  return offered;
}

test('calls up another trend by its title or number, and its configuration display', async () => {
  const { commands, toolbar } = await start();
  expect(await choose('Trends', 'Boiler house')).toEqual(['Boiler house', '✓Reactor 1', 'Reactor 2']);
  await expect.poll(commands).toEqual(['rec 12']);

  const field = page.getByRole('textbox', { name: 'Trend number' });
  for (const entry of ['4', '17', '-']) {
    await field.click();
    await expect.poll(() => getSelection()?.toString()).toBe('17');
    await userEvent.keyboard(`${entry}{Enter}`);
  }
  expect(commands()).toEqual(['rec 12', 'rec 4']);
  await expect.element(field).toHaveTextContent('17');

  await page.getByTitle('Open trend configuration display').click();
  expect(station.host.application?.currentpage).toBe('systndconfig.htm?KyvRecord=17');
  station.remove();
  toolbar.navigateToConfig();
  expect(started.logger.lines.at(-1)).toContain('::navigateToUrl .. failed to navigate to url: systndconfig');
});

test('chooses a plot and the limits that it shows', async () => {
  const { model, toolbar } = await start();
  const limits = page.getByTitle('Choose limits to show');
  await expect.element(limits).not.toBeInTheDocument();
  expect(await choose('Select plot', 'PIC204.PV')).toEqual([
    '✓All plots',
    'TIC101.PV',
    'PIC204.PV',
    'FI330.PV',
  ]);
  expect(model.traces.selected).toEqual([1]);
  const { getSelectedPoint } = toolbar;
  expect(getSelectedPoint()).toBe('PIC204');
  await choose('Choose limits to show', 'Advanced limits');
  expect(model.limitsTrendTraces.visibleLimits).toBe(ViewLimitsEnum.Advanced);
  expect(toolbar.selectedLimitType()?.label).toBe('Advanced limits');

  (model.traces.trace(1) as { visible: boolean }).visible = false;
  expect(toolbar.traces().map(({ id, selected }) => [id, selected])).toEqual([
    [-1, false],
    [0, false],
    [2, false],
  ]);
  const button = page.getByTitle('Select plot', { exact: true });
  const { SelectionContext: context } = button.element().parentElement as unknown as {
    SelectionContext: { CurrentValue: unknown };
  };
  expect(context.CurrentValue, 'the choice that the station reads').toBe('PIC204.PV');
  await button.click();
  await page.getByRole('menuitemradio', { name: 'All plots' }).click({ button: 'right' });
  expect(model.traces.selected).toEqual([]);
});

test('chooses scales, time and the place of the legend, and saves', async () => {
  const { model, plant, toolbar, chart } = await start();
  const actions = ['Auto scale all', 'Scale all to point range', 'Revert to saved ranges'];
  await choose('Scales', 'Individual scales in %');
  expect(model).toMatchObject({ multiScale: true, unitsInPercentage: true });
  expect(toolbar.selectedScale()?.labelShort).toBe('Individual scales');
  await choose('Scales', 'Single scale');
  expect(model).toMatchObject({ multiScale: false, unitsInPercentage: false });
  expect(await choose('Scales', 'Scale all to point range')).toEqual([
    '✓Single scale',
    'Individual scales in EU',
    'Individual scales in %',
    ...actions,
  ]);
  expect(model.traces.singleYAxisInfo.getCurrentVisibleRange()).toEqual([0, 400]);
  toolbar.scaleClicked(12);
  expect(started.logger.lines.at(-1)).toBe(
    'error LimitsTrendConfigViewModel::scaleClicked .. Invalid option id = 12',
  );

  expect(await choose('Select period', '8 hour')).toEqual(['20 min', '✓1 hour', '8 hour', '1 day']);
  await expect.element(page.getByTitle('Select period')).toHaveTextContent('8 hour period');
  expect(await choose('Select interval', '6 min avg')).toEqual([
    '✓5 sec',
    '1 min',
    '6 min avg',
    '1 hour avg',
  ]);
  await expect.poll(() => plant.settings.interval).toBe(360_000);

  await choose('Show or close legend', 'Left legend');
  expect(model.legend.dockPosition).toBe(TrendConstants.LegendPosition.left);
  model.legend.visible = false;
  await choose('Show or close legend', 'Left legend');
  expect(model.legend.visible, "after a display's script has hidden it").toBe(true);

  const save = page.getByTitle('Save trend configuration');
  await save.click();
  await expect.element(save).toBeDisabled();
  await expect.poll(() => plant.takeCalls().some((call) => call.startsWith('ChartRequestSave'))).toBe(true);

  chart.doAnimatedZoomY(null, 10, 20);
  await expect.element(page.getByTitle('Select period')).toBeDisabled();
});

test.each([
  { name: 'individual scales in percent', flags: 0, mode: 2 },
  { name: 'a single scale after these', flags: TrendFlagEnum.Multirange | TrendFlagEnum.Percent, mode: 0 },
])('$name: the host hears of the scales that the trend has found in their units', async ({ flags, mode }) => {
  const unset: [number, number] = [Number.NaN, Number.NaN];
  started = await startLimitsTrend({
    settings: { flags: TrendFlagEnum.Realtime | flags, scale: unset },
    prepare: ({ plots }) => {
      for (const plot of plots) plot.scale = unset;
    },
  });
  const { trend, plant } = started;
  const { traces } = trend.limitsTrendDataModel;
  const axis = mode ? traces.trace(1)?.yAxisInfo : traces.singleYAxisInfo;
  const found = axis?.getDefaultVisibleRange().map((end) => expect.closeTo(end ?? 0));
  trend.limitsTrendViewModels.trendConfig.scaleClicked(mode);
  await expect.poll(() => (mode ? plant.plots[1] : plant.settings)?.scale).toEqual(found);
});

test.each([
  { mode: 'Individual scales in EU', actions: [6, 7, 8, 9, 10, 11] },
  { mode: 'Single scale', actions: [3, 4, 5] },
])('$mode: what scales the plots does so out of a zoom, too', async ({ mode, actions }) => {
  const { model, toolbar, chart } = await start();
  chart.updateOptions({ animatedZooms: false });
  await choose('Scales', mode);
  model.traces.select(1);
  const scaleIn = (id: number, view: () => void, [low, high] = [-7, 700]) => {
    model.traceCanvas.resetZoom();
    model.traces.setYAxisScale(low, high);
    view();
    toolbar.scaleClicked(id);
    return chart.yRanges;
  };
  const zoomTime = () => chart.doZoomByPerc(0.2, 0.4, 0, 0);
  const panAndZoomTime = () => {
    chart.zoomY(Array(3).fill([20, 30]));
    zoomTime();
  };
  for (const id of actions) {
    const zoomed = scaleIn(id, () => chart.doAnimatedZoomY(null, 20, 30));
    expect(chart.isZoomed(), `${id}`).toBe(false);
    expect(zoomed, `${id}: zoomed`).toEqual(scaleIn(id, () => {}));
    const panned = scaleIn(id, panAndZoomTime);
    expect(chart.isZoomed('x'), `${id}`).toBe(true);
    expect(panned, `${id}: panned, then zoomed along time`).toEqual(scaleIn(id, zoomTime, [20, 30]));
  }
});

test('of two quick choices in a menu the last one wins', async () => {
  const { model, toolbar, chart } = await start();
  const settled = () => expect.poll(() => chart.isZoomed() || model.traceCanvas.zooming).toBe(false);
  const quickly = async (...choices: (() => void)[]) => {
    chart.doZoomByPerc(0.2, 0.4, 0.2, 0.4);
    for (const choose of choices) choose();
    await settled();
  };
  const { periodClicked, scaleClicked } = toolbar;
  await quickly(
    () => periodClicked(3),
    () => periodClicked(1),
  );
  expect(model.timeData.period).toBe(1_200_000);
  await quickly(
    () => scaleClicked(2),
    () => scaleClicked(0),
    () => scaleClicked(1),
  );
  expect(model).toMatchObject({ multiScale: true, unitsInPercentage: false });
  await quickly(
    () => scaleClicked(0),
    () => scaleClicked(4),
  );
  expect(chart.yRanges).toEqual([[0, 400]]);
});

test('the keyboard walks a menu, and the station reads and chooses its entries', async () => {
  const { model } = await start();
  const button = page.getByTitle('Select period').element() as HTMLButtonElement;
  button.focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(() => document.activeElement?.textContent.trim()).toBe('1 hour');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(model.timeData.period).toBe(8 * 3_600_000);
  await expect.poll(() => document.activeElement).toBe(button);

  const { SelectionContext: context } = button.parentElement as unknown as {
    SelectionContext: { CurrentValue: unknown; ListValuePairs: unknown[] };
  };
  expect(context.CurrentValue).toBe('8 hour');
  expect(context.ListValuePairs[0]).toEqual({ label: '20 min', value: 1, point: undefined });
  context.CurrentValue = 1;
  expect(model.timeData.period).toBe(1_200_000);
});

test('a menu that the mouse opens leaves the focus on its button, whose choices the station shows', async () => {
  const { model } = await start();
  const button = page.getByTitle('Select period').element() as HTMLButtonElement;
  const list = button.nextElementSibling as HTMLElement;
  const isOpen = () => list.matches(':popover-open');
  const focused = () => document.activeElement?.textContent.trim();

  await userEvent.click(button);
  await userEvent.click(list, { position: { x: 9, y: 2 } });
  expect([isOpen(), document.activeElement]).toEqual([true, button]);
  await userEvent.click(button);
  expect(isOpen()).toBe(false);
  await expect.poll(() => document.activeElement).toBe(document.body);

  await userEvent.click(button);
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('1 hour');
  await userEvent.keyboard('{Escape}');
  expect([isOpen(), document.activeElement]).toEqual([false, button]);

  await userEvent.click(button);
  expect(document.activeElement, 'after keys, too').toBe(button);
  await userEvent.keyboard('{Home}{Enter}');
  expect(model.timeData.period).toBe(1_200_000);
  expect(document.activeElement).toBe(button);

  await userEvent.click(button);
  await userEvent.keyboard('{End}{Tab}');
  expect([isOpen(), document.activeElement]).toEqual([false, page.getByTitle('Select interval').element()]);
});

test('a trend without room for it has no toolbar, and one of a display has its own title', async () => {
  const { model, trend, toolbar } = await start(false);
  expect(trend.querySelector('.trend-number')).toBeNull();
  model.trendTitle = 'Reactor overview';
  expect(trend.querySelector('.custom-trend-title-container')?.textContent).toBe('Reactor overview');
  expect(toolbar.isSystemTrend()).toBe(false);
  started.remove();
  room.remove();
  started = await startLimitsTrend();
  expect(started.trend.querySelector('.trendconfig')).toBeNull();
});

test("a site's styles find the sizes of the controls, and what can't be used", async () => {
  const { model, toolbar, trend } = await start();
  model.limitsTrendTraces.select(0);
  const count = (selector: string) => trend.querySelectorAll(`.trendconfig ${selector}`).length;
  for (const [inTouchPanel, size, fieldSize] of [
    [false, 'xs', 'sm'],
    [true, 'lg', 'lg'],
  ] as const) {
    toolbar.inTouchPanel(inTouchPanel);
    expect(count(`.btn-group.btn-group-${size}`)).toBe(count('.btn-group'));
    expect(count(`:not(.btn-group) > .btn.btn-${size}`)).toBe(2);
    expect(count(`.trend-group.input-group-${fieldSize}`)).toBe(1);
  }
  expect(count('.btn.disabled')).toBe(count('.btn:disabled'));
  toolbar.axisMenuEnabled(false);
  expect(count('.btn.disabled')).toBe(count('.btn:disabled'));
});

test("a page's own template has the members that ours doesn't use", async () => {
  const template = document.createElement('script');
  Object.assign(template, {
    type: 'text/html',
    id: 'trendconfig',
    text: `
      <b data-bind="css: { large: inTouchPanel }, text: selectedTrendTitle().label"></b>
      <i data-bind="foreach: periods"><i data-bind="text: value"></i></i>
      <button data-bind="click: stackScales, text: ScaleLabels[8], attr: { title: LegendPositionIcons[2] }"></button>
      <ul data-bind="foreach: legendPositions">
        <li data-bind="text: $parent.getLabelForPosition(value), click: $parent.onLegendPositionChanged.bind($parent)"></li>
      </ul>`,
  });
  const ours = document.getElementById('trendconfig');
  ours?.remove();
  document.body.append(template);
  const { model } = await start();
  template.remove();
  document.body.append(...(ours ? [ours] : []));
  await page.getByText('Left legend').click();
  expect(model.legend.dockPosition).toBe(TrendConstants.LegendPosition.left);
  await expect.element(page.getByRole('button', { name: 'Auto scale stacked' })).toBeVisible();
});
