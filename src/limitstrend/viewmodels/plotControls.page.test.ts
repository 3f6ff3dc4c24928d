import { afterEach, expect, test, vi } from 'vitest';
import { click, drag, mouse } from '#hosts/trend/pluginFixture.ts';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';
import { ViewLimitsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';

const NOON = Date.UTC(2024, 0, 15, 12);
const AT_HALF = NOON - 30 * 60_000;

let started: StartedTrend;
afterEach(() => started.remove());

async function start(width = 400) {
  started = await startLimitsTrend({ width, height: 400, settings: { viewFlags: 0 } });
  const { trend } = started;
  return {
    ...started,
    model: trend.limitsTrendDataModel,
    find: (selector: string) => trend.querySelector(selector) as HTMLElement,
    texts: (selector: string) =>
      Array.from(trend.querySelectorAll<HTMLElement>(selector))
        .filter(({ offsetParent }) => offsetParent !== null)
        .map(({ textContent }) => textContent.trim()),
  };
}

test('the reference line tells the values of the plots in sight or, of a selected plot, those of its limits', async () => {
  const { model, texts } = await start();
  const { hairlines, limitsTrendTraces: plots } = model;
  const plot = (id: number) => texts('.hairline-value').filter((text) => text.includes(id ? 'bar' : '°C'));
  hairlines.add(AT_HALF);
  expect(plot(0)).toEqual([
    expect.stringMatching(/^\d\d\.\d+ °C – TIC101\.PV$/),
    expect.stringMatching(/°C – Normal Target$/),
    expect.stringMatching(/°C – Normal Target$/),
  ]);
  (plots.trace(1) as { visible: boolean }).visible = false;
  expect(plot(1).filter((text) => text.includes('PIC204'))).toEqual([]);

  plots.select(0);
  expect(plot(1)).toEqual([]);
  const kinds = () => new Set(plot(0).map((text) => text.split(' ').at(-1)));
  expect(kinds()).toEqual(new Set(['TIC101.PV', 'Target', 'Standard']));
  plots.visibleLimits = ViewLimitsEnum.Advanced;
  expect(kinds()).toEqual(new Set(['TIC101.PV', 'Target', 'Standard', 'operation']));
});

test('its flag selects it for the arrow keys and removes it', async () => {
  const { model, find, texts } = await start();
  const { hairlines } = model;
  const dates = () => [...hairlines.hairlines.keys()];
  const press = (key: string, target: EventTarget = document.body) =>
    target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  const clickOn = (selector: string) => {
    const { x, y, width, height } = find(selector).getBoundingClientRect();
    click(x + width / 2, y + height / 2);
  };

  hairlines.add(AT_HALF - 5000);
  hairlines.add(AT_HALF);
  expect(texts('.hairline-flag-label')).toEqual(['01/15/2024', '12:30:00 PM']);
  press('ArrowLeft');
  expect(dates()).toEqual([AT_HALF]);

  for (let time = 0; time < 3; time++) clickOn('.hairline-flag-body');
  expect(find('.hairline-flag').classList).toContain('selected');
  press('ArrowLeft');
  expect(dates()).toEqual([AT_HALF - 5000]);
  expect(texts('.hairline-flag-label-time')).toEqual(['12:29:55 PM']);
  const field = document.body.appendChild(document.createElement('input'));
  press('ArrowLeft', field);
  field.remove();
  expect(dates()).toEqual([AT_HALF - 5000]);

  const { x, y } = find('.hairline-flag-body').getBoundingClientRect();
  drag([x + 10, y + 10], [x + 30, y + 10], [x + 50, y + 10]);
  expect(dates()[0]).toBeGreaterThan(AT_HALF);
  expect(find('.hairline-flag').classList).toContain('selected');

  clickOn('.hairline-flag-icon');
  expect(dates()).toEqual([]);
  expect(find('.hairline-flag')).toBeNull();
  expect(find('.trazel-hairline')).toBeNull();
  press('ArrowLeft');
});

test('the scrollbar moves every zoomed scale alike, and shows where the first one is', async () => {
  const { chart, find } = await start();
  const thumb = () => {
    const { top, height } = find('.scrollbar-thumb').getBoundingClientRect();
    const track = find('.scrollbar-track').getBoundingClientRect();
    return [(top - track.top) / track.height, height / track.height].map((part) => Math.round(part * 100));
  };
  expect(getComputedStyle(find('.scrollbar-thumb')).visibility).toBe('hidden');
  chart.doZoomByPerc(0, 1, 0.25, 0.75);
  expect(chart.yRanges.slice(0, 2)).toEqual([
    [30, 90],
    [1, 3],
  ]);
  expect(thumb()).toEqual([25, 50]);

  const { x, y, height } = find('.scrollbar-thumb').getBoundingClientRect();
  drag([x + 4, y + height / 2], [x + 4, y + height / 2 + 20], [x + 4, y + height / 2 + 500]);
  expect(chart.yRanges.slice(0, 2)).toEqual([
    [0, 60],
    [0, 2],
  ]);
  expect(thumb()).toEqual([50, 50]);

  chart.doZoomByPerc(0, 1, 0, 0.5, true);
  find('.scrollbar-thumb').dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }));
  expect(chart.yRanges[0], 'what a zoom under way leads to').toEqual([36, 66]);
  const held = find('.scrollbar-thumb').getBoundingClientRect();
  const at = (distance: number) => [held.x + 4, held.y + held.height / 2 + distance] as const;
  mouse('mousedown', ...at(0), { buttons: 1 });
  mouse('mousemove', ...at(10), { buttons: 1 });
  chart.resetZoom();
  mouse('mousemove', ...at(20), { buttons: 1 });
  mouse('mouseup', ...at(20));
  expect(chart.yRanges[0], 'a reset takes it out of the hand').toEqual([0, 120]);
  expect(chart.valueAxes.map(({ valueWindow }) => valueWindow)).toEqual(chart.valueAxes.map(() => null));
});

