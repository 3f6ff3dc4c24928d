import ko from 'knockout';
import { afterEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { type DirectDataSubscription, GenericDataProvider } from '#pelori/data/GenericDataProvider.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import type { CellData } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { systemShapes } from './systemShapes.ts';
import '#pelori/app/sysEquipmentDark.css';

const SENSOR_FAILURE = 0x210;
const root = document.body.appendChild(document.createElement('main'));

BindingsRegistry.register();
ShapeRegistry.loader = new ShapeLoader(systemShapes);
afterEach(() => {
  ko.cleanNode(root);
  root.replaceChildren();
  vi.restoreAllMocks();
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
  ko.cleanNode(root);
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

test.each([
  { type: 'dualindicator', names: ['bar', 'arrow'] },
  { type: 'faceplateindicator', names: ['sp', 'pv', 'op'] },
  { type: 'indaltnd', names: ['bar', 'arrow', 'alpha', 'plot1'] },
  { type: 'stsststxt', names: ['linka', 'linkb', 'aggregate'] },
])('nothing of a $type is cut off in a narrow cell', async ({ type, names }) => {
  const cell = value(79);
  if (cell.source) cell.source.value = { data: 79, text: 'Travelling to open' } as object;
  await draw(type, Object.fromEntries(names.map((name) => [name, cell])));
  root.style.width = '5rem';
  const [end = 0, ...ends] = [root, ...all('div')].map((part) => part.getBoundingClientRect().right);
  root.style.width = '';
  expect(Math.max(...ends)).toBeLessThanOrEqual(end);
});

test('an arrow at the end of its range is pressed as a whole', async () => {
  await draw('dualindicator', { bar: value(50), arrow: value(0) });
  const arrow = root.querySelector('path') as Element;
  const { left, top, width } = arrow.getBoundingClientRect();
  const pressed = [0.3, 0.7].map((part) => document.elementFromPoint(left + part * width, top + 2));
  expect(pressed).toEqual([arrow, arrow]);
});

test.each([
  { type: 'bulletchart', names: BULLET },
  { type: 'stackedbarchart', names: ['alpha', 'value1', 'value2'] },
])('the bar of a $type goes below a number that takes the whole width', async ({ type, names }) => {
  await draw(type, Object.fromEntries(names.map((name) => [name, value(1234567.8)])));
  // As in a table
  root.style.cssText = 'width: 5rem; overflow-wrap: anywhere';
  const width = root.querySelector('.flexible')?.clientWidth;
  const text = document.createRange();
  text.selectNodeContents(root.querySelector('.value') as Element);
  const room = root.getBoundingClientRect().right - text.getBoundingClientRect().right;
  root.style.cssText = '';
  expect(width).toBeGreaterThan(40);
  expect(room, 'for its last digit').toBeGreaterThanOrEqual(0);
});

test('a bullet chart shows what is configured, and its limits from the low one to the high one', async () => {
  await draw('bulletchart', { value: value(90), lowLimit: value(20), highLimit: value(80) });
  expect(all('.kyv\\.indicator\\.bar').map(({ classList }) => classList[3])).toEqual(['value', 'limits']);
  expect(root.querySelector('.value.high')).not.toBeNull();
  const limits = root.querySelector<HTMLElement>('.limits > .indicatorBarFillDiv');
  expect(limits?.style).toMatchObject({ left: '20%', width: '60%' });
});

test('a donut has a total only while it has values and all are good', async () => {
  const total = () => [
    root.querySelector('.donut-value-text')?.checkVisibility(),
    root.querySelector('zk-donut')?.ariaHidden !== 'true',
  ];
  for (const [cells, shown] of [
    [{ value1: value(10), value3: value(5) }, true],
    [{ value1: value(10), value3: value(5, SENSOR_FAILURE) }, false],
    [{ value1: value(10), value3: value(null) }, false],
    [{}, false],
  ] as const) {
    await draw('donut', cells);
    await expect.poll(total).toEqual([shown, shown]);
    expect(all('.kpi-row').length).toBe(Object.keys(cells).length);
  }
});

test('in a card, a donut names its column once for all of its values', async () => {
  await draw('donut', { value1: value(10), value2: value(5) });
  root.className = 'cardBody';
  const names = all('.label').filter((name) => name.checkVisibility());
  root.className = '';
  expect(names.map(({ textContent }) => textContent)).toEqual(['Flow']);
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
  await draw('powermonitor', { meter1power: value(5, SENSOR_FAILURE), meter2power: value(-3) });
  expect(all('.active').map(({ className }) => className)).toEqual(['node meter-2-node active']);
});

test('a trend leaves a gap where its history is bad, and one without a history says so', async () => {
  vi.spyOn(GenericDataProvider, 'subscribe').mockImplementation((subscriptions) => {
    for (const { parameterIndex, dataType, onDataUpdate } of subscriptions as DirectDataSubscription[]) {
      const offset = Number(parameterIndex);
      const isNumber = dataType === GenericDataProvider.dataTypes.numeric;
      const data = isNumber ? offset * 10 : new Date(2026, 6, 1, 10, -offset);
      const quality = offset === 3 ? SENSOR_FAILURE : 0x2c0;
      onDataUpdate({ source: { value: { data }, rangeLow: {}, rangeHigh: {}, quality } });
    }
  });
  const plot = { ...value(1), format: { parameterOffset: 1, parameterOffsetCount: 5 } };
  await draw('minitrend', { plot1: plot });
  const texts = () => all('text').map(({ textContent }) => textContent);
  await expect.poll(texts).toEqual(['50', '10', '9:55 AM', '9:59 AM']);
  // Newest last, from the highest value to the lowest.
  expect(all('.plots > path')[0]?.getAttribute('d')).toBe('M0,0L56.25,31.25M168.75,93.75L225,125');
  await draw('minitrend', { plot1: value(1) });
  expect(texts()).toEqual(['No history']);
});
