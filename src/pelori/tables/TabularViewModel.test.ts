/*
 * Drives a table's view model through its whole life against a double of the server, and checks
 * both what the operator would see and what the server is asked. Before each test a fresh double
 * and an empty list of tables are set up; afterwards the tables are destroyed and the shared bus
 * is cleared. A test opens a table, keeps the reply function of its cursor to push further
 * updates, and compares one snapshot of the table's observables with what it expects. Taking the
 * requests also empties the list, so each check covers what was sent since the one before.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type LogMessage, messageText } from '#core/logging/LogMessage.ts';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import type { CorvaneServices } from '#pelori/data/CorvaneServices.ts';
import { ServerDataProvider } from '#pelori/data/ServerDataProvider.ts';
import type { UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ViewModelSelector } from '#pelori/elements/ViewModelSelector.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PeloriFunctionalLogger } from '#pelori/page/PeloriFunctionalLogger.ts';
import type { StateMap } from '#pelori/sections/ContentViewModelBase.ts';
import { TabularViewModel } from './TabularViewModel.ts';

/**
 * The flags mix booleans with the strings 'true' and 'false', as both forms have to be understood.
 * The type and table of the context make up the key Key_Pump_T1 under which the state is saved,
 * and labelPrefix and label together give the title 'Area Pumps'.
 */
const PART = {
  type: 'tabular',
  name: 'Pumps',
  labelPrefix: 'Area',
  label: 'Pumps',
  context: { type: 'Pump', table: 'T1' },
  expanded: 'true',
  columnDefinition: [
    { name: 'Name', elementType: 'alphanumeric', sortable: true },
    { name: 'Flow', elementType: 'alphanumeric', sortable: 'true' },
  ],
  configuredFilters: [{ name: 'Running' }, { name: 'Stopped' }],
};
const ASSET = { pointName: 'Area1', pointType: 'asset' };
/**
 * The filter sent when the operator has chosen nothing: it still limits the table to its asset.
 * Tests spread it and replace one field, so that the rest of the filter is checked too.
 */
const UNFILTERED = { assets: ['Area1'], namedFilters: [] };

/**
 * Both are replaced before each test. The helpers read the variable when they are called, so a
 * test may put another double here before it makes its tables.
 */
let server: ServerDataDouble;
let tables: TabularViewModel[];

beforeEach(() => {
  server = new ServerDataDouble();
  tables = [];
  ViewModelSelector.addViewModelType('alphanumeric', PointParamViewModel);
  // Runs the callback at once, so that rows stand in the table as soon as a push returns. The test
  // about loading element types replaces this to hold the callback back.
  vi.spyOn(CellViewModelSelector, 'ensureViewModelsAvailable').mockImplementation((_, onReady) =>
    onReady?.(),
  );
});
afterEach(() => {
  // Some tests have destroyed a table themselves, so a table has to bear being destroyed a second
  // time.
  for (const table of tables) table.destroy();
  // The bus outlives a test, and a shortcut published before a table exists still reaches that
  // table when it starts. Left uncleared, the filter of one test could change the first request of
  // the next.
  for (const topic of [Constants.TOPIC_FILTER_SHORTCUT, Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED] as const)
    bus.clear(topic);
  vi.restoreAllMocks();
});

/**
 * The parts are merged at the top level only: a test that passes a context or a list of columns
 * replaces it whole. The configuration is set before the table is initialised, and the table is
 * recorded first, so that it is cleaned up even if initialising throws.
 */
function makeTable(part: object = {}, stateMap: StateMap | null = null, config: object = {}) {
  const table = new TabularViewModel();
  tables.push(table);
  table.setConfig({ autoSubscribe: true, persistOffset: false, ...config });
  table.initialise({ ...PART, ...part }, stateMap, ASSET);
  return table;
}

/** A table whose cursor is open; `push` hands it an update as the server does. */
function openTable(first: object = update(0, [1, 2])) {
  // The reply to the request for the cursor stays in use after the first answer: later calls with
  // the same cursor id stand for updates that the server sends unasked, and null in place of an
  // update for its silence. The opening request is taken off the list, so that a test sees just
  // what follows.
  const table = makeTable();
  const reply = server.replyTo('createTableCursor');
  const push = (next: object | null) => reply('Cursor1', next);
  push(first);
  server.takeRequests();
  return { table, push };
}

/** The one request that the server has got, without what stays as it was; it answers with this update. */
function takeAnsweredRequest(answer: object) {
  // The requests are taken before the answer is given, so whatever the answer sets off is left for
  // the next check. A null sort or filter becomes undefined, which toEqual treats as a missing
  // field; a test therefore names a sort or filter only where it expects one to be sent.
  const reply = server.replyTo('updateTableCursor');
  const [[, , sort, filter, offset, size] = [], ...others] = server.takeRequests();
  expect(others).toEqual([]);
  reply(answer);
  return { sort: sort ?? undefined, filter: filter ?? undefined, offset, size };
}

const takeOperations = () => server.takeRequests().map(([operation]) => operation);

