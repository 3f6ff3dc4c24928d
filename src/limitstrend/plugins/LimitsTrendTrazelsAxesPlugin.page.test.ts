import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';
import { AxisRangeEditingPositionEnum } from '#limitstrend/models/LimitsTrendConstants.ts';

const localisation = SorvikTsLocalisation.instance;
const { culture } = localisation;
let started: StartedTrend;

beforeEach(async () => {
  localisation.culture = 'en-GB';
  started = await startLimitsTrend();
});

afterEach(() => {
  started.remove();
  localisation.culture = culture;
});

const all = (selector: string) => [...started.trend.querySelectorAll<HTMLElement>(selector)];
const textsOf = (selector: string) => all(selector).map((element) => element.textContent);
const timeData = () => started.trend.limitsTrendDataModel.limitsTrendTimeData;

/** Opens an editor and replaces its text. */
async function enter(editor: HTMLElement | undefined, text: string, key = '{Enter}'): Promise<void> {
  await userEvent.click(editor as HTMLElement);
  await userEvent.keyboard(text + key);
}

describe('the value range', () => {
  const editors = () => all('.trazel-range-label-y');
  const rangeOf = (id: number) =>
    started.trend.limitsTrendDataModel.traces.trace(id)?.yAxisInfo.getCurrentVisibleRange();

  test('can be edited once a plot is selected', async () => {
    const { trend, plant } = started;
    expect(editors()).toEqual([]);
    expect(textsOf('.trazel-yaxis-units-label'), 'no numbers, no units').toEqual([]);
    trend.limitsTrendDataModel.traces.select(0);
    expect(textsOf('.trazel-range-label-y')).toEqual(['120', '0']);
    expect(textsOf('.trazel-yaxis-units-label')).toEqual(['°C']);
    const { yAxis } = trend.limitsTrendDataModel.axes;
    yAxis.tickLabelVisible = false;
    trend.limitsTrendDataModel.trazel?.updateOptions({});
    expect([textsOf('.trazel-range-label-y'), textsOf('.trazel-yaxis-units-label')]).toEqual([[], ['°C']]);
    yAxis.tickLabelVisible = true;
    trend.limitsTrendDataModel.trazel?.updateOptions({});

    plant.takeCalls();
    await enter(editors()[0], '90');
    expect(rangeOf(0)).toEqual([0, 90]);
    expect(textsOf('.trazel-range-label-y')).toEqual(['90', '0']);
    await expect.poll(() => plant.takeCalls()).toContain('PlotRequestChangeRange 0 0 90');
    await enter(editors()[1], '30', '{Escape}');
    expect(rangeOf(0)).toEqual([0, 90]);
    await enter(editors()[1], '30', '{Tab}');
    expect(rangeOf(0)).toEqual([30, 90]);
  });

  test.each<[low: number, high: number, texts: string[]]>([
    [0.0112, 0.0148, ['0.0148', '0.0112']],
    [0.0004, 0.0158, ['0.0158', '0.0004']],
    [0.0005, 0.000502, ['0.000502', '0.0005']],
    [0.05358, 0.0535815, ['0.0535815', '0.05358']],
    [-0.0000005, 0.0005, ['0.0005', '0']],
    [1.1e10, 1.4e10, ['1.400e+10', '1.100e+10']],
    [0.123, 0.987, ['0.99', '0.12']],
    [12.5, 87.3, ['87', '13']],
    [-123456789, 123456789, ['123456789', '-123456789']],
  ])('from %d to %d has ends that read differently, and whole', (low, high, texts) => {
    const { traces } = started.trend.limitsTrendDataModel;
    traces.select(0);
    traces.setYAxisScale(low, high);
    expect(textsOf('.trazel-range-label-y')).toEqual(texts);
    for (const label of all('.trazel-range-label-y')) {
      expect(label.scrollWidth).toBeLessThanOrEqual(label.clientWidth);
      label.click();
      const { scrollWidth, clientWidth } = label.querySelector('input') as HTMLInputElement;
      expect(scrollWidth, 'in the editor').toBeLessThanOrEqual(clientWidth + 1);
    }
  });

  test('refuses what is no end of it, and says why', async () => {
    started.trend.limitsTrendDataModel.traces.select(0);
    const [high, low] = editors();
    await enter(high, '1x2c0');
    expect(rangeOf(0)).toEqual([0, 120]);
    await enter(high, '-');
    expect(textsOf('[role=alert]')).toEqual(['Not changed: “-” is not a number']);
    await enter(low, '120');
    expect(textsOf('[role=alert]').at(-1)).toBe('Not changed: must be below 120');
    expect(rangeOf(0)).toEqual([0, 120]);
    expect(all('input').filter((input) => input.checkVisibility())).toEqual([]);
  });

  test('of a zoomed plot is not edited', async () => {
    const { traceCanvas, traces } = started.trend.limitsTrendDataModel;
    traceCanvas.animatedZooms = false;
    traces.select(0);
    await userEvent.click(editors()[0] as HTMLElement);
    const input = editors()[0]?.querySelector('input') as HTMLInputElement;
    expect(input.checkVisibility()).toBe(true);
    traceCanvas.zoomPerc(0, 0, 0.2, 0.4);
    expect(input.checkVisibility()).toBe(false);
    await userEvent.click(editors()[0] as HTMLElement);
    expect(input.checkVisibility()).toBe(false);
  });
});

