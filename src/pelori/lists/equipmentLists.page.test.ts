import ko from 'knockout';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { safeArray } from '#hosts/station/SafeArrayDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import type { CommandTopic } from '#pelori/commands/CommandBase.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import type { NavigationRecord } from '#pelori/page/PostboxMessages.ts';
import { ListDialogViewModel } from './ListDialogViewModel.ts';
import { PinPaneViewModel } from './PinPaneViewModel.ts';
import type { MenuRow } from './TabularMenuViewModels.ts';

const station = new StationDouble().install();
const pane = new PinPaneViewModel();
const dialog = new ListDialogViewModel();
let server: ServerDataDouble;
let navigations: unknown[];
let subscription: BusSubscription;

const row = (point: string, value1: string): MenuRow & Required<Pick<MenuRow, 'command'>> => ({
  command: { enabled: true, action: Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, context: { point } },
  source: { point, value1, value2: 'Area1' },
});
const offer = (...rows: ReturnType<typeof row>[]) => bus.publish(Constants.TOPIC_MENU_LISTS, rows);
const press = ({ command }: { command: { action: CommandTopic | null } }) =>
  bus.publish(command.action as 'command.Test');
const chosen = () => pane.selectedList()?.source?.point;
const show = (pointName: string, inputContext = {}) => {
  pane.initialise({ pointName, inputContext });
  bus.publish(Constants.TOPIC_ONNAVIGATE, {
    context: inputContext,
    viewContext: { pointName },
  } as NavigationRecord);
};
/** The requests but those for the asset model. */
const requests = () => server.takeRequests().filter(([operation]) => operation !== 'getAssetModel');
const message = () => station.host.application?.TemporaryMessageZoneText;
/** What the operator sees of the pane, and where it has led. */
const look = () => ({
  list: chosen(),
  hasChanges: pane.editing(),
  isWaiting: pane.disabled(),
  message: message(),
  navigations,
});
const lookAtDialog = () => ({
  isOpen: dialog.visible(),
  title: dialog.title(),
  name: dialog.listTitleValue(),
  asset: dialog.assetNameValue(),
  canSubmit: dialog.enableSubmit(),
  progress: dialog.progress(),
});
const DAY = row('L1', 'Day');
const NIGHT = row('L2', 'Night');

beforeEach(() => {
  server = new ServerDataDouble();
  navigations = [];
  subscription = bus.subscribe(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, ({ command }) =>
    navigations.push(command.context),
  );
  show(Constants.POINT_TOPLEVEL_ASSET, { clearPinPane: 'true' });
  offer(DAY, NIGHT);
});
afterEach(() => {
  subscription.dispose();
  dialog.hide();
  vi.restoreAllMocks();
});

/** What the station's list tree reports. */
function tick(...tagNames: string[]): void {
  pane.select();
  pane.updateSelectedListItems(tagNames);
}

describe('without a list tree', () => {
  test('an edited list has the equipment that the server knows of, and one of unknown content is only renamed', () => {
    const equipment = { name: 'P1', description: '', children: [] };
    const lists = {
      name: '$LISTMODEL',
      description: '',
      children: [{ ...equipment, name: 'L1', children: [equipment] }],
    };
    bus.publish(Constants.EVENT_ASSETMODEL_CHANGED, { assets: null, lists });
    for (const list of [DAY, NIGHT]) {
      pane.selectedList(list);
      press(pane.editList);
      dialog.listTitleValue('New');
      dialog.submit();
      dialog.hide();
      press(pane.saveList);
    }
    expect(requests()).toEqual([
      ['updateEquipmentList', null, 'Area1', 'New', ['P1']],
      ['updateEquipmentList', 'L1', null, null, ['P1']],
      ['renameEquipmentList', 'L2', 'New'],
    ]);
  });
});