/** Rows whose flows have these values; a partial update leaves out what is null. */
function update(
  sequenceNo: number,
  flows: (number | null)[],
  {
    completeData = true,
    offset = 0,
    ...fields
  }: { completeData?: boolean; offset?: number; [field: string]: unknown } = {},
) {
  // The index counts within the whole table: flows [null, 0] at offset 30 become rows 30 and 31. A
  // null flow gives a cell without a source, which a complete row shows as null and a partial one
  // leaves at its former value. Other fields may override the defaults, such as totalRows, but not
  // the rows, which are set last.
  return {
    sequenceNo,
    totalRows: 40,
    updateId: sequenceNo,
    ...fields,
    rows: flows.map((data, position) => ({
      index: offset + position,
      completeData,
      cells: [{}, data === null ? {} : { source: { quality: 0x3c0, value: { data } } }],
    })),
  };
}
/**
 * Its rows start at index 0. A partial update for another page has to be made with update and an
 * offset.
 */
const change = (sequenceNo: number, ...flows: (number | null)[]) =>
  update(sequenceNo, flows, { completeData: false });

/**
 * Takes the second cell, as the rows made above carry their value in the Flow column and leave
 * Name empty.
 */
const flowIn = (table: TabularViewModel, row: number) =>
  table.rowViewModels()[row]?.cellViewModels()[1] as PointParamViewModel;
const flowsOf = (table: TabularViewModel) =>
  table.rowViewModels().map((_, row) => flowIn(table, row).source.value());

/** What the operator sees of a table. */
const look = (table: TabularViewModel) => ({
  flows: flowsOf(table),
  count: table.titleInfo(),
  firstRow: table.scrollOffset(),
  isOutdated: table.isOutdated(),
  isLoading: table.isLoadingData(),
  notice: table.outdatedNotice.status(),
  age: table.outdatedNotice.age(),
  areRowsWithheld: table.areRowsWithheld(),
  isHeld: table.tableIsLocked(),
  isThere: table.sectionVisible(),
  isOpen: table.isVisible(),
});

const click = (command: object) => bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command });

// Numbers run to 65535 and go on at 0, so 0 comes right after 65535 and is not old. An early
// update waits for those before it: after 4, the updates 7 and 6 are kept until 5 arrives, and
// then all three are shown as 5, 6, 7. In the last case neither update is shown, nor does either
// cause a request.
test.each([
  { case: 'in turn', first: 4, arrivals: [5, 6, 7], applied: [5, 6, 7] },
  { case: 'late, after the ones behind it', first: 4, arrivals: [7, 6, 5], applied: [5, 6, 7] },
  { case: 'across the end of the numbers', first: 65534, arrivals: [1, 0, 65535], applied: [65535, 0, 1] },
  { case: 'twice, whether it waited or not', first: 4, arrivals: [6, 6, 5, 5, 7], applied: [5, 6, 7] },
  { case: 'after a complete one has overtaken it', first: 60000, arrivals: [59999, 100], applied: [] },
])('an update that comes $case is shown in its turn', ({ first, arrivals, applied }) => {
  // Each update carries its own number as its value, so the values that the subscription collects
  // are the order in which updates were applied. The first value, -1, differs from all of them, so
  // that the first one applied is noticed.
  const { table, push } = openTable(update(first, [-1]));
  const shown: unknown[] = [];
  flowIn(table, 0).source.value.subscribe((value) => shown.push(value));
  for (const number of arrivals) push(change(number, number));
  expect(shown).toEqual(applied);
  expect(server.takeRequests()).toEqual([]);
});

// Updates 4002 and 4003 wait for 4001, which never comes. The complete update 0 ends that wait and
// sets the count, so that 1 is its successor and not an old number. The null in it keeps the 3,
// and the flows become 3 and 5.
test('a server that counts its updates anew is followed from its next complete one', () => {
  const { table, push } = openTable(update(4000, [1, 2]));
  for (const number of [4002, 4003]) push(change(number, 9));
  push(update(0, [3, 4]));
  push(change(1, null, 5));
  expect(look(table)).toMatchObject({ flows: [3, 5], isOutdated: false });
  expect(server.takeRequests()).toEqual([]);
});

// Update 1 is missing after 0. The ten updates 2 to 11 may wait for it without a request; 12 is
// one too many, and the table asks for its window again. Old rows stay in view, marked as
// outdated, until complete ones come.
test('a lost update costs one request for the whole window, whose rows count whatever their number', () => {
  const { table, push } = openTable();
  for (let number = 2; number <= 11; number++) push(change(number, number));
  expect(server.takeRequests()).toEqual([]);
  const debug = vi.spyOn(PeloriFunctionalLogger, 'debug');
  push(change(12, 12));
  expect(debug.mock.calls.map((call) => messageText(call.at(-1) as LogMessage))).toContainEqual(
    expect.stringMatching(/10 .*seq no 12, expected 1, syncing view window/),
  );
  expect(look(table)).toMatchObject({ flows: [1, 2], isOutdated: true });
  const reply = server.replyTo('updateTableCursor');
  expect(server.takeRequests()).toEqual([['updateTableCursor', 'Pumps', null, null, 0, 15]]);
  // It has overtaken the answer.
  push(update(14, [7, 8]));
  // Answer 13 comes after the complete update 14 and must not set the rows back to 5 and 6. Update
  // 15 then follows 14: its null keeps the 7, and its 9 replaces the 8.
  reply(update(13, [5, 6]));
  push(change(15, null, 9));
  expect(look(table)).toMatchObject({ flows: [7, 9], isOutdated: false });
});

