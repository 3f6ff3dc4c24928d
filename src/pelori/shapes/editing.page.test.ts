import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { DataTypes } from '#core/utils/DataTypes.ts';
import { MobileHostDouble } from '#hosts/mobile/MobileHostDouble.ts';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { GenericDataWriter } from '#pelori/data/GenericDataWriter.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { type CellData, PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import type { PointValue } from '#pelori/elements/PropertyGroup.ts';
import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { systemShapes } from './systemShapes.ts';

const READ_WRITE = 0x3c0;
const ACCESS_DENIED = 4;

let server: ServerDataDouble;
/** The templates of the shapes lie in the body. */
const root = document.body.appendChild(document.createElement('main'));

ShapeRegistry.loader = new ShapeLoader(systemShapes);
BindingsRegistry.register();
GenericDataWriter.initialise();

beforeEach(() => {
  server = new ServerDataDouble();
});
afterEach(() => {
  ko.cleanNode(root);
  root.replaceChildren();
  vi.restoreAllMocks();
  // The next press isn't the second half of the last one.
  document.body.dispatchEvent(new MouseEvent('click', { detail: 1, clientX: -100 }));
});

const find = (selector: string) => root.querySelector(selector) as HTMLInputElement;
const shown = (selector = '.value') => find(selector).textContent;
/** What the operator reads, and what the field holds for the next edit. */
const look = () => ({ value: shown(), field: find('input').value });
const settled = () => new Promise((resolve) => setTimeout(resolve));
/** By then, everybody has seen what others have changed. */
const seen = () => new Promise((resolve) => setTimeout(resolve, 400));

function cellOf({ source, ...others }: CellData): CellData {
  return { source: { point: 'PUMP', param: 'SP', quality: READ_WRITE, ...source }, ...others };
}

async function show(elementType: string, cell: CellData): Promise<PointParamViewModel> {
  await new Promise<unknown>((resolve) => {
    CellViewModelSelector.ensureElementTypesAvailable([elementType], resolve);
  });
  const column = { label: 'Speed', units: 'rpm' };
  const viewModel = CellViewModelSelector.createViewModel(elementType, column) as PointParamViewModel;
  viewModel.onDataUpdate(cellOf(cell), null, true);
  ko.cleanNode(root);
  root.innerHTML = '<!-- ko template: VIEW_TEMPLATE_NAME --><!-- /ko -->';
  ko.applyBindings(viewModel, root);
  await settled();
  server.takeRequests();
  return viewModel;
}

async function type(text: string): Promise<void> {
  await userEvent.clear(find('input'));
  await userEvent.type(find('input'), `${text}{Enter}`);
  await settled();
}

const REAL = { value: { data: 5, type: 'real4' }, presentationType: DataTypes.PRESENTATION_TYPE_NUMERIC };
const NAME = {
  value: { data: 'Ann', type: 'string' },
  presentationType: DataTypes.PRESENTATION_TYPE_TEXT,
};
const STATE = {
  value: { data: 1, type: 'int2', text: 'Open' },
  presentationType: DataTypes.PRESENTATION_TYPE_STATE_DESCRIPTOR,
};

test.each([
  { source: REAL, typed: '7.5', written: 7.5, at: '7.50' },
  { source: REAL, typed: '0', written: 0, at: '0.00' },
  { source: REAL, typed: 'fast', written: 'fast', at: 'fast' },
  { source: NAME, typed: 'Bob', written: 'Bob', at: 'Bob' },
  { source: NAME, typed: ' ', written: ' ', at: ' ' },
  { source: STATE, typed: 'Closed', written: 'Closed', at: 'Closed' },
])('$typed is shown and written at once', async (row) => {
  const { source, typed, written } = row;
  await show('alphanumeric', { source });
  await type(typed);
  expect(shown()).toBe(row.at);
  expect(server.takeRequests()).toEqual([
    ['writePointData', 'PUMP', 'SP', written, source.value.type, 'Speed', typed, 'rpm'],
  ]);
});

