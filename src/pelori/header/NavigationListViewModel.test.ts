/*
 * Checks how a navigation list keeps its window of rows, with a server double whose replies each
 * test releases by hand. Opening, stepping and restoring can each send a request; replyTo hands
 * back the function that answers it, so a reply can come late, after further steps or without
 * data. The list and the server are made anew before each test, and takeRequests returns the
 * requests so far and clears them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import { NavigationListViewModel } from './NavigationListViewModel.ts';

let server: ServerDataDouble;
let list: NavigationListViewModel;
beforeEach(() => {
  vi.spyOn(PeloriFunctionalLogger, 'error').mockImplementation(() => {});
  server = new ServerDataDouble();
  list = new NavigationListViewModel();
});
afterEach(() => {
  vi.restoreAllMocks();
});

/** The rows of a table of so many pumps that lie in the window from the offset on. */
const rows = (offset: number, totalRows: number) => ({
  offset,
  totalRows,
  entries: Array.from({ length: Math.min(totalRows - offset, 60) }, (_, position) => ({
    content: { label: `Pump ${offset + position}` },
    command: { action: 'NavigateInternal', context: { point: `P${offset + position}` } },
  })),
});

/** What the operator sees of a list. */
const look = (shown = list) => ({
  isThere: shown.visible(),
  previous: shown.previous.description(),
  next: shown.next.description(),
});

/**
 * The offset is read from the recorded request, so that the reply fits the window the list itself
 * computed: row 100 asks from 100 - 30 = 70, row 2 from 0.
 */
function open(rowIndex: number, totalRows: number): void {
  list.initialise('Cursor', 7, rowIndex);
  const [, , , offset] = server.calls.at(-1) as [string, string, number, number];
  server.replyTo('createNavigationList')('List', rows(offset, totalRows));
}

// The menu has eleven entries at most and shifts near an end of the window. Row 58 of 60 gets the
// window from 28 with 32 items and is item 30 there; the menu starts at min(30 - 5, 32 - 11) = 21,
// which is row 49.
test.each([
  { row: 0, totalRows: 100, menu: [0, 10], previous: '', next: 'Display [Pump 1]' },
  { row: 100, totalRows: 500, menu: [95, 105], previous: 'Display [Pump 99]', next: 'Display [Pump 101]' },
  { row: 2, totalRows: 5, menu: [0, 4], previous: 'Display [Pump 1]', next: 'Display [Pump 3]' },
  { row: 58, totalRows: 60, menu: [49, 59], previous: 'Display [Pump 57]', next: 'Display [Pump 59]' },
  { row: 59, totalRows: 60, menu: [49, 59], previous: 'Display [Pump 58]', next: '' },
])('row $row of $totalRows has its neighbours', ({ row, totalRows, menu, previous, next }) => {
  open(row, totalRows);
  const offered = list.visibleNavList();
  const [first, last] = menu;
  expect(offered[0]?.label()).toBe(`Pump ${first}`);
  expect(offered.at(-1)?.label()).toBe(`Pump ${last}`);
  expect(offered.filter(({ isCurrent }) => isCurrent()).map(({ label }) => label())).toEqual([`Pump ${row}`]);
  expect(look()).toEqual({ isThere: true, previous, next });
  expect(list.enablePrevious()).toBe(previous !== '');
  expect(list.enableNext()).toBe(next !== '');
});

test('steps lead through the whole list', () => {
  open(50, 200);
  expect(list.next.command).toMatchObject({
    action: 'command.NavigateInternal',
    context: { point: 'P51' },
    parentContext: { type: 'NavigationFrom_NavigationList', rowIndex: 51, listId: 'List' },
  });
  // Drops the request that opening made, so that the checks below see new ones alone.
  server.takeRequests();
  // The window holds rows 20 to 79, and the next is asked for from item 60 - 10 = 50 on. Row 69 is
  // item 49, row 70 is item 50.
  list.updateIndex(69);
  expect(server.takeRequests()).toEqual([]);
  list.updateIndex(70);
  expect(server.calls).toHaveLength(1);
  const reply = server.replyTo('getNavigationListData');
  expect(server.takeRequests()).toEqual([['getNavigationListData', 'List', 40, 60]]);
  // The operator steps on before the reply comes. The new window is read around the row that is
  // current by then, 71 - 40 = 31, not around the row of the request.
  list.updateIndex(71);
  reply(rows(40, 200));
  expect(list.next.label()).toBe('Pump 72');
  expect(list.currentItemIndex).toBe(31);
});

