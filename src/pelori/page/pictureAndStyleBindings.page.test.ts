import './bindings.css';
import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logLines } from '#hosts/faults/logLines.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import { HighlightStyleBinding } from '#pelori/elements/HighlightStyleBinding.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ZeroValueStyleBinding } from '#pelori/shapes/alarmdualdescription/main.ts';
import { AlphanumericStyleBinding } from '#pelori/shapes/alphanumeric/AlphanumericStyleBinding.ts';
import { ComboboxStyleBinding } from '#pelori/shapes/combobox/ComboboxBinding.ts';
import { StateIconBinding } from '#pelori/shapes/stateicon/StateIconBinding.ts';
import { PathUtils } from './PathUtils.ts';
import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

const { toScriptUrl } = PathUtils;

beforeEach(() => {
  PathUtils.toScriptUrl = (path) => new URL(`/src/${path}`, document.baseURI).href;
  BindingsRegistry.register();
  Object.assign(ko.bindingHandlers, {
    kyvStateIcon: new StateIconBinding(),
    kyvAlphanumericStyle: AlphanumericStyleBinding,
    kyvComboboxStyle: ComboboxStyleBinding,
    kyvZeroValueStyle: ZeroValueStyleBinding,
    kyvHighlight: HighlightStyleBinding,
  });
});