// A choice marks the rows as outdated at once, but the notice stays empty while the answer may
// still come. After a refusal it is unknown whether an update belongs to the old choice or the new
// one, so even complete rows are not shown. Only a new cursor makes the table live again.
test.each([
  { choice: 'another sort', choose: (table: TabularViewModel) => table['_setSort']('Flow', 'ascending') },
  { choice: 'a filter', choose: () => click({ ownerName: 'Pumps', name: 'Running' }) },
  { choice: 'another page', choose: (table: TabularViewModel) => table.paginationControl.nextPage() },
])('$choice that the server refuses leaves old rows, which no update makes live', ({ choose }) => {
  const { table, push } = openTable();
  choose(table);
  expect(look(table)).toMatchObject({ isOutdated: true, notice: '' });
  const reply = server.replyTo('updateTableCursor');
  push(update(1, [3, 4]));
  reply(null);
  push(update(2, [5, 6]));
  expect(look(table)).toMatchObject({ flows: [1, 2], notice: 'Not live' });

  // Drops the refused request, so that the operations below are those of the reload alone.
  server.takeRequests();
  table.reload();
  const replyToNext = server.replyTo('createTableCursor');
  expect(takeOperations()).toEqual(['destroyCursor', 'createTableCursor']);
  replyToNext('Cursor2', update(0, [7]));
  expect(look(table)).toMatchObject({ flows: [7], isOutdated: false });
});

// One request is under way at a time. The second page step and the sort are gathered and sent
// together once the answer is in: offset 0 goes to 15, then to 30. The rows for offset 15 are no
// longer wanted by then and are not shown.
test('what is chosen while the server owes an answer is asked for after it', () => {
  const { table, push } = openTable();
  table.paginationControl.nextPage();
  const reply = server.replyTo('updateTableCursor');
  server.takeRequests();
  table.paginationControl.nextPage();
  table['_setSort']('Flow', 'ascending');
  expect(server.takeRequests()).toEqual([]);
  reply(update(1, [3, 4], { offset: 15 }));
  expect(look(table)).toMatchObject({ flows: [1, 2], isOutdated: true });
  const replyToLast = server.replyTo('updateTableCursor');
  expect(server.takeRequests()).toEqual([
    [
      'updateTableCursor',
      'Pumps',
      { orderedSorts: [{ column: 'Flow', direction: 'ascending' }] },
      null,
      30,
      15,
    ],
  ]);
  // It was sent after the answer, but has overtaken it.
  push(update(5, [null, 9], { completeData: false, offset: 30 }));
  // The partial update 5 has waited for this answer. Applied to its rows 7 and 8, it keeps the 7
  // and puts 9 in place of the 8; had it been dropped as out of turn, the 9 would be lost.
  replyToLast(update(4, [7, 8], { offset: 30 }));
  expect(look(table)).toMatchObject({ flows: [7, 9], isOutdated: false });
});

// The sort is chosen before the cursor exists, so it is sent after the first answer. Answers 3 and
// 5 count although 1, 2 and 4 have not been seen. When these arrive they are behind 5, and must
// neither change the rows nor mark them as outdated.
test('updates that answers have overtaken are no sign of trouble', () => {
  const table = makeTable();
  const push = server.replyTo('createTableCursor');
  table['_setSort']('Flow', 'ascending');
  push('Cursor1', update(0, [1, 2]));
  server.replyTo('updateTableCursor')(update(3, [3, 4]));
  table['_setSort']('Flow', 'descending');
  server.replyTo('updateTableCursor')(update(5, [5, 6]));
  for (const number of [1, 2, 4]) push('Cursor1', change(number, 7, 8));
  expect(look(table)).toMatchObject({ flows: [5, 6], isOutdated: false });
});

test('a table that never got an answer says so, and still takes a late one', () => {
  const table = makeTable();
  const reply = server.replyTo('createTableCursor');
  reply(null, null);
  expect(look(table)).toMatchObject({ isLoading: false, notice: 'The server does not answer' });
  reply('Cursor1', update(0, [1]));
  expect(look(table)).toMatchObject({ notice: '', flows: [1] });

  // For the next asset no rows have come yet, so the notice is the one of a table without an
  // answer, and there is no age to tell, although the table had rows of the asset before.
  table.updateDefinition(PART, null, { pointName: 'Area2' });
  server.replyTo('updateTableCursor')(null);
  expect(look(table)).toMatchObject({ notice: 'The server does not answer', age: '' });
});

test('a table that never got an answer asks again by itself, until it has rows or is gone', () => {
  vi.useFakeTimers();
  // Registered at once, so that the real clock returns even when an expectation below fails.
  onTestFinished(() => void vi.useRealTimers());
  const waitAMinute = () => {
    server.takeRequests();
    vi.advanceTimersByTime(60_000);
  };
  makeTable();
  // Two rounds show that the table goes on asking: the second reply is to a request that the table
  // made by itself after the first minute.
  for (const _ of [1, 2]) {
    server.replyTo('createTableCursor')(null, null);
    waitAMinute();
  }
  const reply = server.replyTo('createTableCursor');
  reply(null, null);
  reply('Cursor1', update(0, [1, 2]));
  // Silence after rows have come is another matter: a new cursor could take away the rows the
  // operator is using, so the table waits for him to reload.
  reply('Cursor1', null);
  waitAMinute();
  expect(server.takeRequests(), 'the operator may be at work in its rows').toEqual([]);

  const closed = makeTable();
  server.replyTo('createTableCursor')(null, null);
  closed.destroy();
  waitAMinute();
  expect(server.takeRequests()).toEqual([]);
});