test.each([REAL, NAME, STATE])('the old value returns after a refusal: $value.data', async (source) => {
  await show('alphanumeric', { source });
  const before = shown();
  for (const typed of ['17', '17', 'Closed']) {
    await type(typed);
    server.replyTo('writePointData')({ status: ACCESS_DENIED });
    await settled();
    expect(look()).toEqual({ value: before, field: before });
  }
  // Also when the answer comes before the write has returned, as for a value that its type can't hold.
  ServerDataProvider.proxy().writePointData = (...args) => args[7]?.({ status: ACCESS_DENIED });
  await type('Closed');
  expect(look()).toEqual({ value: before, field: before });
});

test.each([
  { name: 'a number', source: REAL, before: '5.00' },
  { name: 'a state', source: STATE, before: 'Open' },
  {
    name: 'a number that is shown as text',
    source: { ...REAL, presentationType: DataTypes.PRESENTATION_TYPE_TEXT },
    before: '5',
  },
])('a blank never becomes $name', async ({ source, before }) => {
  await show('alphanumeric', { source });
  for (const blank of ['', '  ']) {
    await type(blank);
    expect(server.takeRequests()).toEqual([]);
    expect(look()).toEqual({ value: before, field: before });
  }
});

test('an entry that is refused gives way to the one before it, which is still on its way', async () => {
  await show('alphanumeric', { source: STATE });
  for (const [typed, status] of Object.entries({ 2: 0, 3: ACCESS_DENIED })) {
    await type(typed);
    server.replyTo('writePointData')({ status });
    await settled();
    expect(shown()).toBe('2');
  }
});

test.each(['{"a":1}', 'null', '[7]', '"12"', ' 5', 'A\nB'])(
  'the text %j is shown as it is, and written as it is when what was typed is taken back',
  async (data) => {
    await show('alphanumeric', { source: { ...NAME, value: { data, type: 'string' } } });
    expect(shown()).toBe(data);
    find('input').focus();
    await settled();
    await userEvent.keyboard('{End}x{Backspace}{Enter}');
    expect(server.takeRequests()[0]?.[3]).toBe(data);
  },
);

test('a text without a presentation type is a text, also when its type comes with a later value', async () => {
  const viewModel = await show('alphanumeric', { source: { value: { data: '7', type: 'int2' } } });
  expect(look()).toEqual({ value: '7.00', field: '7.00' });
  viewModel.onDataUpdate({ source: { value: { data: '007', type: 'string' } } });
  expect(look()).toEqual({ value: '007', field: '007' });
  await type('0042');
  expect(server.takeRequests()[0]?.slice(3, 5)).toEqual(['0042', 'string']);
  expect(shown()).toBe('0042');
});

test('a written value is marked until an update has it', async () => {
  const viewModel = await show('alphanumeric', { source: REAL });
  await type('7');
  expect(find('zk-alpha').ariaBusy).toBe('true');
  server.replyTo('writePointData')({ status: 0 });
  await settled();
  expect(find('zk-alpha').ariaBusy).toBe('true');
  viewModel.onDataUpdate({ source: { value: { data: 7, type: 'real4' } } });
  expect(shown()).toBe('7.00');
  expect(find('zk-alpha').ariaBusy).toBeNull();
});

test('a row that is shown again keeps no type of the row before', async () => {
  const viewModel = await show('alphanumeric', { source: REAL });
  viewModel.onDataUpdate(cellOf({ source: { value: { data: 1.239, type: 'real4' } } }), null, true);
  await settled();
  expect(shown()).toBe('1.24');
  await type('');
  expect(server.takeRequests()).toEqual([]);
});

test('what was typed for one pump never reaches another that took its row', async () => {
  const viewModel = await show('alphanumeric', { source: REAL });
  await userEvent.fill(find('input'), '9');
  viewModel.onDataUpdate(cellOf({ source: REAL }), null, true);
  await settled();
  expect(find('input').value).toBe('9');
  viewModel.onDataUpdate(cellOf({ source: { ...REAL, point: 'PUMP2' } }), null, true);
  expect(find('input').value).toBe('5.00');
  await userEvent.keyboard('{Enter}');
  await settled();
  expect(server.takeRequests()).toEqual([]);
  expect(look()).toEqual({ value: '5.00', field: '5.00' });
  await type('9');
  expect(server.takeRequests()).toHaveLength(1);
});

