import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { plotRecord } from '#hosts/trend/limitsTrendFixture.ts';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';
import type { SelectionContextData } from '#limitstrend/bindings/SelectionContextData.ts';
import { TraceFlagEnum, ViewFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { LegendCurrentValue, LegendTrace } from './LegendTrace.ts';

const { LegendPosition } = TrendConstants;
const localisation = SorvikTsLocalisation.instance;
/** Above its target range, the first plot is in alarm. */
const HOT = Date.UTC(2024, 0, 15, 12, 20, 40);

let station: StationDouble;
let started: StartedTrend;

beforeEach(() => {
  station = new StationDouble().install();
});

afterEach(() => {
  started.remove();
  station.remove();
});

async function start(viewFlags: number = ViewFlagEnum.LegendVisible) {
  started = await startLimitsTrend({
    width: 1000,
    height: 400,
    settings: { viewFlags, date: HOT },
    prepare: (plant) => {
      plant.now = HOT;
    },
  });
  const { trend, plant } = started;
  const legend = trend.limitsTrendViewModels.legend;
  plant.takeCalls();
  return {
    ...started,
    legend,
    model: trend.limitsTrendDataModel,
    row: (id: number) => legend.legendTrace(id) as LegendTrace,
    cells: (row: number) =>
      Array.from(trend.querySelectorAll(`.legend tbody tr:nth-child(${row}) > td`), ({ textContent }) =>
        textContent.trim().replaceAll(/\s+/g, ' '),
      ).filter(Boolean),
    headers: () =>
      Array.from(trend.querySelectorAll('.legend th'), ({ textContent }) =>
        textContent.trim().replaceAll(/\s+/g, ' '),
      ).filter(Boolean),
  };
}

async function edit(name: string, row: number, text: string): Promise<void> {
  await page.getByRole('textbox', { name }).nth(row).click();
  await expect.poll(() => getSelection()?.toString()).not.toBe('');
  await userEvent.keyboard(`${text}{Enter}`);
}

test('shows the plots with their live values, and fewer columns at the side', async () => {
  const { model, plant, row, cells, headers } = await start(ViewFlagEnum.LegendHidden);
  expect(document.querySelector('.legend')).toBeNull();
  model.legend.dockPosition = LegendPosition.bottom;
  const value = (id: number) => row(id).currentValue().value?.toFixed(2);
  const first = value(0);
  const fixed = ['1', 'TIC101', 'PV', 'Reactor temperature', '0.00', '–', '120.00'];
  expect(cells(1)).toEqual([...fixed, '54.00', '–', '68.00', 'Aim', first, '°C']);
  const currentCell = document.querySelector('td.currentValue') as HTMLElement;
  const node = currentCell.querySelector('span');
  plant.now += 60_000;
  plant.tick();
  await expect.poll(() => value(0)).not.toBe(first);
  expect(cells(1).at(-2)).toBe(value(0));
  expect(currentCell.querySelector('span')).toBe(node);

  model.unitsInPercentage = true;
  expect(headers()).toContain('Scale in %');
  expect(cells(1)).toContain('100.00');
  model.hairlines.add(HOT - 600_000);
  expect(headers()).toContainEqual(expect.stringMatching(/^01\/15\/2024 \d+:10:40 PM$/));
  expect(row(0).referenceValue()).toBeTypeOf('number');
  await page.getByTitle('Remove reference line').first().click();
  expect(headers()).toContain('Reference Value');
  expect(row(0).referenceValue()).toBeUndefined();

  model.legend.dockPosition = LegendPosition.left;
  expect(headers()).toEqual(['Point', 'Parameter', 'Current Value']);
});

test('has every column however narrow it is, and cuts no number however long', async () => {
  const { model, row } = await start();
  const box = document.querySelector('.legend') as HTMLElement;
  const cells = () => Array.from(box.querySelectorAll<HTMLElement>('tbody tr:first-child > td'));
  const numbers = () => cells().filter(({ textContent }) => /\d\.\d\d$/.test(textContent.trim()));
  const sizes = () => numbers().map((cell) => getComputedStyle(cell.querySelector('span') ?? cell).fontSize);
  const short = sizes();
  row(0).currentValue({ ...row(0).currentValue(), low: -1_234_567.89 });
  const long = numbers().findIndex(({ className }) => className === 'targetRangeLo');
  expect(sizes().toSpliced(long, 1), 'the size of the other numbers').toEqual(short.toSpliced(long, 1));
  for (let value = 1.11; value < 1e8; value *= 10) {
    row(0).currentValue({ value, low: -value, high: value });
    model.traces.setYAxisScale(-value, value, [0]);
    const cut = numbers().filter((cell) => {
      const text = cell.querySelector('.edit') ?? cell;
      return text.scrollWidth > text.clientWidth;
    });
    expect(cut.map(({ textContent }) => textContent.trim())).toEqual([]);
  }

  // Without a reference line, its column gives way.
  model.hairlines.add(HOT - 600_000);
  const layouts = [
    { position: LegendPosition.bottom, targetRange: true, columns: 17 },
    { position: LegendPosition.bottom, targetRange: false, columns: 13 },
    { position: LegendPosition.left, targetRange: true, columns: 8 },
  ];
  for (const { position, targetRange, columns } of layouts) {
    model.legend.dockPosition = position;
    model.limitsLegend.showTargetRangeColumns = targetRange;
    expect(cells(), position).toHaveLength(columns);
    const headers = Array.from(box.querySelectorAll('th'), ({ colSpan }) => colSpan);
    expect(
      headers.reduce((sum, span) => sum + span),
      `${position}: covered by headers`,
    ).toBe(columns);
    for (const width of [200, 300, 600, 700, 900, 960, 1060]) {
      box.style.width = `${width}px`;
      const value = box.querySelector('td.currentValue')?.getBoundingClientRect() as DOMRect;
      const edge = box.getBoundingClientRect().right;
      expect(value.right, `${position}, ${width} pixels: the current value is in sight`).toBeLessThan(edge);
      // A narrower legend is scrolled to its target ranges.
      const inSight = width < 960 ? /^scale(Low|High)/ : /^(?!currentValue|units)/;
      const covered = cells().filter((cell) => {
        const { right, bottom } = cell.getBoundingClientRect();
        return inSight.test(cell.className) && right > value.left && bottom <= value.bottom;
      });
      expect(covered, `${position}, ${width} pixels: columns below the current value`).toEqual([]);
      const hidden = cells().filter((cell) => cell.offsetWidth === 0 && !/spacer/i.test(cell.className));
      expect(hidden, `${position}, ${width} pixels: hidden columns`).toEqual([]);
    }
  }
});

test('what is free in a wide legend leaves room for long names', async () => {
  await start();
  const box = document.querySelector('.legend') as HTMLElement;
  box.style.width = '1280px';
  const names = { point: 'SOUTH.V2101.PIC2101_A', param: 'SetPointHi', description: 'Reactor temperature' };
  for (const [column, name] of Object.entries(names)) {
    const text = box.querySelector(`td.${column} .edit, td.${column}:not(.editable)`) as HTMLElement;
    text.textContent = name;
    expect(text.scrollWidth, name).toBeLessThanOrEqual(text.clientWidth);
  }
});

test('frames a value in alarm or outside its target range', async () => {
  const { legend, model, row } = await start();
  const alarm = (priority: number, isAcknowledged = false, isInAlarm = true) => ({
    priority,
    subPriority: 0,
    isInAlarm,
    isAcknowledged,
  });
  const [high, exceedance] = [model.alarmData.getAlarmColor(2), model.alarmData.getExceedanceColor()];
  const cases: [LegendCurrentValue, blinkOn: boolean, color: string | null, icon: string | null][] = [
    [{ value: 5, low: 4, high: 6 }, true, 'transparent', null],
    [{ value: 0, low: 4, high: 6 }, true, exceedance, 'below-range'],
    [{ value: 7, low: null, high: 6, alarm: alarm(0) }, true, exceedance, 'above-range'],
    [{ value: 7, high: 6, alarm: alarm(2, false, false) }, true, exceedance, 'above-range'],
    [{ value: 7, high: 6, alarm: alarm(2) }, true, high, 'alarm-high'],
    [{ value: 7, high: 6, alarm: alarm(2) }, false, 'transparent', 'alarm-high'],
    [{ value: null, alarm: alarm(2, true) }, false, high, 'alarm-high'],
  ];
  const plot = row(0);
  const look = () => ({ color: plot.limitColor(), icon: plot.limitIcon() });
  // A host that never blinks hides no alarm.
  expect(legend.blinkOn()).toBe(true);
  for (const [value, blinkOn, color, icon] of cases) {
    model.alarmData.blinkSignal.dispatch(blinkOn);
    plot.currentValue(value);
    expect(look()).toEqual({ color, icon });
  }
  plot.visible(false);
  expect(look()).toEqual({ color: 'transparent', icon: null });
});

test('what the operator changes in a row reaches the host', async () => {
  const { plant, model, row } = await start();
  const asked = () => expect.poll(() => plant.takeCalls().filter((call) => call.startsWith('PlotRequest')));

  const { SelectionContext: context } = page.getByTitle('Select parameter').nth(1).element() as unknown as {
    SelectionContext: SelectionContextData;
  };
  const offered = context.ListValuePairs?.map(({ label }) => label);
  expect(offered, 'what the station reads before the menu has been open').toContain('SP');
  expect([context.CurrentValue, context.PointName]).toEqual(['PV', 'PIC204']);
  await page.getByTitle('Select parameter').nth(1).click();
  const openCells = () =>
    Array.from(document.querySelectorAll('.dropdown-open'), ({ className }) => className);
  await expect.poll(openCells).toEqual(['param editable dropdown-open']);
  await expect
    .poll(() => model.traces.selected, { message: 'a click in a row selects its plot' })
    .toEqual([1]);
  await page.getByRole('menuitemradio', { name: 'SP' }).click();
  await asked().toEqual(['PlotRequestChangeParamName 1 SP']);
  await expect.poll(openCells).toEqual([]);
  await page.getByTitle('Open point browser').first().click();
  expect(document.activeElement?.textContent, 'the editor beside the button has the focus').toBe('TIC101');
  await expect.poll(() => model.traces.selected).toEqual([0]);
  await edit('Point', 2, 'FI331');
  await asked().toEqual(['PlotRequestChangePointName 2 FI331']);
  await edit('High end of the scale', 0, '150');
  await asked().toEqual(['PlotRequestChangeRange 0 0 150']);
  // Upside down, even if only until the other end is typed
  await edit('Low end of the scale', 0, '200');
  await edit('High end of the scale', 0, '-5');
  expect(
    page
      .getByRole('alert')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['Not changed: must be below 150', 'Not changed: must be above 0']);
  await edit('High end of the scale', 0, '300');
  await asked().toEqual(['PlotRequestChangeRange 0 0 300']);
  row(0).scaleLow('400');
  expect(row(0).scaleLow(), 'also from elsewhere than the cell').toBe(0);

  await page.getByTitle('Change colour').first().click();
  await page.getByTitle('#45a8ea').click();
  await asked().toEqual(['PlotRequestChangeColor 0 15378501']);

  model.traces.setYAxisScale(0, 0.004, [0]);
  expect(row(0).scaleLow.refuse?.('0.005')).toBe('must be below 0.004');
});

test("a page's own legend lets the station choose a parameter", async () => {
  const { plant, row, trend } = await start();
  const cell = document.createElement('div');
  cell.dataset.bind = `SelectionContext: {
    Type: 'List-Values', ListValuePairs: availableParams, CurrentValue: param, SetValue: onParamSelectedViaId,
    PointName: point }`;
  trend.append(cell);
  ko.applyBindings(row(1), cell);
  row(1).setParamsList();
  const { SelectionContext: context } = cell as unknown as { SelectionContext: SelectionContextData };
  context.CurrentValue = context.ListValuePairs?.find(({ label }) => label === 'SP')?.value;
  expect([context.CurrentValue, context.PointName]).toEqual(['SP', 'PIC204']);
  await expect.poll(() => plant.takeCalls()).toContain('PlotRequestChangeParamName 1 SP');
});

test('a plot that is hidden keeps its row, but not the selection', async () => {
  const { plant, model, cells, row } = await start();
  model.traces.select(1);
  await page.getByTitle('Show plot').nth(1).click();
  expect(model.traces.selected).toEqual([]);
  expect(row(1).visible()).toBe(false);
  expect(cells(2)).toContain('PIC204');
  await expect.poll(() => plant.takeCalls()).toContain('PlotRequestChangeEnabled 1 0');
});

test('numbers are written and read in the culture of the operator', async () => {
  const { culture } = localisation;
  localisation.culture = 'de-DE';
  const { plant, cells } = await start();
  await edit('High end of the scale', 0, '2,5');
  localisation.culture = culture;
  await expect.poll(() => plant.takeCalls()).toContain('PlotRequestChangeRange 0 0 2.5');
  expect(cells(1)).toContain('2,50');
});

test('a click selects the plot, another one leaves it, and a double click shows its point', async () => {
  const { model } = await start();
  const cell = page.getByText('Aim', { exact: true }).first();
  const selected = () => expect.poll(() => model.traces.selected);
  await cell.click();
  await selected().toEqual([0]);
  expect(cell.element().closest('tr')?.className).toBe('selected');
  await page.getByRole('textbox', { name: 'Point' }).first().click();
  await new Promise((resolve) => setTimeout(resolve, 250));
  await selected().toEqual([0]);
  await cell.click();
  await selected().toEqual([]);

  await cell.dblClick();
  const details = [21, '73', '0', '0', '0', 'TIC101'];
  await vi.waitFor(() => expect(station.argumentsOf('application.RequestTask')).toEqual([details]), 10_000);
});

test('keeps its rows while the plots stay the same', async () => {
  const { legend, model } = await start();
  const rows = legend.legendTraces();
  const { FirstTrace, LastTrace, Valid, Enabled, PointAndParamReadOnly } = TraceFlagEnum;
  const series = (...ids: number[]) => {
    for (const id of ids) {
      const position = (id === ids[0] ? FirstTrace : 0) | (id === ids.at(-1) ? LastTrace : 0);
      model.setTraceData(
        plotRecord(id, {
          traceFlags: Valid | Enabled | PointAndParamReadOnly | position,
          traceName: `LI${id}`,
        }),
      );
    }
  };
  const shown = () => legend.legendTraces().map(({ rowNr, point }) => `${rowNr} ${point()}`);
  series(0, 1, 2);
  expect(legend.legendTraces()).toBe(rows);
  expect(document.querySelectorAll('td.point:not(.editable)')).toHaveLength(3);
  series(0, 1, 3);
  expect(shown()).toEqual(['1 LI0', '2 LI1', '4 LI3']);
  series(...Array(32).keys());
  expect(shown()).toHaveLength(32);
  const box = document.querySelector('.legend') as HTMLElement;
  box.scrollTop = 400;
  expect(box.scrollTop).toBe(400);
  const top = (selector: string) => document.querySelector(selector)?.getBoundingClientRect().top;
  expect(top('.legend th.point')).toBe(top('.legend'));
});