// Here updates come over the bus with just a cursor id to tell whose they are. A late one from
// Cursor1 could belong to Area1 or Area2 when the table already stands for Area3, so its rows stay
// withheld until another cursor id arrives.
test('over the mobile host, late rows of one asset never stand under the name of the next', () => {
  server = new ServerDataDouble({ publishesUpdates: true });
  const publish = (cursorId: string, updateData: object) =>
    bus.publish('data.update.Pumps', { cursorId, updateData: updateData as UpdateInfo });
  const table = makeTable();
  publish('Cursor1', update(0, [1, 2]));
  table.updateDefinition(PART, null, { pointName: 'Area2' });
  table.updateDefinition(PART, null, { pointName: 'Area3' });
  publish('Cursor1', update(1, [3]));
  expect(look(table)).toMatchObject({ areRowsWithheld: true, isOutdated: true });
  // The filter stands at the same place in a request to create a cursor and in one to update it.
  expect(server.takeRequests().at(-1)?.[3]).toEqual({ ...UNFILTERED, assets: ['Area3'] });
  publish('Cursor2', update(0, [4]));
  expect(look(table)).toMatchObject({ areRowsWithheld: false, isOutdated: false, flows: [4] });
});

// The first update is 3, and 5, 2 and 4 come while nothing can be shown. Once the types are there,
// 2 is dropped as old, 4 turns the flows 1 and 2 into 4 and 2, and 5 makes them 4 and 5. The topic
// is published for each of the three applied updates, after the rows are in place.
test('what arrives while element types load is shown as soon as they are there', () => {
  let onLoaded: (() => void) | null | undefined;
  const load = vi.mocked(CellViewModelSelector.ensureViewModelsAvailable);
  load.mockImplementation((_, onReady) => {
    onLoaded = onReady;
  });
  const tellsOfRows: number[] = [];
  const subscription = bus.subscribe(Constants.TOPIC_DATA_UPDATE, () =>
    tellsOfRows.push(tables[0]?.rowViewModels().length ?? 0),
  );
  const { table, push } = openTable(update(3, [1, 2]));
  push(change(5, null, 5));
  push(change(2, 99, 99));
  push(change(4, 4, null));
  expect(table.rowViewModels()).toEqual([]);
  onLoaded?.();
  expect(flowsOf(table)).toEqual([4, 5]);
  subscription.dispose();
  expect(tellsOfRows).toEqual([2, 2, 2]);

  // A table cleared while its types load must stay empty: the callback that comes later may not
  // bring back rows of a cursor that is gone.
  const cleared = openTable().table;
  cleared.clearTable();
  onLoaded?.();
  expect(cleared.rowViewModels()).toEqual([]);
});

test('a row is reused for whatever stands at its place, and keeps nothing of the row before', () => {
  const { table, push } = openTable(update(0, [1, 2, 3]));
  // A copy, so that all three rows can still be compared if the table shortens its own array.
  const rows = [...table.rowViewModels()];
  const disposed = rows.map((row) => vi.spyOn(row, 'dispose'));
  let notifications = 0;
  table.rowViewModels.subscribe(() => notifications++);

  // Two rows come where three stood: the first two objects stay, and the third is disposed of
  // once. The complete row with a null flow shows null and not the 1 of the row before. The list
  // notifies for the change of length only, so the next update of two rows changes values without
  // a second notification.
  push(update(1, [null, 0], { offset: 30 }));
  expect(table.rowViewModels()).toEqual(rows.slice(0, 2));
  expect(flowsOf(table)).toEqual([null, 0]);
  expect(disposed.map((dispose) => dispose.mock.calls.length)).toEqual([0, 0, 1]);
  push(update(2, [5, 6], { offset: 30 }));
  expect(notifications).toBe(1);
  expect(flowIn(table, 1).command.parentContext).toEqual({
    type: 'NavigationFrom_TabularSummary',
    viewContext: ASSET,
    tableContext: PART.context,
    tableCursorId: 'Cursor1',
    tableUpdateId: 2,
    tableTitle: 'Area Pumps',
    rowIndex: 31,
  });
});

// The partial update 2 is in turn, but its row went with update 1, so there is nothing to apply it
// to. Building a row from it would show half a row as if it were whole; the table asks for its
// window instead.
test('a change of a row that is gone costs one request for the whole window, whose rows count', () => {
  const { table, push } = openTable(update(0, [1]));
  push(update(1, [], { totalRows: 0 }));
  push(change(2, 5));
  expect(look(table)).toMatchObject({ flows: [], notice: 'Not live' });
  takeAnsweredRequest(update(3, [5]));
  push(change(4, 6));
  expect(look(table)).toMatchObject({ flows: [6], isOutdated: false });
  expect(server.takeRequests()).toEqual([]);
});

// The data may be malformed in ways that are costly to follow: filling the gap between indexes 0
// and 4294967295 would take billions of rows, and so would walking a length of 1e9. The same data
// in the answer causes no second request, or the table and the server would go round in a loop.
test.each([
  { case: 'no list', rows: 'none' },
  { case: 'nothing in the place of a row', rows: [null] },
  { case: 'rows far from each other', rows: [{ index: 0 }, { index: 4294967295 }] },
  { case: 'cells that are no list', rows: [{ index: 0, cells: { length: 1e9 } }] },
])('an update with $case leaves old rows and a request for the whole window', ({ rows }) => {
  const { table, push } = openTable();
  push({ sequenceNo: 1, totalRows: 40, rows });
  expect(look(table)).toMatchObject({ flows: [1, 2], notice: 'Not live' });
  const reply = server.replyTo('updateTableCursor');
  expect(server.takeRequests()).toEqual([['updateTableCursor', 'Pumps', null, null, 0, 15]]);
  reply({ sequenceNo: 2, totalRows: 40, rows });
  expect(server.takeRequests(), 'it asks once').toEqual([]);
  push(update(3, [7, 8]));
  expect(look(table)).toMatchObject({ flows: [7, 8], isOutdated: false });
});

