/*
 * Plays the server to the table cursor service through a bus double and checks which requests go
 * out, in which order and with which numbers. Each test gets a fresh bus and service under fake
 * timers, so that the 20 s silence limit and the 240 s keep-alive period pass at once. The shared
 * observer writes updates, error names and completions into one list, which lets a test compare
 * the whole course of a stream. Much of the checking concerns late, missing or swapped answers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BusDouble } from '#hosts/server/BusDouble.ts';
import {
  CreateCursorRequest,
  CursorDestroyed,
  CursorUpdate,
  DestroyCursorRequest,
  LockTableRequest,
  NavListCreate,
  NavListUpdate,
  UpdateCursorRequest,
} from '#services/wire/generated/EquipmentServices.js';
import { TableCursorService } from './TableCursorService.ts';

let bus: BusDouble;
let service: TableCursorService;
let seen: unknown[];
beforeEach(() => {
  vi.useFakeTimers();
  bus = new BusDouble();
  service = new TableCursorService(bus);
  seen = [];
});
afterEach(() => {
  service.dispose();
  vi.useRealTimers();
});

/**
 * An error is noted by its name alone, so a timeout and a failed request can be told apart in the
 * list.
 */
const observer = {
  next: ({ updateInfo }: CursorUpdate) => seen.push(updateInfo),
  error: (error: Error) => seen.push(error.name),
  complete: () => seen.push('end'),
};
/**
 * Keeps the service and the method of a topic and drops the message type, as in "EquipmentManager
 * DestroyCursor".
 */
const methods = () => bus.requests.map(({ topic }) => topic.split('::').slice(0, 2).join(' '));

/** Opens a cursor and has the server answer it. */
function open(tableId: string, cursorId: string) {
  // The create request goes out at this call, before anyone subscribes; the answer below gives the
  // cursor its id.
  const updates = service.createTableCursor(tableId, '', null, 0, 20);
  updates.subscribe(observer);
  const request = bus.last(`${tableId === 'RTU_TABLE' ? 'ScadaController' : 'EquipmentManager'}::Create`);
  request.reply(CursorUpdate, { cursorId, updateInfo: 'first' });
  return { updates, request };
}

test('a silent cursor fails after 20 s; listening again goes on with the next update', () => {
  const { updates, request } = open('WELLS', 'c1');
  // The second update comes 1 ms before the limit and starts the 20 s anew, so the timeout falls
  // at 39,999 ms and not at 20,000.
  vi.advanceTimersByTime(19_999);
  request.reply(CursorUpdate, { cursorId: 'c1', updateInfo: 'second' });
  vi.advanceTimersByTime(20_000);
  expect(seen).toEqual(['first', 'second', 'TimeoutError']);

  // The request outlived its listener's timeout, so subscribing again needs no new one. The bytes
  // that can't be decoded are dropped without ending the stream, and the third update still
  // arrives.
  updates.subscribe(observer);
  request.replies.next({ type_url: '', value: Uint8Array.of(0x0a, 0xff) });
  request.reply(CursorUpdate, { cursorId: 'c1', updateInfo: 'third' });
  expect(seen.slice(3)).toEqual(['third']);
  expect(bus.requests).toHaveLength(1);
});

test('the requests of a cursor go to its owner and are numbered at the call', () => {
  open('RTU_TABLE', 'c1');
  expect(bus.requests[0]?.read(CreateCursorRequest)).toEqual({
    tableDef: 'RTU_TABLE',
    sort: '{}',
    filter: '{}',
    offset: 0,
    windowSize: 20,
    updatePeriod: 1000,
  });
  // The table already has a cursor with an id, so this call prepares an update and doesn't open a
  // second cursor.
  const update = service.createTableCursor('RTU_TABLE', '{"a":1}', '{}', 5, 10);
  const lock = service.setTableLockedState('c1', 3, service.tableLockState_unlocked);
  const list = service.createNavigationList('c1', 3, 0, 60);
  const destroy = service.destroyCursor('c1');
  // Calling destroyCursor ends the listener's stream at once, though the server hasn't been told
  // yet: the create request is still the only one.
  expect(seen).toEqual(['first', 'end']);
  expect(bus.requests).toHaveLength(1);

  // The four streams are subscribed in the reverse of the order in which they were made. The
  // requests go out in that reverse order, yet keep the numbers 0 to 3 from their calls.
  const answers: unknown[] = [];
  destroy.subscribe((destroyed) => answers.push(destroyed));
  list.subscribe((answer) => answers.push(answer));
  lock.subscribe();
  update.subscribe();
  expect(methods().slice(1)).toEqual([
    'ScadaController DestroyCursor',
    'EquipmentManager CreateNavigationList',
    'ScadaController SetTableLockedState',
    'ScadaController UpdateTableCursor',
  ]);
  const [, destroyRequest, listRequest, lockRequest, updateRequest] = bus.requests;
  // The update still carries c1, although destroyCursor cleared the id before this request was
  // sent, because its fields were fixed at the call.
  expect(updateRequest?.read(UpdateCursorRequest)).toMatchObject({
    cursorId: 'c1',
    sequenceNumber: 0,
    offset: 5,
  });
  expect(lockRequest?.read(LockTableRequest)).toMatchObject({ sequenceNumber: 1, lockOperation: 1 });
  expect(listRequest?.read(NavListCreate)).toMatchObject({
    context: 'c1',
    sequenceNumber: 2,
    windowSize: 60,
  });
  expect(destroyRequest?.read(DestroyCursorRequest)).toEqual({ cursorId: 'c1', sequenceNumber: 3 });
  listRequest?.reply(NavListUpdate, { listId: 'n1' });
  destroyRequest?.reply(CursorDestroyed, { destroyed: true });
  expect(answers).toEqual([{ listId: 'n1', updateInfo: '' }, true]);
});