afterEach(() => {
  PathUtils.toScriptUrl = toScriptUrl;
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function bind(viewModel: object, html: string): void {
  document.body.innerHTML = html;
  ko.applyBindings(viewModel, document.body);
}

const find = <E extends HTMLElement = HTMLElement>(selector: string) => document.querySelector(selector) as E;
const picture = () => find<HTMLImageElement>('img');
/** What the picture is, below the themes' folder, and whether it shows. */
const look = () => ({
  file: picture()
    .getAttribute('src')
    ?.replace(/^.*\/pelori\/res\//, ''),
  alt: picture().alt,
  isShown: picture().checkVisibility(),
});

test('a picture comes from the theme, unless the station has one of that name', () => {
  const name = ko.observable<string | null>('close #1.png');
  bind({ name }, '<img data-bind="kyvImage: name">');
  expect(look()).toMatchObject({ file: 'dark/close%20%231.png', alt: 'close #1.png not found' });
  for (const none of [null, '../../../auth/logout', 'icons/..\\..\\light/close.png', '.\t./close.png']) {
    name('close.png');
    name(none);
    expect(look()).toMatchObject({ file: '', alt: '' });
  }

  const station = new StationDouble().install();
  try {
    if (station.host.application) station.host.application.ColorTheme = 2;
    name('pump.png');
    expect(look().file).toBe('light/pump.png');
    station.files['valve.png'] = 'C:\\My Displays\\valve.png';
    name('valve.png');
    expect(picture().src).toBe('file:///C:/My%20Displays/valve.png');
  } finally {
    station.remove();
  }
});

test('an equipment without an icon of its own gets the default one, and keeps it', async () => {
  const icon = ko.observable<string>('valve.png').extend({ notify: 'always' });
  bind({ icon }, '<img data-bind="kyvEquipmentIcon: icon">');
  const loaded = () => new Promise((resolve) => picture().addEventListener('load', resolve, { once: true }));
  await loaded();
  expect(look()).toMatchObject({ file: 'dark/equipment-icons/valve.png', isShown: true });
  expect(picture().naturalWidth).toBe(96);
  icon('$hidden');
  expect(look().isShown).toBe(false);
  icon('submarine.png');
  await loaded();
  expect(look()).toMatchObject({ file: 'dark/equipment-icons/default.png', isShown: true });
  icon('submarine.png');
  expect(look().file).toBe('dark/equipment-icons/default.png');
  icon('');
  expect(look().file).toBe('dark/equipment-icons/default.png');
});

test('a state shows its icon, and nothing where there is none', async () => {
  const value = ko.observable<unknown>(1);
  const quality = ko.observable(0x2c0);
  const stateMapping = ko.observable<string | null>('0: Good ,1: Fail, 3: Sunk');
  bind(
    { parameter: { format: { stateMapping }, source: { value, quality } } },
    '<img data-bind="kyvStateIcon: parameter">',
  );
  expect(look()).toMatchObject({ file: 'dark/icons/fail.svg', isShown: true });
  value(0);
  expect(look()).toMatchObject({ file: 'dark/icons/good.svg', alt: 'good', isShown: true });
  quality(0x21c);
  expect(picture().alt).toBe('good, off scan');
  value(2);
  expect(look().isShown).toBe(false);
  value(3);
  await vi.waitFor(() => expect(look().isShown).toBe(false), 10_000);
  value('1');
  expect(look()).toMatchObject({ file: 'dark/icons/fail.svg', isShown: true });
  stateMapping(null);
  expect(look().isShown).toBe(false);
});

test('style classes replace the ones before them and no others', () => {
  const classes = ko.observable<string | null>('a  b');
  bind({ classes }, '<i class="own" data-bind="kyvStyleClass: classes"></i>');
  expect(find('i').className).toBe('own a b');
  classes('b c');
  expect(find('i').className).toBe('own b c');
  classes(null);
  expect(find('i').className).toBe('own');
});

test.each([
  ['kyvAlphanumericStyle', { presentationType: 0 }, 'presentation-type-numeric'],
  ['kyvAlphanumericStyle', { presentationType: null }, ''],
  ['kyvComboboxStyle', { quality: 0x3c0 }, 'readwrite'],
  ['kyvComboboxStyle', { quality: 0x2c0 }, ''],
  ['kyvPlaceholder', { value: null }, 'placeholder'],
  ['kyvPlaceholder', { value: 0 }, ''],
  ['kyvZeroValueStyle', { source: { value: 0 } }, 'zeroValue'],
  ['kyvZeroValueStyle', { source: { value: null } }, ''],
  ['kyvHighlight', { format: { highlight: 'TRUE' } }, 'highlight'],
  ['kyvHighlight', { format: { highlight: '0' } }, ''],
])('%s of %o is "%s"', (handler, value, className) => {
  bind({ value: ko.observable(value) }, `<i data-bind="${handler}: value"></i>`);
  expect(find('i').className).toBe(className);
});

test('a large total on a link keeps its distance', () => {
  bind(
    {},
    '<p style="margin: 0; line-height: 20px"><span data-bind="kyvStyleClass: \'kyv.style.total.large\'">9</span></p>',
  );
  expect(find('p').offsetHeight).toBe(64);
});

test('whoever builds a display sees the values of a cell by their names, also where it leads back to itself', () => {
  const errors = logLines('error');
  const cell = Object.assign(new PointParamViewModel(), {
    row: { cells: [] as object[], since: ko.observable(new Date(0)) },
  });
  cell.row.cells.push(cell);
  bind({ cell }, '<i data-bind="kyvDebug: cell"></i>');
  cell.onDataUpdate({ source: { value: { data: 5 } } });
  expect(errors[0]).toContain('::init | element <I> id  | class  | config {');
  expect(errors[0]).toContain('"cells":["[loop]"],"since":"1970-01-01T00:00:00.000Z"');
  expect(errors.at(-1)).toMatch(/::update .*"source":\{.*"value":5,/);
});

test('a style handler without its option is a fault of the template', () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  ko.bindingHandlers.kyvAlphanumericStyle = AlphanumericStyleBinding;
  bind({}, '<i data-bind="kyvAlphanumericStyle: {}"></i>');
  expect(exception).toHaveBeenCalledOnce();
  expect(String(exception.mock.lastCall?.[0])).toContain("'presentationType' parameter");
});

test('an element pulses at one pace until it is told to stop', () => {
  vi.useFakeTimers();
  const isOn = ko.observable(false).extend({ notify: 'always' });
  bind(
    { isOn },
    '<i data-bind="kyvPulsate: isOn"></i><b data-bind="kyvPulsate: { enabled: isOn, class: \'glow\', duration: 500 }"></b>',
  );
  const classes = () => [find('i').className, find('b').className];
  isOn(true);
  expect(classes()).toEqual(['pulseOn', 'glow']);
  vi.advanceTimersByTime(300);
  expect(classes()).toEqual(['', 'glow']);
  vi.advanceTimersByTime(300);
  expect(classes()).toEqual(['pulseOn', '']);
  isOn(false);
  expect(classes()).toEqual(['', '']);
  expect(vi.getTimerCount()).toBe(0);
  isOn(true);
  ko.cleanNode(document.body);
  expect(vi.getTimerCount()).toBe(0);
});