describe('with the station’s list tree', () => {
  const equipment: Record<string, string> = { '': '', L1: '/P1;/P2', L2: '/P3', L3: '/P3' };
  let ticked: string;
  /** The tree takes a while, and is silent when the same equipment stays ticked. */
  let report = () => {};
  const click = (...fullNames: string[]) => {
    pane.select();
    data.SelectionListString = fullNames.join(';');
    report();
  };
  const data = {
    SelectedRowData: undefined as unknown,
    set SelectionListString(selection: string) {
      const next = equipment[selection] ?? selection;
      report = () => {
        report = () => {};
        if (next === ticked) return;
        ticked = next;
        const rows = next ? next.split(';').flatMap((name) => [name.slice(1), name, '5']) : [];
        data.SelectedRowData = safeArray(['TagName', 'FullName', 'RemoteType', ...rows], 1);
        document.querySelector('i')?.dispatchEvent(new Event('onupdate'));
      };
    },
  };
  const LATE = row('L3', 'Late');
  const enabled = () => ({
    save: pane.saveList.enabled(),
    edit: pane.editList.enabled(),
    copy: pane.copyList.enabled(),
  });

  beforeEach(() => {
    BindingsRegistry.register();
    ticked = '';
    document.body.innerHTML =
      '<i data-bind="kyvListTreeSelectList: selectedList, kyvListTreeSelected: selectedListItemFullNames"></i>';
    Object.assign(document.querySelector('i') as Element, { Binding: { DataObjects: { Item: () => data } } });
    ko.applyBindings(pane, document.body);
    offer(DAY, NIGHT, LATE);
    click('/P0');
  });
  afterEach(() => {
    ko.cleanNode(document.body);
    document.body.replaceChildren();
  });

  test('a list is never saved, changed or copied with the equipment of the one before', () => {
    pane.selectedList(DAY);
    report();
    expect(pane.selectedListItems()).toEqual(['P1', 'P2']);
    expect(enabled()).toEqual({ save: true, edit: true, copy: true });
    pane.selectedList(NIGHT);
    press(pane.saveList);
    expect(enabled()).toEqual({ save: false, edit: false, copy: false });
    expect(requests()).toEqual([]);
    report();
    press(pane.saveList);
    expect(requests()).toEqual([['updateEquipmentList', 'L2', null, null, ['P3']]]);
  });

  test('a list with the equipment that is ticked already needs no report', () => {
    const listOf = (name: string, ...children: object[]) => ({ name, description: '', children });
    const lists = listOf('$LISTMODEL', listOf('L2', listOf('P3')), listOf('L3', listOf('P3')));
    bus.publish(Constants.EVENT_ASSETMODEL_CHANGED, { assets: null, lists } as never);
    pane.selectedList(NIGHT);
    report();
    pane.selectedList(LATE);
    report();
    expect(enabled()).toEqual({ save: true, edit: true, copy: true });
    bus.clear(Constants.EVENT_ASSETMODEL_CHANGED);
  });

  test.each([{ names: ['/P1', '/P9'] }, { names: [] }])(
    'an unsaved change to $names outlives the page',
    ({ names }) => {
      pane.selectedList(DAY);
      show('L1');
      report();
      if (names.length > 0) click(...names);
      else press(pane.clearList);
      show(Constants.POINT_TOPLEVEL_ASSET, navigations.at(-1) as object);
      const state = JSON.parse(JSON.stringify(pane.getState()));
      pane.clearView();
      report();
      expect(ticked).toBe('');
      expect(pane.selectedListItems()).toEqual([]);
      show(Constants.POINT_TOPLEVEL_ASSET);
      pane.restoreState(state);
      report();
      expect(chosen()).toBe('L1');
      expect(pane.getItemText(DAY)).toBe('*Day');
      expect(ticked).toBe(names.join(';'));
      press(pane.saveList);
      expect(requests()).toEqual([
        ['updateEquipmentList', 'L1', null, null, names.map((name) => name.slice(1))],
      ]);
    },
  );

  test('an unsaved change shows as such until an earlier display of the list comes back', () => {
    pane.selectedList(DAY);
    show('L1');
    report();
    const earlier = pane.getState();
    click('/P1', '/P9');
    show(Constants.POINT_TOPLEVEL_ASSET, navigations.at(-1) as object);
    show('P1');
    expect(pane.getItemText(DAY)).toBe('*Day');
    expect(ticked).toBe('/P1;/P9');
    pane.restoreState(earlier);
    report();
    expect(pane.getItemText(DAY)).toBe('Day');
    expect(ticked).toBe('/P1;/P2');
    expect(enabled()).toEqual({ save: true, edit: true, copy: true });
  });

  test('a list that was emptied is emptied on the server, under its new name, too', () => {
    pane.selectedList(DAY);
    report();
    press(pane.clearList);
    press(pane.editList);
    dialog.submit();
    expect(requests()).toEqual([['updateEquipmentList', null, 'Area1', 'Day', []]]);
  });

  test('a new list made of what is ticked has no unsaved changes', () => {
    click('/P3');
    press(pane.newList);
    dialog.listTitleValue('Late');
    dialog.submit();
    server.replyTo('updateEquipmentList')('L3');
    offer(DAY, NIGHT, LATE);
    report();
    expect(chosen()).toBe('L3');
    expect(pane.getItemText(LATE)).toBe('Late');
    expect(enabled()).toEqual({ save: true, edit: true, copy: true });
  });
});

