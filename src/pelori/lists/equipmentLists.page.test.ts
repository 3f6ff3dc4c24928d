import ko from 'knockout';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { safeArray } from '#hosts/station/SafeArrayDouble.ts';
import { StationDouble } from '#hosts/station/StationDouble.ts';
import { BindingsRegistry } from '#pelori/app/BindingsRegistry.ts';
import type { CommandTopic } from '#pelori/commands/CommandBase.ts';
import { EquipmentListProvider } from '#pelori/data/EquipmentListProvider.ts';
import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import type { NavigationRecord } from '#pelori/page/PostboxMessages.ts';
import type { AssetModel } from '#services/wire/generated/PointData.js';
import { ListDialogViewModel } from './ListDialogViewModel.ts';
import { PinPaneViewModel } from './PinPaneViewModel.ts';
import type { MenuRow } from './TabularMenuViewModels.ts';

const station = new StationDouble().install();
const pane = new PinPaneViewModel();
const dialog = new ListDialogViewModel();
let server: ServerDataDouble;
const unanswered: unknown[][] = [];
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
  pane.followDisplay(pointName);
  bus.publish(Constants.TOPIC_ONNAVIGATE, {
    context: { point: pointName, ...inputContext },
    viewContext: { pointName },
  } as NavigationRecord);
};
/** The requests but those for the asset model. */
const requests = () => {
  unanswered.push(...server.calls);
  return server.takeRequests().filter(([operation]) => operation !== 'getAssetModel');
};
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
  // Whoever asks is answered at last, be it that nobody has taken the request.
  for (const [, ...request] of [...unanswered.splice(0), ...server.calls.splice(0)]) {
    (request.at(-1) as (reply: null) => void)(null);
  }
  subscription.dispose();
  dialog.hide();
  bus.clear(Constants.EVENT_ASSETMODEL_CHANGED);
  vi.restoreAllMocks();
});

/** What the station's list tree reports, which has followed the pane by then. */
function tick(...tagNames: string[]): void {
  pane.updateSelectedListItems(pane.selectedListItems());
  pane.select();
  pane.updateSelectedListItems(tagNames);
}

/** What the server says that the lists hold. */
function modelOf(contents: Record<string, string[]>): AssetModel {
  const leaf = (name: string) => ({ name, description: '', children: [] });
  const children = Object.entries(contents).map(([name, items]) => ({
    ...leaf(name),
    children: items.map(leaf),
  }));
  return { assets: null, lists: { ...leaf('$LISTMODEL'), children } };
}

const tellContents = (contents: Record<string, string[]>) =>
  bus.publish(Constants.EVENT_ASSETMODEL_CHANGED, modelOf(contents));

