import ko from 'knockout';
import { afterEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { BindingsRegistry } from './BindingsRegistry.ts';

afterEach(() => {
  vi.restoreAllMocks();
  delete ko.bindingHandlers.kyvTest;
  ko.cleanNode(document.body);
  document.body.replaceChildren();
});

test('a handler that throws stops neither its neighbours nor whoever changes the value', () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  class Handler {
    static readonly after = ['text'];
    static readonly unit = ' °C';
    static format(value: number): string {
      if (value < 0) throw new Error('Too cold');
      return value + Handler.unit;
    }
    static update(element: HTMLElement, valueAccessor: () => unknown): void {
      element.title = this.format(ko.unwrap(valueAccessor()) as number);
    }
  }
  BindingsRegistry.register();
  // As unchangeable as a module that is one.
  ko.bindingHandlers.kyvTest = Object.freeze(Handler);
  const value = ko.observable(-1);
  document.body.innerHTML = '<i data-bind="kyvTest: value"></i><b data-bind="text: value"></b>';
  ko.applyBindings({ value }, document.body);
  expect(document.body.textContent).toBe('-1');
  value(20);
  expect(document.querySelector('i')?.title).toBe('20 °C');
  expect(() => value(-2)).not.toThrow();
  expect(document.body.textContent).toBe('-2');
  const place = 'kyvTest | kyvTest: value';
  expect(exception.mock.calls, 'once for all its failures').toEqual([[new Error('Too cold'), place]]);
});

test.each([
  { fault: 'text', html: '<i data-bind="text: value().toFixed(1)"></i>', good: '1.0' },
  { fault: 'condition', html: '<!-- ko if: value().toFixed() --><i>on</i><!-- /ko -->', good: 'on' },
  { fault: 'list', html: '<p data-bind="foreach: [value().toFixed()]"><i data-bind="text: $data"></i></p>' },
  {
    fault: 'context',
    html: '<!-- ko with: value().toFixed() --><i data-bind="text: $data"></i><!-- /ko -->',
  },
  { fault: 'template', html: "<p data-bind=\"template: value() ? 'one' : 'none'\"></p>", bad: '---' },
  { fault: 'name', html: '<p data-bind="template: name"></p>', bad: '---' },
  { fault: 'syntax', html: '<i data-bind="text: ("></i>', good: '' },
])('a faulty $fault shows nothing old, and all around it stays live', ({ html, good = '1', bad = '' }) => {
  vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  BindingsRegistry.register();
  const value = ko.observable<number | null>(1);
  const name = ko.pureComputed(() => (value() ? 'one' : 'none'));
  document.body.innerHTML = `<script type="text/html" id="one">1</script><div>${html}<b data-bind="text: value"></b></div>`;
  const place = document.querySelector('div') as HTMLElement;
  const look = () => place.textContent;
  ko.applyBindings({ value, name }, place);
  expect(look()).toBe(`${good}1`);
  value(null);
  expect(look()).toBe(bad);
  value(1);
  expect(look()).toBe(`${good}1`);
});

test('what fails to end with its element ends nothing else', () => {
  const exception = vi.spyOn(PeloriFunctionalLogger, 'exception').mockReturnValue();
  BindingsRegistry.register();
  const ends = { faulty: vi.fn().mockThrow(new Error('Refused')), sound: vi.fn(), takenBack: vi.fn() };
  document.body.innerHTML = '<i></i>';
  const element = document.body.firstElementChild as HTMLElement;
  const { addDisposeCallback, removeDisposeCallback } = ko.utils.domNodeDisposal;
  for (const end of Object.values(ends)) addDisposeCallback(element, end);
  removeDisposeCallback(element, ends.takenBack);
  ko.removeNode(element);
  expect(Object.values(ends).map((end) => end.mock.calls)).toEqual([[[element]], [[element]], []]);
  expect(element.isConnected).toBe(false);
  expect(exception).toHaveBeenCalledOnce();
});

test('menus, lists and popups have names only where a host has them', () => {
  const namesIn = ({ hidesOwn = false, isStation = false }) => {
    const station = isStation && new StationDouble().install();
    EquipmentAppOptions.hideHeaderDropdownsPlugin = EquipmentAppOptions.hideListEditing = hidesOwn;
    const names = () => Object.keys(ko.bindingHandlers).filter((name) => name.startsWith('kyv'));
    for (const name of names()) delete ko.bindingHandlers[name];
    BindingsRegistry.register();
    EquipmentAppOptions.hideHeaderDropdownsPlugin = EquipmentAppOptions.hideListEditing = false;
    if (station) station.remove();
    return names();
  };
  const everywhere = namesIn({ hidesOwn: true });
  const others = (names: string[]) => names.filter((name) => !everywhere.includes(name));
  const own = [
    'kyvHeaderDropDownButton',
    'kyvListTreeSearch',
    'kyvListTreeSelectList',
    'kyvListTreeSelected',
    'kyvListDialog',
  ];
  expect(others(namesIn({}))).toEqual(own);
  expect(others(namesIn({ isStation: true }))).toEqual([...own, 'kyvFaceplate', 'kyvPopup']);
});
