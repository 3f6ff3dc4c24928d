import ko from 'knockout';
import { afterEach, expect, test } from 'vitest';
import { BindingsRegistry } from '#pelori/bindings/BindingsRegistry.ts';
import { ServerDataDouble } from '#pelori/ServerDataDouble.ts';
import { ShapeRegistry } from '#pelori/ShapeRegistry.ts';
import { CellViewModelSelector } from '#pelori/viewmodels/CellViewModelSelector.ts';
import type { CellData } from '#pelori/viewmodels/PointParamViewModel.ts';
import { ShapeLoader } from './ShapeLoader.ts';
import { systemShapes } from './systemShapes.ts';
import '#pelori/styles/sysEquipmentDark.css';

const SENSOR_FAILURE = 0x210;
const root = document.body.appendChild(document.createElement('main'));

BindingsRegistry.register();
ShapeRegistry.loader = new ShapeLoader(systemShapes);
afterEach(() => {
  ko.cleanNode(root);
  root.replaceChildren();
});

const value = (data: unknown, quality = 0x2c0): CellData => ({
  source: {
    point: 'P1',
    param: 'PV',
    quality,
    value: { data } as object,
    rangeLow: { data: 0 },
    rangeHigh: { data: 100 },
  },
});

async function draw(elementType: string, cells: Record<string, CellData>): Promise<void> {
  new ServerDataDouble();
  await new Promise<unknown>((resolve) => ShapeRegistry.loadShapes([elementType], resolve));
  const viewModel = CellViewModelSelector.createViewModel(elementType, { label: 'Flow' });
  viewModel.onDataUpdate(cells, null, true);
  root.innerHTML = '<!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko -->';
  ko.applyBindings(viewModel, root);
}

const all = (selector: string) => [...root.querySelectorAll(selector)];
/** Crosses in sight and hollow arrows. */
const marks = () => [
  all('.kyvCross').filter((cross) => cross.checkVisibility()).length,
  all('svg.isBad').filter((arrow) => arrow.checkVisibility()).length,
];

const BULLET = ['value', 'target', 'expected', 'lowLimit', 'highLimit', 'alarm'];

test.each([
  { type: 'dualindicator', names: ['bar', 'arrow'], marked: [1, 1] },
  { type: 'bulletchart', names: BULLET, marked: [1, 1] },
  { type: 'bulletchart', names: ['value'], marked: [1, 0] },
  { type: 'stackedbarchart', names: ['alpha', 'value1', 'value2'], marked: [1, 0] },
  { type: 'faceplateindicator', names: ['sp', 'pv', 'op'], marked: [2, 1] },
])('$type with $names tells bad and missing values from good ones', async ({ type, names, marked }) => {
  const cells = (cell: CellData) => Object.fromEntries(names.map((name) => [name, cell]));
  await draw(type, cells(value(50)));
  expect(marks()).toEqual([0, 0]);
  await draw(type, cells(value(50, SENSOR_FAILURE)));
  expect(marks()).toEqual(marked);
  await draw(type, cells(value(null)));
  expect(marks()).toEqual(marked);
});

test('a bullet chart shows what is configured, and its limits from the low one to the high one', async () => {
  await draw('bulletchart', { value: value(90), lowLimit: value(20), highLimit: value(80) });
  expect(all('.kyv\\.indicator\\.bar').map(({ classList }) => classList[3])).toEqual(['value', 'limits']);
  expect(root.querySelector('.value.high')).not.toBeNull();
  const { left, width } = (root.querySelector('.limits > .indicatorBarFillDiv') as HTMLElement).style;
  expect([left, width]).toEqual(['20%', '60%']);
});

test('a donut has a total only while all its values are good', async () => {
  const total = () => root.querySelector('.donut-value-text')?.checkVisibility();
  for (const [cell, shown] of [
    [value(5), true],
    [value(5, SENSOR_FAILURE), false],
    [value(null), false],
  ] as const) {
    await draw('donut', { value1: value(10), value3: cell });
    await expect.poll(total).toBe(shown);
    expect(all('.kpi-row').length).toBe(2);
  }
});

test('power flows only along active connectors', async () => {
  await draw('powermonitor', { meter1power: value(5), meter2power: value(-3), sitepower: value(0) });
  expect(all('.active').map(({ classList }) => classList[classList.length - 2])).toEqual([
    'meter-1-meter-2-connector',
    'meter-1-meter-2-connector',
    'meter-1-meter-2-indicators',
    'meter-1-node',
    'meter-2-node',
  ]);
});
