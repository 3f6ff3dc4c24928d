import ko from 'knockout';
import { afterEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { AlarmCountIconBinding } from '#pelori/shapes/alarmcount/AlarmCountIconBinding.ts';
import {
  DateBinding,
  DateTimeBinding,
  PresetBinding,
  TimeBinding,
} from '#pelori/shapes/datetime/DateTimeBindings.ts';
import { DonutBinding, DonutLegendColorBinding } from '#pelori/shapes/donut/DonutBindings.ts';
import { AlarmLedValueBinding, DisabledAttributeBinding } from '#pelori/shapes/led/ledBindings.ts';
import { MessageBinding } from '#pelori/shapes/statemessage/MessageBinding.ts';
import { StatusIconBinding } from '#pelori/shapes/stsststxt/StatusIconBinding.ts';
import { LedElement } from '#primitives/components/led/LedElement.ts';
import { AlarmIconBinding } from './AlarmIconBinding.ts';
import { MultiValuePointParamViewModel } from './MultiValuePointParamViewModel.ts';
import { type CellData, PointParamViewModel } from './PointParamViewModel.ts';
import { PropertyBinding } from './PropertyBinding.ts';

BindingsRegistry.register();
LedElement.registerwithQuality();
Object.assign(ko.bindingHandlers, {
  kyvAlarmCountIcon: AlarmCountIconBinding,
  kyvAlarmIcon: AlarmIconBinding,
  kyvAlarmLedValue: AlarmLedValueBinding,
  kyvDate: DateBinding,
  kyvDateTime: DateTimeBinding,
  kyvDisabledAttribute: DisabledAttributeBinding,
  kyvDonut: DonutBinding,
  kyvDonutLegendColor: DonutLegendColorBinding,
  kyvMessageBinding: MessageBinding,
  kyvPreset: PresetBinding,
  kyvStatusIcon: StatusIconBinding,
  kyvTime: TimeBinding,
});

afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

function bind(viewModel: object, binding: string, tag = 'b'): HTMLElement {
  ko.cleanNode(document.body);
  document.body.innerHTML = `<${tag} data-bind="${binding}"></${tag}>`;
  ko.applyBindings(viewModel, document.body);
  return document.body.firstElementChild as HTMLElement;
}

function attributesOf(element: Element): Record<string, string> {
  const attributes = [...element.attributes].map(({ name, value }) => [name, value]);
  return Object.fromEntries(attributes.filter(([name]) => name !== 'data-bind'));
}

const value = (data: unknown) => ({ source: { value: { data } } }) as CellData;

test.each<{ binding: string; cell?: CellData; attributes: Record<string, string> }>([
  {
    binding:
      'kyvPrimitivesAttr: { a: null, b: false, c: 0, d: NaN, e: [{ x: 1 }], f: &quot;&quot;, camelCase: 1 }',
    attributes: { b: 'false', c: '0', d: 'NaN', e: '[{"x":1}]', f: '', camelcase: '1' },
  },
  { binding: "kyvPrecision: 'Level %.3f m'", attributes: { precision: '3' } },
  { binding: "kyvPrecision: '%8.3f'", attributes: {} },
  { binding: 'kyvEditable: $data', cell: { source: { quality: 0x3c0 } }, attributes: {} },
  {
    binding: 'kyvEditable: $data',
    cell: { source: { quality: 0x2c0 } },
    attributes: { disabled: 'disabled' },
  },
  {
    binding: 'kyvQuality: $data',
    cell: { source: { quality: 0x21c } },
    attributes: { class: 'quality-offscan' },
  },
  { binding: 'kyvQuality: $data', cell: { source: { quality: 0x208 } }, attributes: {} },
  { binding: 'kyvNumberOfChars: 4', attributes: { style: 'min-width: 4.2rem; width: 4.2rem;' } },
  { binding: 'kyvNumberOfChars: undefined', attributes: {} },
  { binding: 'kyvDisabledAttribute: $data', cell: value('1'), attributes: {} },
  {
    binding: 'kyvDisabledAttribute: $data',
    cell: { ...value(1), format: { inverseLogic: true } },
    attributes: { disabled: 'disabled' },
  },
  { binding: 'kyvDisabledAttribute: $data', attributes: { disabled: 'disabled' } },
  { binding: 'kyvDisabledAttribute: undefined', attributes: {} },
  {
    binding: 'kyvAlarmIcon: $data',
    cell: { source: { mostImportantAlarm: 1072, quality: 0x2c0 } },
    attributes: { alarmstate: '1072', quality: '704' },
  },
  { binding: "kyvAlarmCountIcon: { priority: 'high', count: '3' }", attributes: { alarmstate: '1056' } },
  {
    binding: "kyvAlarmCountIcon: { priority: 'none', count: 0 }",
    attributes: { alarmstate: '0', blinkdisabled: 'blinkdisabled' },
  },
  {
    binding: 'kyvMessageBinding: $data',
    cell: value(2),
    attributes: { class: 'quality-configerr' },
  },
])('$binding $cell', ({ binding, cell, attributes }) => {
  const viewModel = new PointParamViewModel();
  if (cell) viewModel.onDataUpdate(cell);
  const element = bind(viewModel, binding);
  if (element.className === '') element.removeAttribute('class');
  if (element.style.length === 0) element.removeAttribute('style');
  expect(attributesOf(element)).toEqual(attributes);
});

test.each([
  { state: 2, mapping: '0:Good,1:Fail,2:Urgent', message: 'urgent' },
  { state: '1', mapping: '0:Good,1:Fail', message: 'fail' },
  { state: 3, mapping: '0:Good,1:Fail', message: 'unknown' },
  { state: 1, mapping: '1:Alarm', message: 'unknown' },
])('the state $state of "$mapping" is $message', ({ state, mapping, message }) => {
  const viewModel = new PointParamViewModel();
  viewModel.onDataUpdate({ ...value(state), format: { stateMapping: mapping } });
  const element = bind(viewModel, 'kyvMessageBinding: $data');
  expect(element.dataset.messagestate).toBe(message);
});

const GOOD = 0x2c0;

test.each([
  { source: { quality: GOOD, value: { data: 'OK' } }, status: 'ok' },
  { source: { quality: GOOD, value: { data: 3, text: 'Failed' } }, status: 'failed' },
  { source: { quality: GOOD, value: { data: 0 } }, stateMapping: '0:Marginal', status: 'marginal' },
  { source: { quality: GOOD, value: { data: 0 } }, status: 'unknown' },
  { source: { quality: 0x214, value: { data: 'OK' } }, status: 'unknown' },
  { source: { quality: 0x1c0, value: { data: 'OK' } }, status: 'blank' },
])('the status of $source is $status', ({ source, stateMapping, status }) => {
  const viewModel = new PointParamViewModel();
  viewModel.onDataUpdate({ source, format: { stateMapping } });
  expect(bind(viewModel, 'kyvStatusIcon: $data').getAttribute('status')).toBe(status);
});

test('a lamp is lit by the values that mean an alarm', () => {
  const source = { value: ko.observable<unknown>('3'), quality: GOOD };
  const lamp = bind({ source }, 'kyvAlarmLedValue: source', 'zk-led') as LedElement;
  expect(lamp).toMatchObject({ value: 1, quality: GOOD });
  const states = [0, 1, 4, 64, 128, null].map((word) => {
    source.value(word);
    return lamp.value;
  });
  expect(states).toEqual([0, 1, 0, 1, 1, 0]);
});

test.each([
  'kyvAlarmIcon',
  'kyvDate',
  'kyvDateTime',
  'kyvDisabledAttribute',
  'kyvMessageBinding',
  'kyvPreset',
  'kyvStatusIcon',
  'kyvTime',
])('%s follows an observable from one parameter to another, and to none', (binding) => {
  const parameter = ko.observable<PointParamViewModel | null>(null);
  const element = bind({ parameter }, `${binding}: parameter`);
  const look = () => ({ ...attributesOf(element), class: element.className, text: element.textContent });
  const empty = look();
  parameter(new PointParamViewModel());
  const before = look();
  const second = new PointParamViewModel();
  const cell = { source: { quality: 0x3c0, value: { data: 1 }, mostImportantAlarm: 0x430 } };
  second.onDataUpdate({ ...cell, format: { stateMapping: '1:ok' } });
  parameter(second);
  const shown = look();
  expect(shown).not.toEqual(before);
  parameter(null);
  expect(look()).toEqual(binding === 'kyvDisabledAttribute' ? shown : empty);
});

test('only what an element has is written to its properties', () => {
  const errors = logLines('error');
  const input = bind({}, "kyvProperty: { title: 'Pump', lang: null, missing: 1, tabIndex: 3 }", 'input');
  expect(input).toMatchObject({ title: 'Pump', lang: '', tabIndex: 3 });
  const withoutUnits = Object.assign(document.createElement('i'), { units: null });
  PropertyBinding.setProperties(withoutUnits, { units: 'kPa' });
  expect(withoutUnits.units).toBe('kPa');
  expect(errors).toEqual(['PropertyBinding::setProperties | Sorvik property value "missing" does not exist']);
});

test.each([
  { preset: null, text: '' },
  { preset: 0, text: 'At a time' },
  { preset: '1', text: 'Now' },
  { preset: 2, text: '' },
])('the name of preset $preset is "$text"', ({ preset, text }) => {
  const viewModel = new PointParamViewModel();
  viewModel.onDataUpdate({ ...value(preset), format: { stateMapping: '0:At a time,1:Now' } });
  expect(bind(viewModel, 'kyvPreset: $data').textContent).toBe(text);
});

test('a donut leaves out what is no number, and each value keeps the colour of its legend', async () => {
  const viewModel = new MultiValuePointParamViewModel(4);
  const cells = [{ data: '10.5' }, { isNan: true }, { data: 30 }, { data: 5 }].map((data, index) => [
    `value${index + 1}`,
    {
      source: { point: 'P', param: 'V', units: 'kW', value: data },
      format: index === 3 && { fillColor: 'red' },
    },
  ]);
  viewModel.onDataUpdate(Object.fromEntries(cells));
  const donut = bind(viewModel, 'kyvDonut: $data');
  await expect.poll(() => donut.title).toBe('kW');
  expect(JSON.parse(donut.getAttribute('values') ?? '')).toEqual([
    { value: 5, color: 'red' },
    { value: 30, color: '#ffc627' },
    { value: 10.5, color: '#7eb338' },
  ]);
  const color = ko.observable<string | null>(null);
  const swatch = bind({ color }, 'kyvDonutLegendColor: { color: color, index: 8 }');
  expect(swatch.style.backgroundColor).toBe('rgb(255, 198, 39)');
  color('amber');
  expect(swatch.style.backgroundColor, 'of a colour that the browser does not know').toBe('');
});