test('the chosen list is shown, and follows what others do to the lists', () => {
  pane.selectedList(DAY);
  expect(navigations).toEqual([{ point: 'L1' }]);
  expect(pane.newList.visible()).toBe(false);
  expect(pane.saveList.visible()).toBe(true);
  // The state of the display that is left has the choice before.
  expect(pane.getState()).toMatchObject({ mode: 0, selectedListItemFullNames: [] });

  tick('P1');
  expect(pane.getItemText(DAY)).toBe('*Day');
  offer(row('L1', 'Late'), NIGHT);
  expect(chosen()).toBe('L1');
  expect(pane.getItemText(row('L1', 'Late'))).toBe('*Late');
  expect(navigations).toHaveLength(1);

  pane.selectedList(null);
  offer(DAY, NIGHT);
  expect(chosen()).toBeUndefined();
  expect(pane.newList.visible()).toBe(true);
});

test('a display is restored with its list, even before that is offered', () => {
  pane.selectedList(NIGHT);
  show('L2');
  const state = JSON.parse(JSON.stringify(pane.getState()));
  pane.selectedList(DAY);
  show('L1');
  pane.restoreState(state);
  expect(chosen()).toBe('L2');
  offer(DAY);
  pane.restoreState(state);
  expect(chosen()).toBeUndefined();
  offer(DAY, NIGHT);
  expect(chosen()).toBe('L2');
  expect(navigations).toHaveLength(2);
});

test('equipment is picked where all of it can be seen', () => {
  const changed = vi.fn();
  const listener = bus.subscribe(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, changed);
  pane.updateSelectedListItems(['P0']);
  tick('P1', 'P2');
  expect(look()).toMatchObject({ hasChanges: true, navigations: [] });
  expect(changed.mock.calls).toEqual([[['P1', 'P2']]]);
  show('Area1');
  tick('P1');
  press(pane.clearList);
  expect(navigations).toEqual([{ tagNames: ['P1'], isEditingList: 'true' }, { isEditingList: 'true' }]);
  expect(pane.selectedListItems()).toEqual([]);
  listener.dispose();
});

test('a list counts as saved once the server says so, and one save waits for the other', () => {
  pane.selectedList(DAY);
  tick('P1');
  press(pane.saveList);
  press(pane.saveList);
  const saved = server.replyTo('updateEquipmentList');
  expect(requests()).toEqual([['updateEquipmentList', 'L1', null, null, ['P1']]]);
  saved('');
  expect(look()).toMatchObject({ hasChanges: true, message: 'Day could not be saved' });
  expect(pane.allowSave).toBe(true);
  saved('L1');
  expect(look()).toMatchObject({ hasChanges: false, message: 'Day saved' });
});