describe('the time window', () => {
  const editors = () => all('.trazel-range-label-x');
  const labels = () => textsOf('.trazel-range-label-x > .trazel-range-inner-label');

  test('can be edited at its ends or in its middle', async () => {
    const { Left, Centre, LeftRight, Hidden } = AxisRangeEditingPositionEnum;
    expect(labels()).toEqual(['15/01/2024 13:00:00']);
    const { x, w } = started.chart.plotArea;
    timeData().timeEditPosition = LeftRight;
    expect(editors().map((editor) => Math.round(editor.getBoundingClientRect().left))[1]).toBe(x);
    expect(Math.round(editors()[0]?.getBoundingClientRect().right ?? 0)).toBe(Math.round(x + w));
    timeData().timeEditPosition = Centre;
    expect(labels()).toEqual(['15/01/2024 12:30:00']);
    timeData().timeEditPosition = Left;
    await enter(editors()[0], '15/1/2024 11:30');
    expect(timeData().dateWindow).toEqual([Date.UTC(2024, 0, 15, 10, 30), Date.UTC(2024, 0, 15, 11, 30)]);
    await enter(editors()[0], '35/1/2024 11:30');
    expect(textsOf('[role=alert]')).toEqual(['Not changed: “35/1/2024 11:30” is not a date and time']);
    timeData().timeEditPosition = Hidden;
    expect(labels()).toEqual([]);
  });

  test('shows a zoom as soon as the chart does, and is left for another window', async () => {
    const { chart, plant } = started;
    const right = timeData().rightDate as number;
    chart.zoomX([right - 1_800_000, right - 600_000]);
    expect(labels()).toEqual(['15/01/2024 12:50:00']);
    chart.doZoomByPerc(0, 0.5, 0, 0);
    plant.takeCalls();
    await enter(editors()[0], '15/1/2024 09:00');
    await expect.poll(labels).toEqual(['15/01/2024 09:00:00']);
    expect(chart.isZoomed()).toBe(false);
    await expect
      .poll(() => plant.takeCalls().some((call) => call.startsWith('ChartRequestRuntimeData')))
      .toBe(true);
  });

  test('goes on when an editor was only looked at', async () => {
    await userEvent.click(editors()[0] as HTMLElement);
    started.plant.tick();
    await expect.poll(() => timeData().rightDate).toBe(started.plant.now);
    await userEvent.keyboard('{Tab}');
    expect(timeData().realtime).toBe(true);
    expect(labels()).toEqual(['15/01/2024 13:00:05']);
  });

  test('keeps to its hour when the clocks are set back', async () => {
    const second = Date.UTC(2024, 9, 27, 1, 30);
    timeData().rightDate = second;
    expect(labels()).toEqual(['27/10/2024 02:30:00']);
    await enter(editors()[0], '27/10/2024 02:20');
    expect(timeData().rightDate).toBe(second - 600_000);
  });

  test('can be chosen from the calendar', async () => {
    await userEvent.click(editors()[0] as HTMLElement);
    const choose = (text: string) =>
      userEvent.click(
        all('.date-time-picker button').find(({ textContent }) => textContent === text) as HTMLElement,
      );
    await choose('12');
    expect(timeData().rightDate, 'a day applies at once').toBe(Date.UTC(2024, 0, 12, 12));
    await choose('09:30');
    expect(labels()).toEqual(['12/01/2024 09:30:00']);
    expect(all('.date-time-picker').filter((picker) => picker.checkVisibility())).toEqual([]);
  });

  test('lies below the time under the crosshair, but not while it is edited', async () => {
    const [editor] = editors() as [HTMLElement];
    const { right, top } = editor.getBoundingClientRect();
    const { x, w } = started.chart.plotArea;
    await userEvent.hover(all('.mouse-events')[0] as HTMLElement, { position: { x: x + w - 20, y: 40 } });
    const [crosshairTime] = all('.crosshair-datetime') as [HTMLElement];
    await expect.poll(() => crosshairTime.checkVisibility({ visibilityProperty: true })).toBe(true);
    // Only then does it count as met.
    crosshairTime.style.pointerEvents = 'auto';
    const isMet = (element: HTMLElement) => element.contains(document.elementFromPoint(right - 30, top + 8));
    expect(isMet(crosshairTime)).toBe(true);
    editor.click();
    expect(isMet(editor)).toBe(true);
  });

  test('no label of the axis is covered by an editor', () => {
    const boxes = (selector: string) =>
      all(selector)
        .filter((label) => label.checkVisibility({ visibilityProperty: true }))
        .map((label) => label.getBoundingClientRect());
    timeData().timeEditPosition = AxisRangeEditingPositionEnum.LeftRight;
    const shown = boxes('.trazel-axis-label-x');
    expect(shown.length).toBeGreaterThan(0);
    for (const editor of boxes('.trazel-range-label-x')) {
      for (const label of shown) {
        expect(label.left > editor.right || label.right < editor.left).toBe(true);
      }
    }
  });
});