test.each([
  { data: 0, inverseLogic: false, written: 1, text: 'On' },
  { data: 0, inverseLogic: true, written: 1, text: 'Off' },
  { data: 'true', inverseLogic: false, written: 0, text: 'Off' },
])('a switch turns $data into $written, inverted: $inverseLogic', async (row) => {
  const { data, inverseLogic, written, text } = row;
  await show('checkbox', { source: { value: { data, type: 'int2' } }, format: { inverseLogic } });
  const wasOn = find('input').checked;
  expect(wasOn).toBe((data === 'true') !== inverseLogic);
  await userEvent.click(find('label'));
  await settled();
  expect(find('input').checked).toBe(!wasOn);
  expect(server.takeRequests()).toEqual([
    ['writePointData', 'PUMP', 'SP', written, 'int2', 'Speed', text, 'rpm'],
  ]);
});

test.each([null, Number.NaN, 'Bad'])('a switch whose value is %s is neither on nor off', async (data) => {
  await show('checkbox', { source: { value: { data }, quality: 0x2c0 }, format: { inverseLogic: true } });
  expect(find('input')).toMatchObject({ indeterminate: true, checked: false });
});

test('a switch goes back when the server refuses it', async () => {
  await show('checkbox', { source: { value: { data: 0, type: 'int2' } } });
  await userEvent.click(find('label'));
  server.replyTo('writePointData')({ status: ACCESS_DENIED });
  await settled();
  expect(find('input').checked).toBe(false);
});

test.each([
  { elementType: 'checkbox', pressed: 'label', detail: 1, writes: [1, 0] },
  { elementType: 'checkbox', pressed: 'input', detail: 0, writes: [1, 0] },
  { elementType: 'pushbutton', pressed: 'button', detail: 1, writes: [7, 7] },
  { elementType: 'pushbutton', pressed: 'button', detail: 0, writes: [7, 7] },
])('who presses what others have just changed writes nothing: $elementType, $detail', async (row) => {
  const { elementType, pressed, detail, writes } = row;
  const command = { action: 'Custom', customAction: 'WriteValue', value: 7 };
  const state = (data: number, point = 'PUMP') => cellOf({ source: { point, value: { data } }, command });
  const viewModel = await show(elementType, state(1));
  // By the test's own mouse and keys, a press may take longer than the surprise lasts.
  const press = () =>
    find(pressed).dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail }));
  const written = () => server.takeRequests().map(([, point, , value]) => `${point} ${value}`);
  viewModel.onDataUpdate(state(0, 'PUMP2'), null, true);
  await settled();
  press();
  expect(written()).toEqual([]);
  await seen();
  press();
  // One's own changes surprise nobody, also when they come back from the plant.
  server.replyTo('writePointData')({ status: 0 });
  viewModel.onDataUpdate(state(1, 'PUMP2'));
  press();
  expect(written()).toEqual(writes.map((value) => `PUMP2 ${value}`));
});

const MODES = [
  { ordinal: 0, text: 'Off' },
  { text: 'Spare -', ordinal: 1 },
  { ordinal: 2, text: 'Auto & fast' },
];

test('a choice is written as a number, and goes back when the server refuses it', async () => {
  const viewModel = await show('combobox', { source: { value: { data: 0, type: 'enumerated' } } });
  viewModel.source.text('Off');
  await settled();
  expect(server.takeRequests()).toEqual([['getEnumValues', [{ pointName: 'PUMP', parameterName: 'SP' }]]]);
  viewModel.source.text('OFF');
  await settled();
  server.replyTo('getEnumValues')([{ values: MODES }]);
  server.takeRequests();
  const list = root.querySelector('select') as HTMLSelectElement;
  expect([...list.options].map(({ text, value }) => [text, value])).toEqual([
    ['Off', '0'],
    ['Auto & fast', '2'],
  ]);
  expect(list.value).toBe('0');

  await userEvent.selectOptions(list, 'Auto & fast');
  expect(viewModel.source.value()).toBe('2');
  server.replyTo('writePointData')({ status: ACCESS_DENIED });
  expect(server.takeRequests()).toEqual([
    ['writePointData', 'PUMP', 'SP', '2', 'int2', 'Speed', 'Auto & fast', 'rpm'],
  ]);
  await settled();
  expect(list.value).toBe('0');

  // The row now shows another pump, whose first mode has another name.
  viewModel.onDataUpdate(
    cellOf({ source: { point: 'PUMP2', value: { data: 0, text: 'Idle' } } }),
    null,
    true,
  );
  await settled();
  expect(list.textContent).toBe('Idle');
  server.replyTo('getEnumValues')([{ values: [{ text: 'Standby' }] }]);
  expect(list.selectedOptions[0]?.text).toBe('Standby');
  expect(server.takeRequests()).toEqual([['getEnumValues', [{ pointName: 'PUMP2', parameterName: 'SP' }]]]);
  viewModel.onDataUpdate(cellOf({ source: { point: 'PUMP2', value: {} } }), null, true);
  await settled();
  expect(list.selectedIndex, 'without a value').toBe(-1);

  const showPump = (point: string) =>
    viewModel.onDataUpdate(cellOf({ source: { point, value: { data: 0, text: 'Idle' } } }), null, true);
  showPump('PUMP3');
  await settled();
  const answerLate = server.replyTo('getEnumValues');
  showPump('PUMP4');
  await settled();
  answerLate([{ values: [{ text: 'Flood' }] }]);
  expect(list.textContent, 'of the pump before').toBe('Idle');
});

