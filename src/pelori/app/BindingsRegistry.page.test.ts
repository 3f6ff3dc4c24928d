import ko from 'knockout';
import { afterEach, expect, test, vi } from 'vitest';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { EquipmentAppOptions } from '#pelori/page/EquipmentAppOptions.ts';
import { guardHandler } from '#pelori/page/guardHandler.ts';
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
  ko.bindingHandlers.kyvTest = guardHandler('kyvTest', Handler);
  expect(ko.bindingHandlers.kyvTest.after).toEqual(['text']);

  const value = ko.observable(-1);
  document.body.innerHTML = '<i data-bind="kyvTest: value"></i><b data-bind="text: value"></b>';
  ko.applyBindings({ value }, document.body);
  expect(document.body.textContent).toBe('-1');
  expect(exception.mock.calls).toEqual([[new Error('Too cold'), 'kyvTest::update']]);
  value(20);
  expect(document.querySelector('i')?.title).toBe('20 °C');
  expect(() => value(-2)).not.toThrow();
  expect(document.body.textContent).toBe('-2');
});

test.each([
  { host: 'a browser', count: 44 },
  { host: 'a host with menus and lists of its own', hidesOwn: true, count: 39 },
  { host: 'the station', isStation: true, count: 46 },
])('$host gets the names that its displays can use', ({ hidesOwn = false, isStation, count }) => {
  const station = isStation && new StationDouble().install();
  EquipmentAppOptions.hideHeaderDropdownsPlugin = EquipmentAppOptions.hideListEditing = hidesOwn;
  const names = () => Object.keys(ko.bindingHandlers).filter((name) => name.startsWith('kyv'));
  for (const name of names()) delete ko.bindingHandlers[name];
  BindingsRegistry.register();
  expect(names()).toHaveLength(count);
  EquipmentAppOptions.hideHeaderDropdownsPlugin = EquipmentAppOptions.hideListEditing = false;
  if (station) station.remove();
});