// Silence marks the rows as old but keeps them. Update 1 is the next in turn after 0, so nothing
// was lost, and even a partial one makes the table live again.
test('a table that the server is silent about says so, until it hears of it or opens another cursor', () => {
  const { table, push } = openTable();
  expect(look(table)).toMatchObject({ isOutdated: false, notice: '' });
  push(null);
  expect(look(table)).toMatchObject({ isOutdated: true, flows: [1, 2] });
  expect(look(table)).toMatchObject({ notice: 'Not live', age: 'Last updated 0 seconds ago' });
  push(change(1, 3, null));
  expect(look(table)).toMatchObject({ isOutdated: false, flows: [3, 2] });

  push(null);
  // Update 7 comes where 2 is expected. After a silence the table does not wait for more updates
  // to pile up, but asks for its window at once.
  push(change(7, 9, null));
  expect(look(table)).toMatchObject({ isOutdated: true, flows: [3, 2] });
  takeAnsweredRequest(update(8, [9, 8]));
  expect(look(table)).toMatchObject({ isOutdated: false, flows: [9, 8] });

  push(null);
  table.reload();
  const reply = server.replyTo('createTableCursor');
  expect(takeOperations()).toEqual(['destroyCursor', 'createTableCursor']);
  expect(table.isOutdated()).toBe(true);
  reply('Cursor2', update(0, [4, 5]));
  expect(look(table)).toMatchObject({ isOutdated: false, flows: [4, 5] });
});

test('a computer that has slept tells the age since the evening, though it reads the last update only then', () => {
  // The age counts from when the server was last heard, not from when the update was read. That
  // time is fixed with the update: it is set to now before the silence below, yet the notice still
  // tells 8 hours, the 8.5 rounded down.
  const services = { lastHeardTime: Date.now() - 8.5 * Constants.MILLSEC_IN_HOUR };
  vi.spyOn(ServerDataProvider, 'corvaneServices', 'get').mockReturnValue(() => services as CorvaneServices);
  const { table, push } = openTable();
  // The server is there again, but tells nothing of the table.
  services.lastHeardTime = Date.now();
  push(null);
  expect(look(table)).toMatchObject({ notice: 'Not live', age: 'Last updated 8 hours ago' });
});

// The table counts as held from the moment the lock is asked for, so update 1 is not shown
// although the server has not answered. A filter and a page size chosen meanwhile are kept, and go
// out as one request after the answer.
test('a lock holds the rows until the operator lets them go', () => {
  const { table, push } = openTable(update(0, [1, 2], { isTableLocked: 'false' }));
  expect(table.autoLockTable()).toBe(true);
  // The lock has already been set by the call above; locking again adds no second request.
  const replyToLock = server.replyTo('setTableLockedState');
  table.lockTable();
  expect(server.takeRequests()).toEqual([['setTableLockedState', 'Cursor1', 0, 2]]);
  push(change(1, 9, null));
  expect(look(table)).toMatchObject({ isHeld: true, flows: [1, 2] });
  click({ ownerName: 'Pumps', name: 'Running' });
  table.scrollWindowSizeDesired(20);
  expect(server.takeRequests()).toEqual([]);
  replyToLock(update(2, [3, 4], { isTableLocked: true }));
  const reply = server.replyTo('updateTableCursor');
  expect(server.takeRequests(), 'what was chosen meanwhile').toEqual([
    ['updateTableCursor', 'Pumps', null, { ...UNFILTERED, namedFilters: ['Running'] }, 0, 20],
  ]);
  reply(update(3, [5], { isTableLocked: true }));

  table.toggleLock();
  const replyToUnlock = server.replyTo('setTableLockedState');
  expect(server.takeRequests()).toEqual([['setTableLockedState', 'Cursor1', 0, 1]]);
  replyToUnlock(update(4, [6], { isTableLocked: false }));
  expect(look(table)).toMatchObject({ isHeld: false, isOutdated: false, flows: [6] });
  table.hideRowLock(true);
  table.autoLockTable();
  expect(table.tableIsLocked()).toBe(false);
});

// The automatic lock does nothing while rows are on their way: otherwise a single press would undo
// it instead of holding the table. A press is remembered until the rows are in, and a second one
// cancels it. The request carries 1, the update id of the new rows, and not the 0 of the old ones.
test.each([
  { presses: 1, locks: [['setTableLockedState', 'Cursor1', 1, 2]] },
  { presses: 2, locks: [] },
])('a lock pressed while rows are on their way ($presses×) is for those rows', ({ presses, locks }) => {
  const { table } = openTable();
  table.paginationControl.nextPage();
  table.autoLockTable();
  for (let press = 0; press < presses; press++) table.toggleLock();
  const isHeld = locks.length > 0;
  expect(look(table)).toMatchObject({ isHeld });
  takeAnsweredRequest(update(1, [3], { offset: 15, isTableLocked: false }));
  expect(server.takeRequests()).toEqual(locks);
  expect(look(table)).toMatchObject({ isHeld, flows: [3] });
});