test.each([
  { device: 'mouse', open: () => userEvent.click(find('select')) },
  { device: 'arrow key', open: () => userEvent.keyboard('{ArrowDown>5/}') },
  { device: 'Enter', open: () => userEvent.keyboard('{Enter>5/}') },
  { device: 'F4', open: () => userEvent.keyboard('{F4}') },
  { device: 'Alt and arrow key', open: () => userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}') },
])('a list whose choices were refused asks again and opens with them, by $device', async ({ open }) => {
  await show('combobox', { source: { value: { data: 0, text: 'Off', type: 'enumerated' } } });
  const list = root.querySelector('select') as HTMLSelectElement;
  const isOpen = () => list.matches(':open');
  list.focus();
  for (const refusal of [null, [{ values: [] }]]) {
    await open();
    await settled();
    server.replyTo('getEnumValues')(refusal);
    server.takeRequests();
  }
  await open();
  await settled();
  expect(server.calls.map(([request]) => request)).toEqual(['getEnumValues']);
  expect(isOpen()).toBe(false);
  server.replyTo('getEnumValues')([{ values: MODES }]);
  expect(isOpen()).toBe(true);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => server.takeRequests().at(-1)?.[3]).toBe('2');
});

test('a mode whose choices were not there at first shows a new state that comes without its text', async () => {
  const viewModel = await show('combobox', { source: { value: { data: 0, text: 'Off' } } });
  for (const { data, values } of [
    { data: 1, values: [] },
    { data: 2, values: MODES },
  ]) {
    viewModel.onDataUpdate({ source: { value: { data } } });
    await settled();
    server.replyTo('getEnumValues')([{ values }]);
    server.takeRequests();
  }
  expect(root.querySelector('select')?.selectedOptions[0]?.text).toBe('Auto & fast');
});

test('choices that come late leave the operator in the field to which they have gone on', async () => {
  await show('combobox', { source: { value: { data: 2, text: 'Auto', type: 'enumerated' } } });
  const field = root.appendChild(document.createElement('input'));
  await userEvent.click(find('select'));
  await userEvent.tab();
  server.replyTo('getEnumValues')([{ values: MODES }]);
  expect(document.activeElement).toBe(field);
  expect(find('select').matches(':open')).toBe(false);
});

test('a push button writes the value of its command, unless the value is read-only', async () => {
  const command = { action: 'Custom', customAction: 'WriteValue', value: 0 };
  const viewModel = await show('pushbutton', { source: { value: { data: 1, type: 'int2' } }, command });
  await userEvent.click(find('button'));
  expect(find('button').ariaBusy).toBe('true');
  server.replyTo('writePointData')({ status: 0 });
  expect(find('button').ariaBusy).toBeNull();
  expect(server.takeRequests()).toEqual([['writePointData', 'PUMP', 'SP', 0, 'int2', 'Speed', '', '']]);

  find('button').focus();
  await userEvent.keyboard('{ >}');
  viewModel.onDataUpdate(cellOf({ source: { point: 'PUMP3' }, command }), null, true);
  await userEvent.keyboard('{/ }{Enter}');
  expect(server.takeRequests(), 'what was meant for the pump before').toEqual([]);

  await seen();
  find('button').focus();
  await userEvent.keyboard('{Enter>5/}');
  expect(server.takeRequests(), 'with the key held down').toHaveLength(1);
  await userEvent.keyboard('{Enter}');
  const answer = server.replyTo('writePointData');
  viewModel.onDataUpdate(cellOf({ source: { point: 'PUMP2' }, command }), null, true);
  expect(find('button').ariaBusy, "in another pump's row").toBeNull();
  await seen();
  find('button').click();
  answer({ status: 0 });
  expect(find('button').ariaBusy).toBe('true');
  server.takeRequests();
  viewModel.source.quality(0x2c0);
  find('button').click();
  expect(server.takeRequests()).toEqual([]);
});

