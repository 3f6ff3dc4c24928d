import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { bus } from '#pelori/page/Bus.ts';
import type { UpdateInfo } from './ServerDataProxy.ts';
import { TableCursorProvider, type TableRequest } from './TableCursorProvider.ts';

const BY_NAME = { orderedSorts: [{ column: 'Name', direction: 'ascending' }] };
const BY_LEVEL = { orderedSorts: [{ column: 'Level', direction: 'descending' }] };
const IN_ALARM = { assets: ['$ASSETMODEL'], namedFilters: ['Alarm'] };

let server: ServerDataDouble;
let provider: TableCursorProvider;
beforeEach(() => {
  server = new ServerDataDouble();
  provider = new TableCursorProvider();
});
afterEach(() => {
  provider.destroyCursor();
  vi.restoreAllMocks();
});

function request(changes: Partial<TableRequest> = {}) {
  const onCompleteCb = vi.fn();
  provider.requestServerData({
    tableId: 'Wells',
    orderedSorts: structuredClone(BY_NAME),
    filter: null,
    offset: 0,
    windowSize: 20,
    onCompleteCb,
    ...changes,
  });
  return onCompleteCb;
}

/** Opens the cursor; returns what the server calls with each of its updates. */
function open(cursorId = 'c1') {
  const onUpdate = request();
  const push = server.replyTo('createTableCursor');
  push(cursorId, { updateId: 1 });
  server.takeRequests();
  return { onUpdate, push };
}

test('a later request sends only the sort and filter that changed', () => {
  const { onUpdate, push } = open();
  push('c1', null);
  push('c1', { updateId: 2 });
  expect(onUpdate.mock.calls).toEqual([[{ updateId: 1 }], [null], [{ updateId: 2 }]]);

  request({ offset: 20 });
  request({ offset: 20, filter: IN_ALARM });
  provider.setViewWindow({ offset: 20, windowSize: 0 });
  request({ offset: 20, filter: structuredClone(IN_ALARM) });
  request({ orderedSorts: undefined, filter: IN_ALARM });
  expect(server.takeRequests()).toEqual([
    ['updateTableCursor', 'Wells', null, null, 20, 20],
    ['updateTableCursor', 'Wells', null, IN_ALARM, 20, 20],
    ['updateTableCursor', 'Wells', null, null, 20, 0, undefined],
    ['updateTableCursor', 'Wells', null, null, 20, 20],
    ['updateTableCursor', 'Wells', undefined, null, 0, 20],
  ]);
});

test('nothing else can be asked for before there is a cursor, however long it takes', () => {
  const onUpdate = request();
  const refused = request({ orderedSorts: BY_LEVEL });
  provider.setTableLockedState({ updateId: 1, state: 2 });
  expect(refused).toHaveBeenCalledExactlyOnceWith(null);
  const push = server.replyTo('createTableCursor');
  expect(server.takeRequests().length).toBe(1);
  push(null, null);
  expect(provider.isCursorRunning()).toBe(false);
  push('c1', { updateId: 1 });
  expect(provider.isCursorRunning()).toBe(true);
  expect(onUpdate.mock.calls).toEqual([[null], [{ updateId: 1 }]]);
});

test('a cursor that arrives after its section gave it up is destroyed and shows nothing', () => {
  const earlier = request();
  const replyToEarlier = server.replyTo('createTableCursor');
  request({ offset: 20 });
  provider.destroyCursor();
  const later = request();
  const replyToLater = server.replyTo('createTableCursor');
  server.takeRequests();

  replyToEarlier('c1', { updateId: 1 });
  replyToEarlier('c1', { updateId: 2 });
  expect(server.takeRequests()).toEqual([['destroyCursor', 'c1']]);
  expect(provider.cursorState).toBe(TableCursorProvider.states.creating);
  replyToLater('c2', { updateId: 2 });
  provider.destroyCursor();
  provider.destroyCursor();
  expect(server.takeRequests()).toEqual([['destroyCursor', 'c2']]);
  expect(earlier).not.toHaveBeenCalled();
  expect(later).toHaveBeenCalledExactlyOnceWith({ updateId: 2 });
});

test('the mobile host answers on the bus, until the cursor is destroyed', () => {
  const publish = (table: string, cursorId: string, updateData: object) =>
    bus.publish(`data.update.${table}`, { cursorId, updateData: updateData as UpdateInfo });
  const onUpdate = request();
  publish('Wells', 'h1', { updateId: 1 });
  publish('Pumps', 'h2', { updateId: 2 });
  expect(provider.cursorId).toBe('h1');
  provider.setTableLockedState({ updateId: 1, state: 2 });
  expect(server.takeRequests().at(-1)).toEqual(['setTableLockedState', 'h1', 1, 2, undefined]);

  provider.destroyCursor();
  publish('Wells', 'h1', { updateId: 3 });
  expect(onUpdate).toHaveBeenCalledExactlyOnceWith({ updateId: 1 });
  expect(provider.cursorId).toBeNull();
  provider.setViewWindow({ offset: 0, windowSize: 0, onCompleteCb: onUpdate });
  expect(onUpdate).toHaveBeenLastCalledWith(null);
});

test('over the mobile host, a cursor that was given up early ends as soon as its id comes', () => {
  server = new ServerDataDouble({ publishesUpdates: true });
  const publish = (cursorId: string) =>
    bus.publish('data.update.Wells', { cursorId, updateData: { totalRows: 0, updateId: 1, rows: [] } });
  request();
  provider.destroyCursor();
  server.takeRequests();
  publish('h1');
  publish('h1');
  expect(server.takeRequests()).toEqual([['destroyCursor', 'h1']]);

  request();
  provider.destroyCursor();
  const onUpdate = request();
  server.takeRequests();
  publish('h2');
  expect(server.takeRequests(), 'the host may have one cursor for each table').toEqual([]);
  expect(onUpdate).toHaveBeenCalledOnce();
});