// In both cases the state of the lock at the server is in doubt, so the table opens another cursor
// and goes on with its rows.
test.each([
  { case: 'is refused', answer: (reply: (update: null) => void) => reply(null) },
  { case: 'is taken back', answer: (_: unknown, table: TabularViewModel) => table.toggleLock() },
])('a lock that $case leaves a table that goes on', ({ answer }) => {
  const { table } = openTable();
  table.lockTable();
  answer(server.replyTo('setTableLockedState'), table);
  server.replyTo('createTableCursor')('Cursor2', update(0, [3, 4]));
  expect(look(table)).toMatchObject({ isHeld: false, isOutdated: false, flows: [3, 4] });
});

// The window is the first row and the number of rows. A page size of 0 falls back to 15, and a
// closed table asks for 0 rows, which still brings the count. What was saved goes before the
// definition: offset 30, 10 rows and the sort by Flow win over the default sort by Name.
test.each([
  { case: 'an open table: its page', part: { initialPageSize: '20' }, window: [0, 20] },
  { case: 'a table that is to have no rows: its page', part: { initialPageSize: 0 }, window: [0, 15] },
  { case: 'a closed table: the count', part: { expanded: 'false' }, window: [0, 0] },
  {
    case: 'a table that nobody can open: its page',
    part: { expanded: false, isExpandable: false },
    window: [0, 15],
  },
  { case: 'a menu: all rows', config: { getAllRows: true }, window: [0, 1000] },
  {
    case: 'a table that was left on another page, sorted and filtered',
    part: { defaultSort: { column: 'Name', direction: 'ascending' } },
    config: { persistOffset: true },
    saved: {
      visible: true,
      windowSize: 10,
      offset: 30,
      activeFilters: ['Running'],
      sort: { name: 'Flow', direction: 'descending' },
      activeTagNames: ['P1'],
    },
    window: [30, 10],
    sort: { orderedSorts: [{ column: 'Flow', direction: 'descending' }] },
    filter: { assets: ['Area1'], namedFilters: ['Running'], tagNames: ['P1'] },
  },
  {
    case: 'a table that a filter was chosen for before',
    part: { expanded: undefined },
    shortcut: { ownerName: 'Pumps', name: 'Stopped', sort: 'Name', direction: 'descending' },
    window: [0, 15],
    sort: { orderedSorts: [{ column: 'Name', direction: 'descending' }] },
    filter: { ...UNFILTERED, namedFilters: ['Stopped'] },
  },
])('exactly one request starts $case', ({ part, config, saved, shortcut, window, sort, filter }) => {
  if (shortcut) click(shortcut);
  const table = makeTable(part, saved ? { Key_Pump_T1: saved } : {}, config);
  expect(server.takeRequests()).toEqual([
    ['createTableCursor', 'Pumps', sort, filter ?? UNFILTERED, ...window],
  ]);
  const left: StateMap = {};
  table.saveState(left);
  // The round trip through JSON shows that the saved state survives being stored as text.
  if (saved)
    expect(JSON.parse(JSON.stringify(left))).toEqual({ Key_Pump_T1: { ...saved, sectionVisible: true } });
});

// Each field is judged by itself, so one bad field does not cost the others. A plain conversion
// would read [30] as 30; here the offset becomes 0. In the list of tags just the null is left out,
// and P1 still counts.
test('what can’t be read in a saved state counts as not saved', () => {
  const saved = {
    windowSize: { size: 10 },
    offset: [30],
    activeFilters: 'Running',
    sort: { name: {}, direction: 1 },
    activeTagNames: [null, 'P1'],
  };
  makeTable({}, { Key_Pump_T1: saved });
  expect(server.takeRequests()).toEqual([
    ['createTableCursor', 'Pumps', undefined, { ...UNFILTERED, tagNames: ['P1'] }, 0, 15],
  ]);
});

// Closing asks for 0 rows at the same offset, so the count goes on while the page is kept. The old
// rows stay in place behind the closed heading, and scrolling requests are ignored.
test('a closed table keeps its cursor without rows and its count alive', () => {
  const { table, push } = openTable(update(0, [1, 2], { offset: 15 }));
  table.toggleVisible();
  const replyToClosed = server.replyTo('updateTableCursor');
  expect(server.takeRequests()).toEqual([['updateTableCursor', 'Pumps', null, null, 15, 0]]);
  replyToClosed(update(1, []));
  push(update(2, [], { totalRows: 41 }));
  expect(look(table)).toMatchObject({ count: '(41)', flows: [1, 2] });
  table.requestServerData(30);
  expect(server.takeRequests()).toEqual([]);
  expect(look(table).firstRow).toBe(15);

  table.toggleVisible();
  const reply = server.replyTo('updateTableCursor');
  expect(server.takeRequests()).toEqual([['updateTableCursor', 'Pumps', null, null, 15, 15]]);
  // This update was still sent for the closed table. Its empty list must not clear the rows or
  // count as the answer to the request for 15.
  push(update(3, [], { totalRows: 41 }));
  expect(look(table)).toMatchObject({ isOutdated: true, firstRow: 15, flows: [1, 2] });
  reply(update(4, [3, 4], { offset: 15 }));
  expect(look(table)).toMatchObject({ isOutdated: false, flows: [3, 4] });
});