test('a live update writes the value and its text, and nothing else', async () => {
  const viewModel = await show('alphanumeric', { source: REAL });
  const observer = new MutationObserver(() => {});
  observer.observe(root, { attributes: true, subtree: true, characterData: true, childList: true });
  viewModel.onDataUpdate({ source: { value: { data: 6, type: 'real4' }, quality: READ_WRITE } });
  const changes = observer.takeRecords().map(({ attributeName, type }) => attributeName ?? type);
  observer.disconnect();
  expect(changes).toEqual(['value', 'characterData']);
});

test('the mobile host opens its keyboard for numbers', async () => {
  const host = new MobileHostDouble().install();
  for (const source of [NAME, { ...REAL, presentationType: null }]) {
    await show('alphanumeric', { source });
    await userEvent.click(find('input'));
    expect(server.takeRequests()).toEqual([]);
  }
  await show('alphanumeric', { source: REAL });
  await userEvent.click(find('input'));
  expect(server.takeRequests().at(-1)).toEqual(['setInputKeyboard', 1]);
  find('input').blur();
  expect(server.takeRequests()).toEqual([['setInputKeyboard', 0]]);
  await userEvent.click(find('input'));
  ko.cleanNode(root);
  root.replaceChildren();
  expect(server.takeRequests().at(-1), 'when the field goes with its row').toEqual(['setInputKeyboard', 0]);
  host.remove();
});

/** A site's own template, whose elements another shape brings. */
async function bindSite(viewModel: object, html: string): Promise<void> {
  await new Promise<unknown>((resolve) => {
    CellViewModelSelector.ensureElementTypesAvailable(['alphanumeric', 'checkbox', 'combobox'], resolve);
  });
  server = new ServerDataDouble({
    getEnumValues: (_parameters, onComplete) => onComplete?.([{ values: MODES }]),
  });
  root.innerHTML = html;
  ko.applyBindings(viewModel, root);
  await settled();
}

const EDITORS = [
  {
    binding: 'kyvAlphanumeric',
    tag: 'zk-alpha',
    serverType: 'real4',
    enter: () => type('2'),
    shown: () => find('input').value,
    old: '1.00',
    entry: [2, '2'],
    writtenType: 'real4',
  },
  {
    binding: 'kyvCheckbox',
    tag: 'zk-checkbox',
    serverType: 'boolean',
    enter: async () => {
      await seen();
      find('input').focus();
      return userEvent.keyboard(' ');
    },
    shown: () => find('input').checked,
    old: true,
    entry: [0, 'Off'],
    writtenType: 'boolean',
  },
  {
    binding: 'kyvCombobox',
    tag: 'zk-combobox',
    serverType: 'enumerated',
    enter: () => userEvent.selectOptions(find('select'), 'Auto & fast'),
    shown: () => find('select').value,
    old: '1',
    entry: ['2', 'Auto & fast'],
    writtenType: 'int2',
  },
];

/** As an engineer writes it who knows the names of the members, and nothing of ours. */
class SiteParameter {
  readonly source = {
    value: ko.observable<unknown>(1),
    text: ko.observable(null),
    quality: ko.observable(READ_WRITE),
    presentationType: ko.observable(0),
    dataRefPoint: ko.observable('PUMP'),
    dataRefParam: ko.observable('SP'),
  };
  readonly format = {
    colorBreakpoints: ko.observable(null),
    durationFormat: ko.observable(1),
    timeFormatMSec: ko.observable(false),
    inverseLogic: ko.observable(false),
  };
  readonly metaData = { label: ko.observable('Speed') };
  readonly units = ko.observable('rpm');
  readonly entries: unknown[][] = [];

  commitChange(...entry: unknown[]): void {
    this.entries.push(entry);
    this.source.value(entry[0]);
  }
}

