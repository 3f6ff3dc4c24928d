import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { plotRecord } from '#hosts/trend/limitsTrendFixture.ts';
import { type StartedTrend, startLimitsTrend } from '#hosts/trend/startLimitsTrend.ts';
import { TraceFlagEnum, ViewFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { LegendCurrentValue, LegendTrace } from './LegendTrace.ts';

const { LegendPosition } = TrendConstants;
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
  const fixed = ['1', 'TIC101', 'PV', 'Reactor temperature', '0.00', '120.00'];
  expect(cells(1)).toEqual([...fixed, expect.anything(), expect.anything(), 'Aim', first, '°C']);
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
  expect([headers().includes('Reference Value'), row(0).referenceValue()]).toEqual([true, undefined]);

  model.legend.dockPosition = LegendPosition.left;
  expect(headers()).toEqual(['Point', 'Parameter', 'Current Value']);
});

test.each([300, 480, 620, 800, 1000, 1300])('cuts no number, however long, %s pixels wide', async (width) => {
  const { row } = await start();
  (document.querySelector('.legend') as HTMLElement).style.width = `${width}px`;
  const cutNumbers = () =>
    Array.from(document.querySelectorAll('.legend td'))
      .filter((cell) => /\d\.\d\d$/.test(cell.textContent.trim()) && cell.checkVisibility())
      .filter((cell) => cell.scrollWidth > cell.clientWidth || cell.getBoundingClientRect().right > width)
      .map(({ className }) => className);
  expect(cutNumbers()).toEqual([]);
  row(0).currentValue({ ...row(0).currentValue(), value: -1_234_567.89, low: 1_000_000, high: 2_000_000 });
  expect(cutNumbers()).toEqual([]);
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
  // A host that never blinks hides no alarm.
  expect(legend.blinkOn()).toBe(true);
  for (const [value, blinkOn, color, icon] of cases) {
    model.alarmData.blinkSignal.dispatch(blinkOn);
    plot.currentValue(value);
    expect([plot.limitColor(), plot.limitIcon()]).toEqual([color, icon]);
  }
  plot.visible(false);
  expect([plot.limitColor(), plot.limitIcon()]).toEqual(['transparent', null]);
});

test('what the operator changes in a row reaches the host', async () => {
  const { plant, model, cells, row } = await start();
  const asked = () => expect.poll(() => plant.takeCalls().filter((call) => call.startsWith('PlotRequest')));

  await page.getByTitle('Select parameter').nth(1).click();
  await page.getByRole('menuitemradio', { name: 'SP' }).click();
  await asked().toEqual(['PlotRequestChangeParamName 1 SP']);
  await edit('Point', 2, 'FI331');
  await asked().toEqual(['PlotRequestChangePointName 2 FI331']);
  await edit('High end of the scale', 0, '150');
  await asked().toEqual(['PlotRequestChangeRange 0 0 150']);
  // Upside down
  await edit('High end of the scale', 0, '-5');
  expect(cells(1)).toContain('150.00');

  await page.getByTitle('Change colour').first().click();
  await page.getByTitle('#45a8ea').click();
  await asked().toEqual(['PlotRequestChangeColor 0 15378501']);

  model.traces.select(1);
  await page.getByTitle('Show plot').nth(1).click();
  expect([model.traces.anyTraceSelected, row(1).visible(), cells(2).includes('PIC204')]).toEqual([
    false,
    false,
    true,
  ]);
  await asked().toContain('PlotRequestChangeEnabled 1 0');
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

test('keeps its rows while the plots stay the same in number', async () => {
  const { legend, model } = await start();
  const rows = legend.legendTraces();
  const { FirstTrace, LastTrace, Valid, Enabled, PointAndParamReadOnly } = TraceFlagEnum;
  const series = (count: number) => {
    for (let id = 0; id < count; id++) {
      const position = (id === 0 ? FirstTrace : 0) | (id === count - 1 ? LastTrace : 0);
      model.setTraceData(
        plotRecord(id, {
          traceFlags: Valid | Enabled | PointAndParamReadOnly | position,
          traceName: `LI${id}`,
        }),
      );
    }
  };
  series(3);
  expect(legend.legendTraces()).toBe(rows);
  expect(document.querySelectorAll('td.point:not(.editable)')).toHaveLength(3);
  series(32);
  expect(legend.legendTraces().map(({ rowNr }) => rowNr)).toEqual(
    Array.from({ length: 32 }, (_, id) => id + 1),
  );
  const box = document.querySelector('.legend') as HTMLElement;
  box.scrollTop = 400;
  expect(box.scrollTop).toBe(400);
  const top = (selector: string) => document.querySelector(selector)?.getBoundingClientRect().top;
  expect(top('.legend th.point')).toBe(top('.legend'));
});