// The close cannot be sent without a cursor, so it follows the first answer. The rows in that
// answer are not built, but its count is shown.
test('a table that is closed before its cursor exists is paused as soon as it does', () => {
  const error = vi.spyOn(PeloriFunctionalLogger, 'error');
  const table = makeTable();
  table.toggleVisible();
  server.replyTo('createTableCursor')('Cursor1', update(0, [1, 2]));
  server.replyTo('updateTableCursor')(update(1, []));
  expect(server.takeRequests().at(-1)).toEqual(['updateTableCursor', 'Pumps', null, null, 0, 0]);
  expect(look(table)).toMatchObject({ count: '(40)', flows: [] });
  expect(error).not.toHaveBeenCalled();
});

// Both tables have the same name and share one bus, so a step in one could reach the other if it
// were told apart by name alone.
test('only its own page bar and sort control move a table', () => {
  const { table } = openTable();
  const other = openTable().table;
  table.paginationControl.nextPage();
  expect(takeAnsweredRequest(update(1, [1], { offset: 15 }))).toEqual({ offset: 15, size: 15 });
  expect({ moved: look(table).firstRow, other: look(other).firstRow }).toEqual({ moved: 15, other: 0 });

  // A sort without a direction clears the sorting.
  table['_setSort']('Flow');
  takeAnsweredRequest(update(2, [1], { offset: 15 }));
  expect(table.sort()).toBeNull();
  const directions: [() => void, string, string][] = [
    [() => table['_setSort']('Flow', 'ascending'), 'Flow', 'ascending'],
    [() => table.sortControl.toggleSort('Flow'), 'Flow', 'descending'],
    [() => table.sortControl.toggleSort('Name'), 'Name', 'ascending'],
  ];
  for (const [choose, column, direction] of directions) {
    choose();
    const { sort } = takeAnsweredRequest(update(3, [1], { offset: 15 }));
    expect(sort).toEqual({ orderedSorts: [{ column, direction }] });
  }
  // Row 15 lies on the page of 50 that starts at 0, hence the offset. The undefined size that
  // follows neither replaces the 50 nor causes a second request.
  table.scrollWindowSizeDesired(50);
  table.scrollWindowSizeDesired(undefined as unknown as number);
  // Where the larger pages begin, so that no row before the first is left out.
  expect(takeAnsweredRequest(update(4, [1]))).toEqual({ offset: 0, size: 50 });
});

// The table shows row 15 onwards when its total falls to 12 or 15. With pages of 15 the last page
// then starts at 0, also for exactly 15 rows, where a page from 15 would be empty. Each way of
// shrinking has to end in one request for that page.
test.each<{
  moment: string;
  shrink: (table: TabularViewModel, push: (next: object) => void, rest: object) => void;
}>([
  { moment: 'while it is shown', shrink: (_, push, rest) => push(rest) },
  { moment: 'and leaves a full one', shrink: (_, push) => push(update(1, [], { totalRows: 15 })) },
  {
    moment: 'while the last page is asked for',
    shrink(table, _, rest) {
      table.paginationControl.lastPage();
      takeAnsweredRequest(rest);
    },
  },
  {
    moment: 'after other rows have come for it',
    shrink(table, push, rest) {
      table.paginationControl.lastPage();
      takeAnsweredRequest(update(0, [1], { totalRows: 12 }));
      push(rest);
    },
  },
  {
    moment: 'while it is closed',
    // While closed, the table gets no rows anyway and leaves its page as it is. The missing page
    // shows only when the table is opened again and the answer is empty.
    shrink(table, _, rest) {
      table.toggleVisible();
      takeAnsweredRequest(rest);
      table.toggleVisible();
      takeAnsweredRequest(rest);
    },
  },
])('a table whose page goes $moment shows the last one that is there', ({ shrink }) => {
  const { table, push } = openTable(update(0, [1], { offset: 15 }));
  shrink(table, push, update(1, [], { totalRows: 12 }));
  expect(takeAnsweredRequest(update(4, [7, 8], { totalRows: 12 }))).toEqual({ offset: 0, size: 15 });
  expect(look(table)).toMatchObject({ flows: [7, 8], firstRow: 0, isOutdated: false });
});

// A command with an owner sets a named filter; one with isReset and a name opens the table of that
// name and hides the others; isReset alone brings all back, closed. A hidden or closed table still
// sends its changed filter, with 0 rows, so that its count is right.
test('a filter opens its own table and hides the others; all equipment brings them back with their counts', () => {
  const { table } = openTable();
  click({ ownerName: 'Pumps', name: 'Running' });
  expect(table.getFilters()?.map(({ state }) => state)).toEqual([true, false]);
  const running = { ...UNFILTERED, namedFilters: ['Running'] };
  expect(takeAnsweredRequest(update(1, [1]))).toEqual({ filter: running, offset: 0, size: 15 });
  click({ name: 'Tanks', isReset: true });
  expect(look(table)).toMatchObject({ isThere: false, isOpen: false });
  expect(takeAnsweredRequest(update(2, []))).toEqual({ filter: UNFILTERED, offset: 0, size: 0 });
  click({ isReset: true });
  expect(look(table)).toMatchObject({ isThere: true, isOpen: false });
  expect(takeAnsweredRequest(update(3, []))).toEqual({ offset: 0, size: 0 });

  bus.publish(Constants.EVENT_SELECTED_LIST_ITEMS_CHANGED, ['P1']);
  expect(takeAnsweredRequest(update(4, []))).toEqual({
    filter: { ...UNFILTERED, tagNames: ['P1'] },
    offset: 0,
    size: 0,
  });
  click({ name: 'Pumps', isReset: true });
  // The filter is missing because it has not changed: the tag P1 still limits the table.
  expect(takeAnsweredRequest(update(5, [3]))).toEqual({ offset: 0, size: 15 });
  expect(flowsOf(table)).toEqual([3]);
});