test.each(EDITORS)("$binding follows a site's own view models, which come and go", async (editor) => {
  const { binding, tag, enter, shown, entry } = editor;
  const parameter = ko.observable<SiteParameter | null>(null);
  await bindSite({ parameter }, `<${tag} data-bind="${binding}: parameter"></${tag}>`);
  const [first, second] = [new SiteParameter(), new SiteParameter()];
  for (const current of [first, second]) {
    parameter(current);
    await settled();
    const before = shown();
    await enter();
    await settled();
    expect(shown()).not.toBe(before);
  }
  expect([first.entries, second.entries]).toEqual([[entry], [entry]]);
  second.source.quality(0x2c0);
  await settled();
  expect(find(tag).className).toBe('quality-ok');

  parameter(null);
  await settled();
  expect(find(tag).className).toBe('quality-hidden');
  expect(find(tag).getAttribute('value') || 'false').toBe('false');
  find(tag).dispatchEvent(new CustomEvent('change', { detail: { inputValue: 3, displayValue: '3' } }));
  expect(second.entries).toHaveLength(1);
  expect(server.takeRequests()).toEqual([]);
});

const press = (type: 'mousePressed' | 'mouseReleased') => {
  const frame = (window.frameElement as HTMLElement).getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  const { x, y, width, height } = find('input').getBoundingClientRect();
  const place = { x: frame.x + (x + width / 2) * scale, y: frame.y + (y + height / 2) * scale };
  return cdp().send('Input.dispatchMouseEvent', { type, button: 'left', clickCount: 1, ...place });
};

test.each([
  { editor: 0, way: 'typed', begin: () => userEvent.keyboard('2'), end: () => userEvent.keyboard('{Enter}') },
  { editor: 1, way: 'a key', begin: () => userEvent.keyboard('{ >}'), end: () => userEvent.keyboard('{/ }') },
  { editor: 1, way: 'a press', begin: () => press('mousePressed'), end: () => press('mouseReleased') },
  {
    editor: 2,
    way: 'an open list',
    begin: () => userEvent.keyboard('{ArrowDown}{ArrowDown}'),
    end: () => userEvent.keyboard('{Enter}'),
  },
])('$way: what was begun for one pump never reaches another that takes its row', async (row) => {
  const { binding, tag, enter, shown, old, serverType } = EDITORS[row.editor] as (typeof EDITORS)[number];
  const parameter = new PointParamViewModel();
  const showPump = (point: string) =>
    parameter.onDataUpdate(
      cellOf({ source: { point, value: { data: 1, type: serverType }, presentationType: 0 } }),
      null,
      true,
    );
  showPump('PUMP');
  await bindSite(parameter, `<${tag} data-bind="${binding}: $data"></${tag}>`);
  find('input, select').focus();
  await settled();
  await row.begin();
  showPump('PUMP2');
  await settled();
  expect(root.querySelector(':open')).toBeNull();
  await row.end();
  await settled();
  const writtenPumps = () =>
    server.takeRequests().flatMap(([name, pump]) => (name === 'writePointData' ? [pump] : []));
  expect(writtenPumps()).toEqual([]);
  expect(shown()).toBe(old);
  find('input, select').focus();
  await enter();
  expect(writtenPumps()).toEqual(['PUMP2']);
});

test.each([
  { elementType: 'checkbox', pressed: 'input' },
  { elementType: 'pushbutton', pressed: 'button' },
])(
  'a press without pointer or key counts, whatever was begun for the pump before: $elementType',
  async (row) => {
    const command = { action: 'Custom', customAction: 'WriteValue', value: 7 };
    const viewModel = await show(row.elementType, cellOf({ source: { value: { data: 1 } }, command }));
    find(row.pressed).focus();
    find(row.pressed).blur();
    viewModel.onDataUpdate(cellOf({ source: { point: 'PUMP2', value: { data: 1 } }, command }), null, true);
    await settled();
    server.takeRequests();
    await seen();
    find(row.pressed).click();
    expect(server.takeRequests().map(([, pump]) => pump)).toEqual(['PUMP2']);
  },
);

