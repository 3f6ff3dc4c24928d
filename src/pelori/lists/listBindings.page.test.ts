import ko from 'knockout';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { logLines } from '#hosts/faults/logLines.ts';
import { safeArray } from '#hosts/station/SafeArrayDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import '#pelori/page/bindings.css';

beforeEach(() => BindingsRegistry.register());
afterEach(() => {
  ko.cleanNode(document.body);
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

test("the station's list tree and the pinned pane follow each other, and nothing goes back and forth", () => {
  const written: string[] = [];
  const data = {
    AuxFilter: "Type = 5 AND (equipmentfilter LIKE '%%') and Area = 'A'",
    SelectedRowData: null as unknown,
    set SelectionListString(selection: string) {
      written.push(selection);
    },
  };
  const pane = {
    search: ko.observable('Pump'),
    list: ko.observable<unknown>(null),
    selectedListItemFullNames: ko.observableArray<string>(),
    updateSelectedListItems: vi.fn(() => true),
  };
  document.body.innerHTML =
    '<i data-bind="kyvListTreeSearch: search, kyvListTreeSelectList: list, kyvListTreeSelected: selectedListItemFullNames"></i>';
  const tree = document.querySelector('i') as HTMLElement;
  Object.assign(tree, { Binding: { DataObjects: { Item: () => data } } });
  ko.applyBindings(pane, document.body);
  expect(written.splice(0)).toEqual(['']);
  for (const [search, pattern] of [
    ['Pump', 'Pump'],
    ["O'Hara') or ('$&", "O''Hara'') or (''$&"],
    ['  ', ''],
  ] as const) {
    pane.search(search);
    expect(data.AuxFilter).toBe(`Type = 5 and (EquipmentFilter like '%${pattern}%') and Area = 'A'`);
  }

  const list = { command: { context: { point: 'L1' } } };
  pane.list(list);
  pane.list({ ...list });
  const titles = ['TagName', 'FullName', 'RemoteType'];
  data.SelectedRowData = safeArray([...titles, 'P1', '/Area/P1', '5', 'A1', '/Area', '3', 'P2', '/P2'], 1);
  tree.dispatchEvent(new Event('onupdate'));
  expect(pane.updateSelectedListItems.mock.calls).toEqual([[['P1']]]);
  expect(pane.selectedListItemFullNames()).toEqual(['/Area/P1']);
  expect(written.splice(0)).toEqual(['L1']);
  pane.selectedListItemFullNames(['/Area/P1', '/Area/P3']);
  expect(written).toEqual(['/Area/P1;/Area/P3']);
});

test('a list tree without data is reported', () => {
  const errors = logLines('error');
  document.body.innerHTML = `<i data-bind="kyvListTreeSearch: 'a', kyvListTreeSelectList: null"></i>`;
  ko.applyBindings({}, document.body);
  expect(errors).toEqual([
    'ListTreeSearchBinding::update | Search failed, could not find DO for element',
    'ListTreeSelectListBinding | Select list failed, could not find DO for element',
  ]);
});

test('the dialog closes by a click that begins and ends beside it', async () => {
  const dialog = { visible: ko.observable(true), hide: vi.fn(), submit: vi.fn() };
  document.body.innerHTML =
    '<dialog data-bind="kyvListDialog: true" style="padding: 0"><form><input value="My Day"></form></dialog>';
  ko.applyBindings(dialog, document.body);
  const beside = document.querySelector('dialog') as HTMLElement;
  const field = document.querySelector('input') as HTMLElement;
  for (const [from, to] of [
    [field, beside],
    [beside, field],
  ] as const) {
    from.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    to.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
    // Of such a press and release, the browser makes a click on the element that holds both places.
    beside.click();
  }
  expect(dialog.hide).not.toHaveBeenCalled();
  await userEvent.click(beside, { position: { x: -20, y: -20 }, force: true });
  expect(dialog.hide).toHaveBeenCalledOnce();
});

test.each(['', 'visible: visible, '])("a site's own dialog may be any element: %s", async (binding) => {
  const dialog = { visible: ko.observable(false), hide: () => dialog.visible(false), submit: vi.fn() };
  document.body.innerHTML = `<button>New</button><div class="hideOnPageLoad" data-bind="${binding}kyvListDialog: true, ${binding}">
    <input><button class="cancelButton">Cancel</button></div>`;
  ko.applyBindings(dialog, document.body);
  const [opener, cancel] = document.querySelectorAll('button');
  const field = document.querySelector('input') as HTMLElement;
  const closings = [
    () => userEvent.keyboard('{Escape}'),
    () => userEvent.click(cancel as Element),
    () => userEvent.click(document.querySelector('dialog') as Element, { position: { x: 5, y: 5 } }),
  ];
  for (const close of closings) {
    opener?.focus();
    dialog.visible(true);
    expect(document.activeElement).toBe(field);
    await close();
    await expect.poll(dialog.visible).toBe(false);
    expect(field.checkVisibility()).toBe(false);
    expect(document.activeElement).toBe(opener);
  }
});