test('an open table of an asset goes on with the next asset, and shows nothing of the one before', () => {
  const { table, push } = openTable();
  const part = { ...PART, context: { type: 'Pump', table: 'T2' } };
  // Each of these changes what the rows or the controls are built from, so the table cannot be
  // kept. Another name, label, footer or total can be taken over by the same table.
  for (const other of [
    { context: { type: 'Tank' } },
    { columnDefinition: PART.columnDefinition.map((column) => ({ ...column, units: 'kg/h' })) },
    { configuredFilters: [{ name: 'Running' }] },
    { defaultSort: { column: 'Flow', direction: 'ascending' } },
    { initialPageSize: 50 },
  ]) {
    expect(table.canUpdateDefinition({ ...part, ...other }), Object.keys(other)[0]).toBe(false);
  }
  const footer = { name: 'Totals' };
  expect(table.canUpdateDefinition({ ...part, name: 'T2', label: 'Pump', footer, totalRows: 7 })).toBe(true);

  table.updateDefinition(part, null, { pointName: 'Area2' });
  // These rows answer no request for Area2, so they stay withheld, and the count is emptied with
  // them.
  push(update(1, [5, 6]));
  expect(look(table)).toMatchObject({ areRowsWithheld: true, count: '' });
  const security = 0x300;
  const next = update(2, [7]);
  Object.assign(next.rows[0]?.cells[1]?.source ?? {}, { quality: 0x3c0 - security });
  expect(takeAnsweredRequest(next)).toEqual({
    filter: { assets: ['Area2'], namedFilters: [] },
    offset: 0,
    size: 15,
  });
  expect(look(table)).toMatchObject({ areRowsWithheld: false, flows: [7] });
  expect(flowIn(table, 0).isVisible(), 'a value that says nothing of its security').toBe(true);

  table.lockTable();
  server.takeRequests();
  table.updateDefinition(part, null, { pointName: 'Area3' });
  // The answer to the lock would hold up the rows of the next asset, so the cursor is given up
  // together with the lock.
  expect(takeOperations(), 'nobody waits for the lock').toEqual(['destroyCursor', 'createTableCursor']);
  table.toggleVisible();
  expect(table.canUpdateDefinition(part)).toBe(false);
});

// An update of a cursor can change sort, filter and window, but another name needs another cursor,
// which starts at row 0 again. The first request, for the next page, is skipped here; its answer
// is still owed when the name changes.
test('a kept table that gets another name asks for the table of that name', () => {
  const { table, push } = openTable();
  table.paginationControl.nextPage();
  table.updateDefinition({ ...PART, name: 'Stopped', label: 'Stopped pumps' }, null, ASSET);
  const reply = server.replyTo('createTableCursor');
  expect(server.takeRequests().slice(1)).toEqual([
    ['destroyCursor', 'Cursor1'],
    ['createTableCursor', 'Stopped', undefined, UNFILTERED, 0, 15],
  ]);
  push(update(1, [5, 6]));
  expect(look(table)).toMatchObject({ areRowsWithheld: true, count: '', flows: [1, 2] });
  reply('Cursor2', update(0, [7]));
  expect(look(table)).toMatchObject({ areRowsWithheld: false, count: '(40)', flows: [7] });
});

test('a table that can’t be filtered is offered no filters, and is never limited', () => {
  const table = makeTable({ filterable: false });
  expect(table.getFilters()).toBeNull();
  server.replyTo('createTableCursor')('Cursor1', update(0, [1]));
  expect(server.takeRequests()[0]?.[3]).toEqual({ assets: [], namedFilters: [] });
  // The context brings a tag and the new definition does not forbid filters, but the request
  // carries no filter, so the table stays unlimited.
  table.updateDefinition(PART, null, { ...ASSET, inputContext: { tagNames: ['P1'] } });
  expect(takeAnsweredRequest(update(1, [2]))).toEqual({ offset: 0, size: 15 });
});

// Clearing destroys the main table's cursor alone, and without one neither a page step nor a
// request for rows sends anything. Destroying it later takes the footer along: Cursor2 is the
// footer's, and the main table has none left, since its reopening was not answered.
test('a table ends with its footer, and asks for nothing without a server', () => {
  const { table } = openTable();
  const footer = makeTable({ name: 'Totals' });
  server.replyTo('createTableCursor')('Cursor2', update(0, [3]));
  table.footerViewModel(footer);
  server.takeRequests();
  table.clearTable();
  table.paginationControl.nextPage();
  table.requestServerData();
  expect(server.takeRequests()).toEqual([['destroyCursor', 'Cursor1']]);
  expect(look(table)).toMatchObject({ flows: [], count: '(0)' });
  table.reopenTable();
  server.replyTo('createTableCursor')(null, null);
  expect(look(table).notice).toBe('The server does not answer');
  expect(takeOperations()).toEqual(['createTableCursor']);

  table.destroy();
  click({ isReset: true });
  expect(server.takeRequests()).toEqual([['destroyCursor', 'Cursor2']]);
});