test('the buttons over the plot lead back from a zoom and from a selected plot', async () => {
  const { chart, find, model, plant } = await start();
  const buttons = () =>
    Array.from(find('.floating-toolbar [role="toolbar"]').querySelectorAll('button'))
      .filter(({ style }) => style.display !== 'none')
      .map(({ title }) => title);
  expect(buttons()).toEqual([]);
  chart.doZoomByPerc(0.2, 0.8, 0.25, 0.75);
  model.limitsTrendTraces.select(1);
  expect(buttons()).toEqual(['Reset zoom', 'Unselect trace']);
  find('[title="Unselect trace"]').click();
  find('[title="Reset zoom"]').click();
  await vi.waitFor(() => expect(buttons()).toEqual([]), 10_000);
  expect(model.limitsTrendTraces.selected).toEqual([]);
  expect(plant.takeCalls().filter((call) => call.includes('Range'))).toEqual([]);
});

test.each([400, 260])(
  'beside them, the flag of a reference line can be pressed, %i pixels wide',
  async (width) => {
    const { chart, find, model, trend } = await start(width);
    const { hairlines, limitsTrendTraces: plots } = model;
    hairlines.add(NOON);
    const coveredButtons = () =>
      Array.from(trend.querySelectorAll<HTMLElement>('.hairline-flag button, .floating-toolbar button'))
        .filter(({ offsetParent }) => offsetParent !== null)
        .filter((button) => {
          const { left, right, top, bottom } = button.getBoundingClientRect();
          return [left + 2, right - 2].some((x) =>
            [top + 2, bottom - 2].some((y) => !button.contains(document.elementFromPoint(x, y))),
          );
        })
        .map(({ title }) => title);
    const flagRight = () => find('.hairline-flag').getBoundingClientRect().right;
    const atEdge = flagRight();
    expect(coveredButtons()).toEqual([]);
    plots.select(0);
    expect(coveredButtons(), 'a plot is selected').toEqual([]);
    chart.doZoomByPerc(0, 1, 0.25, 0.75);
    expect(coveredButtons(), 'and zoomed').toEqual([]);
    plots.clearSelection();
    chart.resetZoom();
    await vi.waitFor(() => expect(flagRight()).toBe(atEdge), 10_000);
  },
);

test('the legend takes its share beside or below the chart', async () => {
  const { chart, find, model, plant, logger, trend } = await start();
  const { limitsLegend: legend } = model;
  const sizeOf = (selector: string) => {
    const { width, height } = find(selector).getBoundingClientRect();
    return [width, height];
  };
  legend.dockPosition = null;
  expect(sizeOf('.legendPane')).toEqual([0, 0]);
  legend.heightPerc = 30;
  legend.dockPosition = 'bottom';
  expect(sizeOf('.legendPane-bottom')).toEqual([400, 120]);
  await vi.waitFor(() => expect(chart.height).toBeLessThan(280), 10_000);

  const { x, y, height } = find('.legendBar').getBoundingClientRect();
  drag([x + 200, y + height / 2], [x + 200, y + height / 2 + 10], [x + 200, y + height / 2 + 19]);
  expect(sizeOf('.legendPane')).toEqual([400, 101]);
  expect(legend.heightPerc).toBe(25.25);
  await vi.waitFor(
    () => expect(plant.calls).toContainEqual(['ChartRequestSplitterPosition', 25, 25.25]),
    10_000,
  );

  const place = trend.limitsTrendElement.parentElement as HTMLElement;
  const resizeTo = async (pixels: number, share: number) => {
    place.style.height = `${pixels}px`;
    await expect.poll(() => legend.heightPerc).toBe(share);
    expect(sizeOf('.legendPane'), `${pixels} pixels high`).toEqual([400, 101]);
  };
  await resizeTo(202, 50);
  await resizeTo(400, 25.25);

  legend.widthPerc = 70;
  legend.dockPosition = 'left';
  expect(sizeOf('.legendPane-left')).toEqual([280, 400]);
  // Too small a share to be shown stays the host's, until there is room for it.
  const widthAt = async (pixels: number) => {
    place.style.width = `${pixels}px`;
    // The page tells of a new size after the frame that has it.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    return [sizeOf('.legendPane')[0], legend.widthPerc];
  };
  legend.widthPerc = 20;
  expect(await widthAt(600)).toEqual([240, 20]);
  expect(await widthAt(700)).toEqual([240, 20]);
  expect(await widthAt(1500)).toEqual([300, 20]);
  expect(await widthAt(1000)).toEqual([300, 30]);
  expect(await widthAt(350)).toEqual([280, 30]);
  expect(await widthAt(400)).toEqual([300, 75]);

  logger.takeProblems();
  legend.dockPosition = 'float';
  expect(logger.takeProblems()).toEqual(['error Float position is not supported in LimitsTrendWorkspace']);
  expect(sizeOf('.legendPane')).toEqual([300, 400]);
  legend.minimized = true;
  expect(sizeOf('.legendPane')).toEqual([0, 0]);
  legend.minimized = false;
  expect(sizeOf('.legendPane'), 'back from being minimized').toEqual([300, 400]);
  expect(legend.dockPosition, 'what the menu and the host are told').toBe('left');
  legend.visible = false;
  expect(sizeOf('.legendPane')).toEqual([0, 0]);
  legend.visible = true;
  Object.assign(legend, { dockPosition: undefined });
  expect(sizeOf('.legendPane'), "a display's script may leave it without a place").toEqual([0, 0]);
  await vi.waitFor(() => expect(chart.width).toBe(400), 10_000);
});
