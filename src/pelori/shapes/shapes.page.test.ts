import ko from 'knockout';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import type { InvokeCommandMessage } from '#pelori/commands/publishCommand.ts';
import { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import placeholders from '#pelori/elements/elementPlaceholders.html?raw';
import type { CellData } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { RowViewModel } from '#pelori/tables/RowViewModel.ts';
import '#pelori/app/sysEquipmentDark.css';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { systemShapes } from './systemShapes.ts';

const READ_ONLY = 0x2c0;

const COLUMN = { name: 'PV', label: 'Flow', helpSummary: 'Fan failed', helpDetails: 'Restart' };

type Cells = CellData | Record<string, CellData>;

/** A value with its quality. */
const value = (data: unknown, rest: object = {}, format: object = {}): CellData => ({
  source: {
    point: 'P1',
    param: 'PV',
    quality: READ_ONLY,
    presentationType: 0,
    value: { data } as object,
    ...rest,
  },
  format,
});
const text = (data: string): CellData => value(data, { presentationType: 12 });
const changed = (data: unknown): CellData => ({ source: { value: { data } as object } });

const STATES = { stateMapping: '0:good,1:fail' };
const STATUSES = { stateMapping: '0:failed,1:ok' };

beforeAll(() => {
  document.body.insertAdjacentHTML('beforeend', placeholders);
  performance.setResourceTimingBufferSize(5000);
  BindingsRegistry.register();
  new ServerDataDouble({
    getEnumValues: (_parameters, onComplete) =>
      onComplete?.([{ values: ['Manual', 'Automatic'].map((text, ordinal) => ({ text, ordinal })) }]),
  });
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
});
afterEach(() => {
  for (const element of document.querySelectorAll('.row')) ko.removeNode(element);
});

const load = (...names: string[]) =>
  new Promise<boolean>((resolve) => ShapeRegistry.loadShapes(names, resolve));

/** Draws the element in a row of a table; what is called takes an update of its cell. */
async function draw(
  elementType: string,
): Promise<{ element: HTMLElement; update(cell: Cells, isComplete?: boolean): void }> {
  await load(elementType);
  const columnDefinition = [new ColumnDefinition({ ...COLUMN, elementType })];
  const row = new RowViewModel(columnDefinition);
  const element = document.createElement('div');
  element.className = 'row';
  element.innerHTML =
    '<!-- ko foreach: rows --><p data-bind="foreach: cellViewModels"><span data-bind="template: VIEW_TEMPLATE_NAME"></span></p><!-- /ko -->';
  document.body.append(element);
  ko.applyBindings({ columnDefinition, rows: [row] }, element);
  return { element, update: (cell, isComplete) => row.onDataUpdate({ cells: [cell] }, isComplete) };
}

/** What an operator reads: texts, fields, the names of icons and the files of pictures. */
function read(node: Node): string[] {
  if (node instanceof Text) return [node.data.trim()];
  if (!(node instanceof Element) || !node.checkVisibility({ visibilityProperty: true })) return [];
  if (node instanceof HTMLInputElement)
    return [node.type === 'checkbox' ? `[${node.checked}]` : `[${node.value}]`];
  if (node instanceof HTMLSelectElement) return [`[${node.selectedOptions[0]?.text}]`];
  if (node instanceof HTMLImageElement) return [`<${node.src.split('/').pop()}>`];
  if (node instanceof SVGElement) return node.ariaHidden === 'true' ? [] : [`<${node.ariaLabel}>`];
  if (node.localName === 'zk-led') return [node.classList.contains('on') ? '<lit>' : '<dark>'];
  return [...node.childNodes].flatMap(read);
}

const seen = (element: HTMLElement) => expect.poll(() => read(element).filter(Boolean).join(' '));

/** What a first, complete cell shows, and what a partial one makes of it. */
const SHAPES: [type: string, cell: Cells, shown: string, update: Cells, then: string][] = [
  ['alphanumeric', value(12.345), '12.35', changed(0), '0.00'],
  ['keyalphanumeric', value(12.345), '12.35', changed(0), '0.00'],
  [
    'alphaalpha',
    { primary: value(1), secondary: value(2) },
    '1.00 2.00',
    { secondary: changed(3) },
    '1.00 3.00',
  ],
  ['alphaalpharow', { label: text('Fan'), value: value(1) }, 'Fan 1.00', { value: changed(2) }, 'Fan 2.00'],
  ['slimbannervalue', value(1, { units: 'kPa' }), 'Flow (kPa) 1.00', changed(2), 'Flow (kPa) 2.00'],
  [
    'bannerdescription',
    { title: text('Fan'), description: text('Cools') },
    'Fan Cools',
    { title: changed('') },
    'Cools',
  ],
  [
    'pointsummary',
    { title: text('Fan'), description: text('Cools'), primaryvalue: value(1, {}, { label: 'Speed' }) },
    'Fan Cools Speed 1.00',
    { primaryvalue: changed(2) },
    'Fan Cools Speed 2.00',
  ],
  ['checkbox', value('true'), '[true]', changed(0), '[false]'],
  [
    'chkchk',
    { linka: value(1), linkb: value(0), linkaimpl: value(1), linkbimpl: value('true') },
    '[true] [false]',
    { linkaimpl: changed('false'), linkb: changed(1) },
    '[true]',
  ],
  [
    'alphacheckboxrow',
    { label: text('Fan'), value: value(1) },
    'Fan [true]',
    { value: changed(0) },
    'Fan [false]',
  ],
  ['combobox', value(1), '[Automatic]', changed(0), '[Manual]'],
  ['pushbutton', value(1), '...', { format: { label: 'Reset' } }, 'Reset'],
  [
    'alarmicon',
    value(1, { mostImportantAlarm: 0x630 }),
    '<urgent alarm, acknowledged>',
    value(1, { mostImportantAlarm: 0 }),
    '',
  ],
  [
    'alarmcount',
    { urgentCount: value(3), highCount: value(0), lowCount: value(12) },
    '<urgent alarm, not acknowledged> 3 <high alarm, not acknowledged> 0 <low alarm, not acknowledged> 12',
    { highCount: changed(1) },
    '<urgent alarm, not acknowledged> 3 <high alarm, not acknowledged> 1 <low alarm, not acknowledged> 12',
  ],
  [
    'alarmdescription',
    value(1, { mostImportantAlarm: 0x630 }),
    '1.00 <urgent alarm, acknowledged>',
    changed(2),
    '2.00 <urgent alarm, acknowledged>',
  ],
  [
    'alarmdualdescription',
    { description1: value(1, { mostImportantAlarm: 0x630 }), description2: value(2) },
    '1.00 2.00 <urgent alarm, acknowledged>',
    { description2: changed(3) },
    '1.00 3.00 <urgent alarm, acknowledged>',
  ],
  ['led', { led: value(2), almenable: value(1) }, '<lit>', { led: changed(0) }, '<dark>'],
  [
    'alphaled',
    { alpha: value(5), led: value(128), almenable: value(1) },
    '5.00 <lit>',
    { led: changed(0) },
    '5.00 <dark>',
  ],
  ['alphalegend', value(5, {}, { styleClass: 'sp' }), '5.00 <dark>', changed(6), '6.00 <dark>'],
  ['stateicon', value(1, {}, STATES), '<fail.svg>', changed(0), '<good.svg>'],
  [
    'alphastateicon',
    { alpha: value(5), stateicon: value(0, {}, STATES) },
    '5.00 <good.svg>',
    { stateicon: changed(7) },
    '5.00',
  ],
  [
    'statemessage',
    {
      stateicon: value(1, {}, STATES),
      title: text('Fan'),
      line1: text('Stopped'),
      line2: text('Check it'),
      messagestate: value(1, {}, STATES),
    },
    '<fail.svg> Fan Stopped Check it',
    { line1: changed('Tripped') },
    '<fail.svg> Fan Tripped Check it',
  ],
  [
    'stsststxt',
    {
      linka: value(1, {}, STATUSES),
      linkb: value(0, {}, STATUSES),
      aggregate: value(2, { value: { data: 2, text: 'Running' } }),
    },
    '<OK> <failed> Running',
    { aggregate: { source: { value: { data: 3, text: '' } } } },
    '<OK> <failed> 3',
  ],
  [
    'faulthelp',
    value(1, {}, STATES),
    'Flow <fail.svg> Fan failed Show remediation steps',
    changed('0'),
    'Flow <good.svg>',
  ],
  [
    'image',
    value(1, {}, { icon: 'map-pin.png' }),
    '<map-pin.png>',
    { format: { icon: 'unpinned.png' } },
    '<unpinned.png>',
  ],
  [
    'datetime',
    { dateTime: value(0), preset: value(1, {}, { stateMapping: '1:Now' }) },
    'Now',
    { preset: changed(0) },
    'Jan 1, 1970 1:00 AM',
  ],
  [
    'bannervalue',
    { bar: value(1), arrow: value(2), alpha: value(3) },
    'Flow 3.00',
    { alpha: changed(4) },
    'Flow 4.00',
  ],
  ['bulletchart', { value: value(1) }, '1.00', { value: changed(2) }, '2.00'],
  ['stackedbarchart', { alpha: value(3), value1: value(1) }, '3.00', { alpha: changed(4) }, '4.00'],
  [
    'faceplateindicator',
    { pv: value(5, { units: 'kPa', rangeLow: { data: 0 }, rangeHigh: { data: 10 } }) },
    '0 kPa 10',
    { pv: { source: { rangeHigh: { data: 20 } } } },
    '0 kPa 20',
  ],
  [
    'powermonitor',
    { meter1power: value(5), meter2power: value(-3), sitepower: value(0), sitename: text('Mill') },
    'Meter 1 - Utility 5.00 Meter 2 - BESS -3.00 Mill 0.00',
    { sitepower: changed(2) },
    'Meter 1 - Utility 5.00 Meter 2 - BESS -3.00 Mill 2.00',
  ],
  [
    'indaltnd',
    { bar: value(1), arrow: value(2), alpha: value(3, { units: 'kPa' }), plot1: value(1) },
    '3.00 kPa <No history>',
    { alpha: changed(4) },
    '4.00 kPa <No history>',
  ],
  [
    'extCheckedAlpha',
    { check: value(1), alpha: value(2) },
    '[true] 2.00',
    { check: changed(0) },
    '[false] 2.00',
  ],
  ['extLed', text('OK'), '<led_green.svg> OK', changed('ok'), '<led_black.svg> ok'],
  ['link', text('Pump 1'), 'Pump 1', changed('Pump 2'), 'Pump 2'],
  ['title', text('Pump 1'), 'Pump 1', changed('Pump 2'), 'Pump 2'],
  ['url', text('/manuals/flow.htm'), 'Flow', changed(''), ''],
  ['location', text('North'), '<map-pin.png> North', changed('South'), '<map-pin.png> South'],
  [
    'titlelocation',
    { title: text('Pump 1'), location: text('North') },
    'Pump 1 <map-pin.png> North',
    { location: changed('South') },
    'Pump 1 <map-pin.png> South',
  ],
];

test.each(SHAPES)('%s shows its values and what changes in them', async (type, cell, shown, update, then) => {
  const shape = await draw(type);
  shape.update(cell, true);
  await seen(shape.element).toBe(shown);
  shape.update(update);
  await seen(shape.element).toBe(then);
});

const QUALITIES = {
  ok: READ_ONLY,
  offscan: 0x21c,
  badvalue: 0x20c,
  configerr: 0x204,
  bad: 0x208,
  hidden: 0x1c0,
};

test.each(Object.entries(QUALITIES))('every value tells that its quality is %s', async (state, quality) => {
  for (const [type, cell] of SHAPES) {
    const { element, update } = await draw(type);
    update(
      JSON.parse(JSON.stringify(cell), (name, field) => (name === 'quality' ? quality : field)),
      true,
    );
    const values = [...element.querySelectorAll('zk-alpha, zk-checkbox, zk-combobox, zk-led')];
    await expect
      .poll(() => values.filter(({ classList }) => !classList.contains(`quality-${state}`)), {
        message: type,
      })
      .toEqual([]);
  }
});

test('in a list, an alarm keeps a place only for a value that there is, or should be', async () => {
  const { element, update } = await draw('alarmdescription');
  element.classList.add('parameterList');
  const hasPlace = () => element.querySelector('.alarmvalue')?.checkVisibility();
  update({ source: { quality: READ_ONLY, mostImportantAlarm: 0x630 } }, true);
  await expect.poll(hasPlace).toBe(false);
  update({ source: { quality: QUALITIES.badvalue } });
  await expect.poll(hasPlace).toBe(true);
  update(value(0));
  await seen(element).toContain('0.00');
});

const FAILED = { quality: QUALITIES.badvalue };
const HIDDEN = { quality: QUALITIES.hidden };

test.each<[what: string, type: string, cell: Cells, shown: string]>([
  [
    'a 0 that is a failed reading',
    'alarmdualdescription',
    { description1: value(0, FAILED), description2: value(0, FAILED) },
    '0.00 0.00',
  ],
  ['no help for a fault that nobody may see', 'faulthelp', value(1, HIDDEN, STATES), 'Flow'],
  [
    'the scale of its bar',
    'faceplateindicator',
    { pv: value(5, { rangeLow: { data: 0 }, rangeHigh: { data: 10 } }, { visibleRangeLow: 4 }) },
    '4 10',
  ],
])('%s shows in %s', async (_what, type, cell, shown) => {
  const { element, update } = await draw(type);
  update(cell, true);
  await seen(element).toBe(shown);
});

const SWITCHES = { linka: value(1), linkb: value(1), linkaimpl: value(1), linkbimpl: value(1) };

test.each<[type: string, both: Record<string, CellData>, without: Record<string, CellData | undefined>]>([
  ['alphaalpha', { primary: value(1), secondary: value(2) }, { primary: undefined }],
  ['alarmdualdescription', { description1: value(1), description2: value(2) }, { description1: value(0) }],
  ['chkchk', SWITCHES, { linkaimpl: value(0) }],
  ['chkchk', SWITCHES, { linka: undefined }],
])('the second value of %s never stands for the first', async (type, both, without) => {
  const { element, update } = await draw(type);
  const places = () =>
    [...element.querySelectorAll('zk-alpha .read-only-container, zk-checkbox label')]
      .filter((shown) => shown.checkVisibility({ visibilityProperty: true }))
      .map((shown) => shown.getBoundingClientRect());
  update(both, true);
  await expect.poll(() => places().length).toBe(2);
  const [first] = places() as [DOMRect];
  update({ ...both, ...without } as Cells, true);
  await expect.poll(() => places().length).toBe(1);
  const [left] = places() as [DOMRect];
  expect(left.x >= first.right || left.y > first.y).toBe(true);
});

test('the sign of a count goes out with the last alarm', async () => {
  const { element, update } = await draw('alarmcount');
  const isLit = () => element.querySelector('use')?.classList.contains('blinkon');
  update({ urgentCount: value(1) }, true);
  await expect.poll(() => element.querySelector('.urgent')).not.toBeNull();
  document.dispatchEvent(new CustomEvent('BlinkEvent', { detail: true }));
  await expect.poll(isLit).toBe(true);
  update({ urgentCount: changed(0) });
  await expect.poll(isLit).toBe(false);
});

test('the frame of a message stands for a state only while that is known', async () => {
  const { element, update } = await draw('statemessage');
  const frame = element.querySelector('.kyvStateMessage') as HTMLElement;
  const look = () => frame.checkVisibility() && getComputedStyle(frame).borderTopStyle;
  update({ messagestate: value(0, {}, STATES) }, true);
  expect(look()).toBe('solid');
  update({ messagestate: { source: { quality: QUALITIES.offscan } } });
  expect(look()).toBe('dashed');
  update({ messagestate: { source: HIDDEN } });
  expect(look()).toBe(false);
});

test('a lamp goes with its value', async () => {
  const { element, update } = await draw('extLed');
  const isLit = () => element.querySelector('img')?.checkVisibility({ visibilityProperty: true });
  update(text('OK'), true);
  expect(isLit()).toBe(true);
  update({ source: { quality: QUALITIES.hidden } });
  expect(isLit()).toBe(false);
});

test.each<[type: string, names: string[], selector: string]>([
  ['alphaalpha', ['primary', 'secondary'], 'zk-alpha'],
  ['powermonitor', ['meter1power', 'meter2power', 'sitename', 'sitepower'], 'zk-alpha'],
  ['indaltnd', ['arrow', 'alpha'], '.dualIndicator > div, zk-alpha'],
])('each value of %s leads to its own history', async (type, names, selector) => {
  const { element, update } = await draw(type);
  update(Object.fromEntries(names.map((name) => [name, value(1, { param: name })])), true);
  ko.applyBindingAccessorsToNode(element, { kyvItemDetailParent: () => true }, {});
  const opened: unknown[] = [];
  const subscription = bus.subscribe(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, (message) => {
    opened.push((message as InvokeCommandMessage).command);
  });
  for (const shown of element.querySelectorAll<HTMLElement>(selector)) shown.click();
  subscription.dispose();
  expect(opened).toMatchObject(names.map((param) => ({ context: { point: 'P1', param } })));
});

const OTHER = { point: 'P2' };
test.each<[what: string, type: string, cell: Cells, next: Cells, selector: string]>([
  [
    'colours',
    'alphaalpha',
    { primary: value(5, {}, { colorBreakpoints: '0-9:#ff0000' }) },
    { primary: value(5, OTHER) },
    '.read-only-container',
  ],
  [
    'decimals',
    'alphanumeric',
    value(5, {}, { numericDisplayFormat: '%.4f' }),
    value(5, OTHER, { numericDisplayFormat: '%g' }),
    'zk-alpha',
  ],
  [
    'frame',
    'statemessage',
    { messagestate: value(1, {}, STATES) },
    { messagestate: value(1, OTHER) },
    '.kyvStateMessage',
  ],
  [
    'origin',
    'stackedbarchart',
    { value1: value(50, { rangeLow: { data: 0 }, rangeHigh: { data: 100 } }, { rangeOrigin: 20 }) },
    { value1: value(50, { ...OTHER, rangeLow: { data: 0 }, rangeHigh: { data: 100 } }) },
    '.indicatorContainer',
  ],
])('a reused cell keeps nothing of the point before: %s', async (_what, type, cell, next, selector) => {
  const look = async ({ element }: { element: HTMLElement }) => {
    await new Promise((resolve) => setTimeout(resolve));
    const part = element.querySelector(selector) as HTMLElement;
    const [{ color }, { left, width }] = [part, part.querySelector('.indicatorBarFillDiv') ?? part].map(
      (shown) => getComputedStyle(shown),
    ) as [CSSStyleDeclaration, CSSStyleDeclaration];
    return [part.dataset.messagestate, part.textContent, color, left, width];
  };
  const [fresh, reused] = [await draw(type), await draw(type)];
  fresh.update(next, true);
  reused.update(cell, true);
  expect(await look(reused)).not.toEqual(await look(fresh));
  reused.update(next, true);
  expect(await look(reused)).toEqual(await look(fresh));
});

test.each([
  ['/manuals/flow.htm', '/manuals/flow.htm'],
  ['javascript:alert(1)', null],
])('a point that holds %s links to %s', async (address, target) => {
  const { element, update } = await draw('url');
  update(text(address), true);
  await expect.poll(() => element.querySelector('a')?.getAttribute('href')).toBe(target);
});

test('the script of a shape is read when a display first needs it, and once', async () => {
  const names = SHAPES.map(([type]) => type);
  await Promise.all([load(...names), load(...names.map((name) => name.toUpperCase()))]);
  const read = performance
    .getEntriesByType('resource')
    .map(({ name }) => /shapes\/(\w+)\/main/.exec(name)?.[1]);
  // The last two are only read as parts of others.
  expect(read.filter(Boolean).sort()).toEqual([...names, 'dualindicator', 'sparkline'].sort());
});

test('an element that no shape draws says so in its place', async () => {
  const { element, update } = await draw('flowmeter3d');
  update(value(1), true);
  await seen(element).toBe('---');
});