test.each([
  { device: 'mouse', begin: () => press('mousePressed'), end: () => press('mouseReleased') },
  { device: 'key', begin: () => userEvent.keyboard('{ >}'), end: () => userEvent.keyboard('{/ }') },
])('a slow press of a switch that others turn meanwhile writes nothing, by $device', async (row) => {
  const viewModel = await show('checkbox', cellOf({ source: { value: { data: 1 } } }));
  find('input').focus();
  await row.begin();
  // For a moment, the state may be missing.
  for (const data of [Number.NaN, 0]) viewModel.onDataUpdate({ source: { value: { data } } });
  await new Promise((resolve) => setTimeout(resolve, 600));
  await row.end();
  await settled();
  expect(server.takeRequests()).toEqual([]);
  expect(find('input').checked).toBe(false);
  await userEvent.keyboard(' ');
  expect(server.takeRequests().map(([, , , value]) => value)).toEqual([1]);
});

function raise(error: Error): never {
  throw error;
}

/** Asks the operator first, as a site may. */
class GuardedParameter extends PointParamViewModel {
  allow = (): void => {};

  override commitChange(newValue: PointValue, displayValue?: string | null): void {
    this.allow = () => super.commitChange(newValue, displayValue);
  }
}

test.each(EDITORS)("nothing entered in $tag passes a site's own check", async (editor) => {
  const { binding, tag, enter, shown, old, entry, serverType, writtenType } = editor;
  const parameter = new GuardedParameter();
  parameter.onDataUpdate(
    cellOf({ source: { value: { data: 1, type: serverType }, presentationType: 0 } }),
    null,
    true,
  );
  await bindSite(parameter, `<${tag} data-bind="${binding}: $data"></${tag}>`);
  await enter();
  await settled();
  expect(server.takeRequests()).toEqual([]);
  expect(shown()).toBe(old);
  parameter.allow();
  const [value, text] = entry;
  expect(server.takeRequests()).toEqual([['writePointData', 'PUMP', 'SP', value, writtenType, '', text, '']]);
  await settled();
  expect(shown()).not.toBe(old);

  // The operator's answer comes when the row is another pump's, and something else has been entered for that.
  const source = { value: { data: 1, type: serverType }, presentationType: 0 };
  parameter.onDataUpdate(cellOf({ source }), null, true);
  await settled();
  await enter();
  const { allow } = parameter;
  parameter.onDataUpdate(cellOf({ source: { ...source, point: 'PUMP2' } }), null, true);
  parameter.commitChange(7);
  allow();
  expect(server.takeRequests()).toEqual([]);
  parameter.allow();
  expect(server.takeRequests().map((request) => request.slice(0, 4))).toEqual([
    ['writePointData', 'PUMP2', 'SP', 7],
  ]);

  // A check that fails is logged, and the old value is shown again.
  const logged = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  parameter.onDataUpdate(cellOf({ source }), null, true);
  await settled();
  const fault = new Error('no answer');
  for (const fail of [() => Promise.reject(fault), () => raise(fault)]) {
    parameter.commitChange = fail;
    await enter();
    await settled();
    expect(shown()).toBe(old);
  }
  expect(logged.mock.calls.map(([error]) => error)).toEqual([fault, fault]);
  expect(server.takeRequests()).toEqual([]);
});

test.each(EDITORS)('$tag shows a cell outside its table, where it can only be clicked', async (editor) => {
  const { binding, tag } = editor;
  const cell = new PointParamViewModel();
  cell.onDataUpdate(cellOf({ source: { value: { data: 1 }, presentationType: 0 } }), null, true);
  const rowViewModels = ko.observableArray([{ cellViewModels: [cell] }]);
  const onClick = vi.fn();
  await bindSite(
    { table: { rowViewModels }, onClick },
    `<${tag} data-bind="click: onClick, kyvTableCell: { table: table, row: 0, cell: 0, binding: { ${binding}: [] } }"></${tag}>`,
  );
  const value = () => find(tag).getAttribute('value');
  expect(find(tag).className).toBe('quality-ok');
  const before = value();
  await userEvent.click(find(tag));
  expect(onClick).toHaveBeenCalled();
  cell.onDataUpdate({ source: { value: { data: 0 }, quality: 0x314 } });
  await settled();
  expect(value()).not.toBe(before);
  expect(find(tag).className).toBe('quality-badvalue');
  rowViewModels.removeAll();
  await settled();
  expect(find(tag).className).toBe('quality-hidden');
});