test('a new list opens in the pane', () => {
  tick('P1');
  press(pane.newList);
  expect(lookAtDialog()).toMatchObject({ isOpen: true, title: 'New List', canSubmit: false });
  dialog.listTitleValue('Storm');
  dialog.submit();
  dialog.submit();
  const created = server.replyTo('updateEquipmentList');
  expect(requests()).toEqual([['updateEquipmentList', null, '', 'Storm', ['P1']]]);
  created('');
  const progress = 'Storm was not accepted. Check the name before you try again.';
  expect(lookAtDialog()).toMatchObject({ isOpen: true, canSubmit: true, progress });
  created('L3');
  expect(lookAtDialog()).toMatchObject({ isOpen: false, name: '' });
  expect(look().isWaiting).toBe(true);
  offer(DAY, NIGHT, row('L3', 'Storm'));
  expect(look()).toMatchObject({ list: 'L3', isWaiting: false, message: 'Storm created', navigations: [] });
});

test('an edited list takes the place of the old one, which goes once the new one exists', () => {
  pane.selectedList(DAY);
  show('L1');
  tick('P1');
  navigations = [];
  press(pane.editList);
  expect(lookAtDialog()).toMatchObject({ name: 'Day', asset: 'Area1' });
  const notify = (id: unknown) =>
    dialog.onUserObjectNotify(
      new CustomEvent('', { detail: JSON.stringify({ id, parameter: `Area${id}` }) }),
    );
  notify('6318');
  notify(6321);
  dialog.listTitleValue('Late');
  dialog.submit();
  const created = server.replyTo('updateEquipmentList');
  expect(requests()).toEqual([['updateEquipmentList', null, 'Area6318', 'Late', ['P1']]]);
  // The server may offer the list before it replies.
  offer(DAY, row('L3', 'Late'));
  created('L3');
  expect(requests()).toEqual([['deleteEquipmentList', 'L1']]);
  expect(look()).toMatchObject({ list: 'L3', isWaiting: false, message: 'Late saved' });
  expect(navigations).toEqual([{ point: 'L3' }]);
});

test('a late reply leaves alone what the dialog shows now', () => {
  press(pane.newList);
  dialog.listTitleValue('Storm');
  dialog.submit();
  dialog.hide();
  press(pane.newList);
  dialog.listTitleValue('Calm');
  server.replyTo('updateEquipmentList')('L3');
  expect(lookAtDialog()).toMatchObject({ isOpen: true, name: 'Calm' });
  expect(pane.savedMessage).toBe('Storm created');
  // A list that never comes blocks the pane no longer than to the next display.
  show('Area1');
  expect(pane.disabled()).toBe(false);
});

test('a list is deleted when the operator says yes', () => {
  pane.selectedList(DAY);
  tick('P1');
  const ask = vi.fn();
  const listener = bus.subscribe(Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION, ask);
  press(pane.deleteList);
  expect(ask.mock.lastCall?.[0]).toMatchObject({ message: 'Delete List: *Day', timeout: 0, type: 1 });
  ask.mock.lastCall?.[0].cb('N');
  expect(requests()).toEqual([]);
  expect(pane.getItemText(DAY), 'what was changed is still to be saved').toBe('*Day');
  ask.mock.lastCall?.[0].cb('Y');
  const deleted = server.replyTo('deleteEquipmentList');
  expect(requests()).toEqual([['deleteEquipmentList', 'L1']]);
  navigations = [];
  deleted(false);
  expect(look()).toMatchObject({ navigations: [], message: '*Day could not be deleted' });
  deleted(true);
  expect(look()).toMatchObject({ navigations: [{ clearPinPane: 'true' }], message: '*Day deleted' });
  listener.dispose();
});