describe('without a list tree', () => {
  test('an edited list has the equipment that the server knows of, and one of unknown content is only renamed', () => {
    tellContents({ L1: ['P1'] });
    for (const list of [DAY, NIGHT]) {
      pane.selectedList(list);
      press(pane.editList);
      dialog.listTitleValue('New');
      dialog.submit();
      dialog.hide();
    }
    expect(requests()).toEqual([
      ['updateEquipmentList', null, 'Area1', 'New', ['P1']],
      ['renameEquipmentList', 'L2', 'New'],
    ]);
  });

  test('the dialog changes the list that it was opened for, also when the pane turns to another', () => {
    tellContents({ L1: ['P1'], L2: ['P2'] });
    pane.selectedList(DAY);
    show('L1');
    pane.selectedList(NIGHT);
    press(pane.editList);
    // Its display doesn't come.
    bus.publish(Constants.TOPIC_NAVIGATING, null);
    expect(chosen()).toBe('L1');
    dialog.listTitleValue('Late');
    dialog.submit();
    const created = server.replyTo('updateEquipmentList');
    expect(requests()).toEqual([['updateEquipmentList', null, 'Area1', 'Late', ['P2']]]);
    created('L3');
    expect(requests()).toEqual([['deleteEquipmentList', 'L2']]);
    expect(look()).toMatchObject({ list: 'L1', isWaiting: false });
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
    pane.updateSelectedListItems([]);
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

  test('a click before the tree has followed is still about the ticks before', () => {
    tellContents({ L1: ['P1', 'P2'], L2: ['P3'] });
    pane.selectedList(DAY);
    report();
    pane.selectedList(NIGHT);
    const follow = report;
    click('/P1');
    expect(enabled()).toEqual({ save: false, edit: false, copy: false });
    data.SelectionListString = 'L2';
    follow();
    expect(look()).toMatchObject({ list: 'L2', hasChanges: false });
    expect(pane.selectedListItems()).toEqual(['P3']);
    tellContents({ L2: ['P3', 'P4'] });
    click('/P1');
    expect(look().hasChanges, 'before the tree shows what somebody else has saved').toBe(false);
  });

  test('what is ticked while a new list is being made stays ticked in it', () => {
    click('/P1');
    press(pane.newList);
    dialog.listTitleValue('Late');
    dialog.submit();
    dialog.hide();
    click('/P1', '/P9');
    server.replyTo('updateEquipmentList')('L3');
    report();
    expect(look()).toMatchObject({ list: 'L3', hasChanges: true });
    expect(ticked).toBe('/P1;/P9');
  });

  test('a copy holds what somebody else has put into the list meanwhile', () => {
    tellContents({ L1: ['P1', 'P2'] });
    pane.selectedList(DAY);
    report();
    press(pane.copyList);
    equipment.L1 = '/P1;/P3';
    const answer = server.replyTo('getAssetModel');
    answer(modelOf({ L1: ['P1', 'P3'] }));
    report();
    dialog.submit();
    equipment.L1 = '/P1;/P2';
    expect(requests()).toEqual([['updateEquipmentList', null, 'Area1', 'Day', ['P1', 'P3']]]);
  });

  test('a list that somebody else deletes leaves what is ticked and not saved', () => {
    pane.selectedList(DAY);
    report();
    click('/P1', '/P9');
    const told = vi.fn();
    const listener = bus.subscribe(Constants.TOPIC_SHOW_NOTIFICATION, ({ title }) => told(title));
    offer(NIGHT, LATE);
    report();
    listener.dispose();
    expect(told.mock.calls).toEqual([['Day has been renamed or deleted']]);
    expect(look()).toMatchObject({ list: undefined, hasChanges: true });
    expect([ticked, pane.selectedListItems()]).toEqual(['/P1;/P9', ['P1', 'P9']]);
  });

  test('a list with the equipment that is ticked already needs no report', () => {
    tellContents({ L2: ['P3'], L3: ['P3'] });
    pane.selectedList(NIGHT);
    report();
    pane.selectedList(LATE);
    report();
    expect(enabled()).toEqual({ save: true, edit: true, copy: true });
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
    show('L1');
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
  expect(navigations.at(-1), 'no list, so its equipment doesn’t stay alone on display').toEqual({
    clearPinPane: 'true',
  });
  offer(DAY, NIGHT);
  expect(chosen()).toBeUndefined();
  expect(pane.newList.visible()).toBe(true);
});

test('beside a display the pane names its list or none, unless ticks would be lost', () => {
  pane.selectedList(DAY);
  show('L1');
  show('L2');
  expect(chosen()).toBe('L2');
  show('Area1');
  expect(chosen()).toBeUndefined();
  show('L3');
  offer(DAY, NIGHT, row('L3', 'Late'));
  expect(chosen(), 'once it is offered').toBe('L3');
  tick('P1');
  show(Constants.POINT_TOPLEVEL_ASSET, { isEditingList: 'true' });
  show('L1');
  expect(look()).toMatchObject({ list: 'L3', hasChanges: true });
  pane.selectedList(NIGHT);
  bus.publish(Constants.TOPIC_NAVIGATING, { point: 'L2' });
  bus.publish(Constants.TOPIC_NAVIGATING, null);
  expect(look(), 'when the display of another doesn’t come').toMatchObject({ list: 'L3', hasChanges: true });
  expect(pane.selectedListItems()).toEqual(['P1']);
  pane.selectedList(DAY);
  tick('P2');
  pane.selectedList(NIGHT);
  bus.publish(Constants.TOPIC_NAVIGATING, null);
  expect(look(), 'nor that of the list before').toMatchObject({ list: 'L1', hasChanges: true });
  expect(pane.selectedListItems()).toEqual(['P2']);
});

test.each([
  { place: 'the display of all equipment', isElsewhere: false, list: 'L1', led: [{ point: 'L1' }] },
  { place: 'another', isElsewhere: true, list: undefined, led: [] },
])('a list that is saved leads from $place to $led', ({ isElsewhere, list, led }) => {
  pane.selectedList(DAY);
  show('L1');
  tick('P1');
  show(Constants.POINT_TOPLEVEL_ASSET, { isEditingList: 'true' });
  press(pane.saveList);
  if (isElsewhere) show(Constants.POINT_TOPLEVEL_ASSET, { view: 'alarms' });
  navigations = [];
  server.replyTo('updateEquipmentList')('L1');
  expect(look()).toMatchObject({ list, hasChanges: false, navigations: led });
});

test('a display is restored with its list, even before that is offered', () => {
  pane.selectedList(NIGHT);
  show('L2');
  const state = JSON.parse(JSON.stringify(pane.getState()));
  pane.selectedList(DAY);
  show('L1');
  show('L2');
  pane.restoreState(state);
  expect(chosen()).toBe('L2');
  offer(DAY);
  pane.restoreState(state);
  expect(chosen()).toBeUndefined();
  offer(DAY, NIGHT);
  expect(chosen()).toBe('L2');
  expect(navigations).toHaveLength(2);
  offer();
  pane.restoreState(state);
  expect(pane.equipmentLists(), 'the server has none left').toEqual([]);
});

test('who sees the last list, which somebody else deletes, is led to all equipment', () => {
  pane.selectedList(DAY);
  show('L1');
  offer();
  expect(look()).toMatchObject({ list: undefined, hasChanges: false, navigations: [{ point: 'L1' }, null] });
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

test('a list counts as saved once the server says so, and what is saved meanwhile follows', () => {
  pane.selectedList(DAY);
  tick('P1');
  press(pane.saveList);
  press(pane.saveList);
  let answer = server.replyTo('updateEquipmentList');
  expect(requests()).toEqual([['updateEquipmentList', 'L1', null, null, ['P1']]]);
  answer('');
  expect(look()).toMatchObject({ hasChanges: true, message: 'Day could not be saved' });
  expect(requests()).toEqual([]);

  press(pane.saveList);
  tick('P1', 'P2');
  press(pane.saveList);
  answer = server.replyTo('updateEquipmentList');
  requests();
  answer('L1');
  expect(look()).toMatchObject({ hasChanges: true, message: 'Saving Day' });
  answer = server.replyTo('updateEquipmentList');
  expect(requests()).toEqual([['updateEquipmentList', 'L1', null, null, ['P1', 'P2']]]);
  answer('L1');
  expect(look()).toMatchObject({ hasChanges: false, message: 'Day saved' });
});

test('what somebody else has saved since is only replaced when the list is saved again', () => {
  tellContents({ L1: ['P1'] });
  pane.selectedList(DAY);
  pane.updateSelectedListItems(['P1']);
  tick('P1', 'P2');
  const told = vi.fn();
  const listener = bus.subscribe(Constants.TOPIC_SHOW_NOTIFICATION, ({ title }) => told(title));
  const save = () => {
    press(pane.saveList);
    server.replyTo('getAssetModel')(modelOf({ L1: ['P1', 'P3'] }));
    return requests();
  };
  expect(save()).toEqual([]);
  expect(told.mock.calls).toEqual([['Day could not be saved']]);
  expect(look().hasChanges).toBe(true);
  expect(save()).toEqual([['updateEquipmentList', 'L1', null, null, ['P1', 'P2']]]);
  listener.dispose();
});

test('what is ticked without a click is no change of somebody else’s, and stays ticked', () => {
  tellContents({ L1: ['P1'] });
  pane.updateSelectedListItems([]);
  pane.selectedList(DAY);
  server.replyTo('getAssetModel')(modelOf({ L1: ['P1', 'P2'] }));
  show('L1');
  // The tree may tick one by one what the list holds.
  for (const ticked of [[], ['P1'], ['P1', 'P2']]) pane.updateSelectedListItems(ticked);
  expect(look().hasChanges).toBe(false);
  let held = ['P1', 'P2'];
  for (const ticked of [
    ['P1', 'P2', 'P3'],
    ['P1', 'P2', 'P3', 'P4'],
  ]) {
    pane.updateSelectedListItems(ticked);
    navigations = [];
    press(pane.saveList);
    server.replyTo('getAssetModel')(modelOf({ L1: held }));
    const answer = server.replyTo('updateEquipmentList');
    expect(requests()).toEqual([['updateEquipmentList', 'L1', null, null, ticked]]);
    answer('L1');
    pane.updateSelectedListItems(ticked);
    expect(look(), 'with what was added').toMatchObject({
      hasChanges: false,
      navigations: [{ point: 'L1' }],
    });
    held = ticked;
  }
});

test('a list that is saved without a change leads nowhere, unless its display is older than what it holds', () => {
  let held = ['P1'];
  const startSave = () => {
    navigations = [];
    press(pane.saveList);
    server.replyTo('getAssetModel')(modelOf({ L1: held }));
    return server.replyTo('updateEquipmentList');
  };
  const save = () => {
    startSave()('L1');
    return navigations;
  };
  tellContents({ L1: held });
  pane.selectedList(DAY);
  pane.updateSelectedListItems(held);
  show('L1', { view: 'alarms' });
  expect(save()).toEqual([]);

  const home = { point: Constants.POINT_TOPLEVEL_ASSET };
  bus.publish(Constants.TOPIC_NAVIGATING, { ...home, clearPinPane: 'true' });
  expect(save(), 'on the way home').toEqual([]);
  tick('P1', 'P2');
  tick('P1');
  bus.publish(Constants.TOPIC_NAVIGATING, { ...home, ...(navigations.at(-1) as object) });
  expect(save(), 'on the way to where ticks lead').toEqual([{ point: 'L1' }]);
  bus.publish(Constants.TOPIC_NAVIGATING, null);

  held = ['P1', 'P2'];
  tellContents({ L1: held });
  pane.updateSelectedListItems(held);
  expect(save(), 'after a change by somebody else').toEqual([{ point: 'L1' }]);
  show('L1');
  expect(save()).toEqual([]);

  pane.updateSelectedListItems(['P1']);
  const answer = startSave();
  show('L1');
  answer('L1');
  held = ['P1'];
  pane.updateSelectedListItems(['P1', 'P2']);
  expect(save(), 'after a change back to what it seemed to hold').toEqual([{ point: 'L1' }]);
});

test('a copy that is saved before its display has come stays chosen', () => {
  const contents = { L1: ['P1'], L2: ['P1'] };
  tellContents(contents);
  show('L1');
  pane.updateSelectedListItems(['P1']);
  pane.selectedList(NIGHT);
  bus.publish(Constants.TOPIC_NAVIGATING, { point: 'L2' });
  press(pane.saveList);
  server.replyTo('getAssetModel')(modelOf(contents));
  server.replyTo('updateEquipmentList')('L2');
  const list = chosen();
  bus.publish(Constants.TOPIC_NAVIGATING, null);
  expect(list).toBe('L2');
});

test('a tree that ticks anew what it already shows, or knows of a change first, changes nothing itself', () => {
  tellContents({ L1: ['P1', 'P2'] });
  pane.updateSelectedListItems(['P1', 'P2']);
  pane.selectedList(DAY);
  show('L1');
  navigations = [];
  for (const ticked of [[], ['P1'], ['P1', 'P2']]) pane.updateSelectedListItems(ticked);
  expect(look()).toMatchObject({ hasChanges: false, navigations: [] });
  pane.updateSelectedListItems(['P1', 'P3']);
  tellContents({ L1: ['P1', 'P3'], L2: ['P4'] });
  expect(look()).toMatchObject({ list: 'L1', hasChanges: false });

  pane.selectedList(NIGHT);
  pane.updateSelectedListItems(['P4']);
  pane.updateSelectedListItems(['P4', 'P5']);
  press(pane.saveList);
  pane.updateSelectedListItems(['P4']);
  bus.publish(Constants.TOPIC_NAVIGATING, null);
  expect(look(), 'what is ticked while the list is saved').toMatchObject({ list: 'L2', hasChanges: true });
});

test('what was saved a moment ago is no change of somebody else’s', () => {
  tellContents({ L1: ['P1'] });
  pane.selectedList(DAY);
  pane.updateSelectedListItems(['P1']);
  tick('P1', 'P2');
  press(pane.saveList);
  server.replyTo('getAssetModel')(modelOf({ L1: ['P1'] }));
  tick('P1', 'P2', 'P3');
  press(pane.saveList);
  const answer = server.replyTo('updateEquipmentList');
  requests();
  answer('L1');
  server.replyTo('getAssetModel')(modelOf({ L1: ['P1', 'P2'] }));
  expect(requests()).toEqual([['updateEquipmentList', 'L1', null, null, ['P1', 'P2', 'P3']]]);
});

test('an unsaved change that comes back with its display is no change of somebody else’s', () => {
  const contents = { L1: ['P1'], L2: ['P3'] };
  tellContents(contents);
  pane.selectedList(DAY);
  show('L1');
  tick('P1', 'P2');
  const state = pane.getState();
  pane.selectedList(NIGHT);
  pane.restoreState(state);
  press(pane.saveList);
  server.replyTo('getAssetModel')(modelOf(contents));
  expect(requests()).toEqual([['updateEquipmentList', 'L1', null, null, ['P1', 'P2']]]);
});

test('a change that was saved after its display was left comes back as saved', () => {
  pane.selectedList(DAY);
  show('L1');
  tick('P1', 'P2');
  show(Constants.POINT_TOPLEVEL_ASSET, { isEditingList: 'true' });
  const state = pane.getState();
  pane.clearView();
  tellContents({ L1: ['P2', 'P1'] });
  pane.restoreState(state);
  expect(look()).toMatchObject({ list: undefined, hasChanges: false });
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
  const progress = 'Storm was not confirmed. Check the name and the lists before you try again.';
  expect(lookAtDialog()).toMatchObject({ isOpen: true, canSubmit: true, progress });
  dialog.submit();
  server.replyTo('updateEquipmentList')('L3');
  expect(lookAtDialog()).toMatchObject({ isOpen: false, name: '' });
  expect(look().isWaiting).toBe(true);
  offer(DAY, NIGHT, row('L3', 'Storm'));
  expect(look()).toMatchObject({ list: 'L3', isWaiting: false, message: 'Storm created' });
  expect(navigations).toEqual([{ point: 'L3' }]);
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
  const hidden = vi.fn();
  const listener = bus.subscribe(Constants.TOPIC_HIDE_NOTIFICATION, hidden);
  created('L3');
  listener.dispose();
  expect(hidden, 'that somebody else has changed the old one').toHaveBeenCalledWith('list L1');
  expect(requests()).toEqual([['deleteEquipmentList', 'L1']]);
  expect(look()).toMatchObject({ list: 'L3', isWaiting: false, message: 'Late saved' });
  expect(navigations).toEqual([{ point: 'L3' }]);
});

test('a list that somebody else deletes while the dialog is open is made anew of what is ticked, and chosen', () => {
  pane.selectedList(DAY);
  tick('P1');
  press(pane.editList);
  offer(NIGHT);
  dialog.submit();
  server.replyTo('updateEquipmentList')('L3');
  offer(NIGHT, row('L3', 'Day'));
  expect(look()).toMatchObject({ list: 'L3', hasChanges: false });
});

test.each([
  { offers: 'at once', rows: [] },
  { offers: 'one after the other', rows: [DAY, row('L3', 'Late')] },
])(
  'a list that is chosen under its old name is the edited one, also when the server tells that $offers',
  ({ rows }) => {
    const told = vi.fn();
    const listener = bus.subscribe(Constants.TOPIC_SHOW_NOTIFICATION, told);
    tellContents({ L1: ['P1'] });
    pane.selectedList(DAY);
    press(pane.editList);
    dialog.submit();
    server.replyTo('updateEquipmentList')('L3');
    pane.selectedList(DAY);
    show('L1');
    navigations = [];
    if (rows.length > 0) offer(...rows);
    offer(row('L3', 'Late'));
    expect(look()).toMatchObject({ list: 'L3', isWaiting: false, navigations: [{ point: 'L3' }] });
    expect(told).not.toHaveBeenCalled();
    listener.dispose();
  },
);

test('a new list with the tag name of one that was edited is another list', () => {
  EquipmentListProvider.editList('L1', 'Late', '', []);
  server.replyTo('updateEquipmentList')('L3');
  offer(NIGHT);
  expect(pane.presentNameOf('L1')).toBe('L3');
  EquipmentListProvider.createList('Storm', '', []);
  server.replyTo('updateEquipmentList')('L1');
  expect(pane.presentNameOf('L1')).toBe('L1');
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
  expect(pane.disabled()).toBe(true);
  // A list that never comes blocks the pane no longer than to the next display.
  show('Area1');
  expect(pane.disabled()).toBe(false);
});

test('a list is deleted when the operator says yes', () => {
  pane.selectedList(DAY);
  show('L1');
  tick('P1');
  const [ask, hidden] = [vi.fn(), vi.fn()];
  const listeners = [
    bus.subscribe(Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION, ask),
    bus.subscribe(Constants.TOPIC_HIDE_NOTIFICATION, hidden),
  ];
  press(pane.deleteList);
  expect(ask.mock.lastCall?.[0]).toMatchObject({ message: 'Delete List: *Day', timeout: 0, type: 1 });
  ask.mock.lastCall?.[0].cb('N');
  expect(requests()).toEqual([]);
  expect(pane.getItemText(DAY), 'what was changed is still to be saved').toBe('*Day');
  ask.mock.lastCall?.[0].cb('Y');
  const deleted = server.replyTo('deleteEquipmentList');
  const state = pane.getState();
  expect(requests()).toEqual([['deleteEquipmentList', 'L1']]);
  navigations = [];
  deleted(false);
  expect(look()).toMatchObject({ navigations: [], message: '*Day could not be deleted' });
  deleted(true);
  expect(look()).toMatchObject({ list: undefined, navigations: [null], message: '*Day deleted' });
  expect(hidden, 'that it is to be saved again').toHaveBeenCalledWith('list L1');
  pane.restoreState(state);
  expect(chosen(), 'after the way back to an earlier display').toBeUndefined();
  for (const listener of listeners) listener.dispose();
});

test.each([
  { button: 'copyList', goTo: 'display', list: undefined },
  { button: 'copyList', goTo: 'list', list: 'L2' },
  { button: 'editList', goTo: 'display', list: undefined },
  { button: 'editList', goTo: 'list', list: 'L2' },
  { button: 'deleteList', goTo: 'display', list: undefined },
  { button: 'deleteList', goTo: 'list', list: 'L2' },
] as const)('a late answer to $button leaves the operator at another $goTo', ({ button, goTo, list }) => {
  const confirmation = bus.subscribe(Constants.TOPIC_COMMAND_GET_DELETE_CONFIRMATION, ({ cb }) => cb?.('Y'));
  tellContents({ L1: ['P1'], L2: ['P1'] });
  pane.selectedList(DAY);
  show('L1');
  pane.updateSelectedListItems(['P1']);
  press(pane[button]);
  dialog.submit();
  dialog.hide();
  confirmation.dispose();
  const answer = server.replyTo(button === 'deleteList' ? 'deleteEquipmentList' : 'updateEquipmentList');
  if (goTo === 'list') pane.selectedList(NIGHT);
  else bus.publish(Constants.TOPIC_NAVIGATING, { point: 'Area1' });
  navigations = [];
  answer('L3');
  offer(NIGHT, row('L3', 'Late'));
  show(list ?? 'Area1');
  bus.publish(Constants.TOPIC_NAVIGATING, null);
  expect(look()).toMatchObject({ list, isWaiting: false, navigations: [] });
});