test('a cursor that is gone answers at once, without a request', () => {
  open('WELLS', 'c1');
  // The server never confirms this destruction. The id is cleared at the call all the same, so the
  // lookups below find no cursor.
  service.destroyCursor('c1').subscribe();
  const sent = bus.requests.length;
  service.destroyCursor('c1').subscribe((destroyed) => seen.push(destroyed));
  service.setTableLockedState('c1', 1, 0).subscribe(observer);
  service.createNavigationList('c1', 1, 0, 60).subscribe({ complete: observer.complete });
  service.updateTableCursor('OTHER', null, null, 0, 1).subscribe(observer);
  // The second destruction yields false; the lock, the list and the update of an unknown table
  // complete without a value.
  expect(seen).toEqual(['first', 'end', false, 'end', 'end', 'end']);
  expect(bus.requests).toHaveLength(sent);
});

// Each case sends two create requests for one table. "ids" names the cursor in the answer to each
// request, "order" says which request is answered first, and "destroyed" lists the cursors that
// the service should then destroy. With the same id for both there is only one cursor at the
// server, and it has to stay.
test.each([
  { server: 'names each cursor', ids: ['a', 'b'], order: [0, 1], destroyed: ['a'] },
  { server: 'answers the later request first', ids: ['a', 'b'], order: [1, 0], destroyed: ['a'] },
  { server: 'names cursors by their tables', ids: ['w', 'w'], order: [0, 1], destroyed: [] },
  { server: 'does both', ids: ['w', 'w'], order: [1, 0], destroyed: [] },
])('a table asked for twice shows the later rows and stays live when the server $server', (server) => {
  service.createTableCursor('WELLS', null, '{"assets":["A"]}', 0, 20).subscribe(observer);
  const rows: string[] = [];
  service.createTableCursor('WELLS', null, null, 0, 20).subscribe((update) => rows.push(update.updateInfo));
  const requests = [...bus.requests];
  // The later request is answered once more at the end, which shows that it is still live after
  // the old one has been cleared away.
  for (const index of [...server.order, 1]) {
    requests[index]?.reply(CursorUpdate, { cursorId: server.ids[index], updateInfo: `rows ${index}` });
  }
  expect(rows).toEqual(['rows 1', 'rows 1']);
  // The first listener is completed by the second call and sees no rows, even when its own answer
  // arrives first.
  expect(seen).toEqual(['end']);
  expect(requests[0]?.isOpen).toBe(false);
  const destroyed = bus.requests.slice(2).map((request) => request.read(DestroyCursorRequest).cursorId);
  expect(destroyed).toEqual(server.destroyed);
});

test('a table that is opened again is kept alive, however late its old cursor ends', () => {
  open('WELLS', 'c1');
  service.destroyCursor('c1').subscribe();
  open('WELLS', 'c2');
  // The confirmation for c1 comes when the table already belongs to c2, and must not take c2 out
  // of the map.
  bus.last('EquipmentManager::Destroy').reply(CursorDestroyed, { destroyed: true });
  vi.advanceTimersByTime(240_000);
  expect(methods().at(-1)).toBe('EquipmentManager KeepTableCursorAlive');
});

test('cursors with an id are kept alive and destroyed on disposal; a failed one tells its listener', () => {
  open('RTU_TABLE', 'c1');
  open('WELLS', 'c2');
  // This cursor fails before it gets an id, so neither the keep-alive round nor the disposal below
  // sends anything for it.
  service.createTableCursor('PUMPS', null, null, 0, 20).subscribe(observer);
  bus.last('EquipmentManager::Create').fail();
  expect(seen).toEqual(['first', 'first', 'Error']);

  bus.requests.length = 0;
  vi.advanceTimersByTime(240_000);
  service.dispose();
  // The second disposal finds no cursor with an id and sends nothing, and the stopped timer adds
  // no further round.
  service.dispose();
  vi.advanceTimersByTime(240_000);
  expect(methods()).toEqual([
    'ScadaController KeepTableCursorAlive',
    'EquipmentManager KeepTableCursorAlive',
    'ScadaController DestroyCursor',
    'EquipmentManager DestroyCursor',
  ]);
});