test('a saved list is found again, at the row that the navigation names', () => {
  open(50, 200);
  const state = list.getState();
  server.takeRequests();
  // The row of the navigation wins over the saved 50. Row 55 lies well inside the window still
  // held, so nothing is requested.
  list.restoreState(state, { type: 'NavigationFrom_NavigationList', rowIndex: 55 });
  expect(server.takeRequests()).toEqual([]);
  expect(list.next.label()).toBe('Pump 56');

  const other = new NavigationListViewModel();
  other.restoreState(state);
  const reply = server.replyTo('getNavigationListData');
  expect(server.takeRequests()).toEqual([['getNavigationListData', 'List', 20, 60]]);
  expect(other.visible()).toBe(false);
  // List and row are set before the reply, so a state saved meanwhile already names row 50 and
  // later finds the list open.
  const early = other.getState();
  reply(rows(20, 200));
  expect(look(other)).toMatchObject({ isThere: true, next: 'Display [Pump 51]' });
  other.restoreState(early);
  expect(look(other)).toMatchObject({ isThere: true, next: 'Display [Pump 51]' });

  other.restoreState(null);
  expect(other.visible()).toBe(false);
  expect(other.enableNavList()).toBe(false);
  expect(other.getState()).toEqual({ listId: null, currentRowIndex: -1 });
});

test('a display that was left before its list came finds it on the way back', () => {
  list.initialise('Cursor', 7, 12);
  const early = list.getState();
  const reply = server.replyTo('createNavigationList');
  // The saved state has no list id yet, only its source. The list on its way has the same source,
  // so the restore leaves it alone and the reply still counts.
  list.restoreState(early);
  reply('List', rows(0, 60));
  list.updateIndex(13);
  list.restoreState(early);
  expect(look()).toMatchObject({ isThere: true, next: 'Display [Pump 13]' });

  open(3, 10);
  list.initialise('Cursor', 8, 3);
  // The table has moved on to update 8, so the source no longer matches and the state has no id to
  // ask for: the list closes.
  list.restoreState(early);
  expect(look().isThere).toBe(false);
});

test('a reply that comes too late does not open the list of another table', () => {
  list.initialise('Cursor 1', 0, 0);
  const late = server.replyTo('createNavigationList');
  list.initialise('Cursor 2', 0, 3);
  server.replyTo('createNavigationList')('List 2', rows(0, 10));
  // Each initialise and reset raises the generation, and a callback that holds an earlier one does
  // nothing.
  late('List 1', rows(0, 2));
  expect(list.listId).toBe('List 2');
  expect(list.next.label()).toBe('Pump 4');
  list.initialise('Cursor 3', 0, 0);
  const afterReset = server.replyTo('createNavigationList');
  list.reset();
  afterReset('List 3', rows(0, 10));
  expect(list.listId).toBeNull();
  expect(list.visible()).toBe(false);
});

test('without data a list stays as it was, or closed', () => {
  list.initialise('Cursor', 0, 0);
  server.replyTo('createNavigationList')('List', null);
  expect(list.listId).toBeNull();
  expect(list.visible()).toBe(false);
  open(50, 200);
  list.updateIndex(75);
  server.replyTo('getNavigationListData')(null);
  // Row 75 is still in the old window of 20 to 79, which a failed request for the next one leaves
  // in place.
  expect(look()).toMatchObject({ isThere: true, next: 'Display [Pump 76]' });
  // Reopening leaves the list visible while it waits; the reply without data is what closes it.
  list.restoreState({ listId: 'Gone', currentRowIndex: 1 });
  server.replyTo('getNavigationListData')(null);
  expect(list.listId).toBeNull();
  expect(list.visible()).toBe(false);
});
