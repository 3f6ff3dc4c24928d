/*
 * Drives TableCursorProvider against a double of the server, in the two ways that rows can arrive.
 * The first tests answer through the completion of createTableCursor; the mobile group publishes
 * updates on the bus, where the provider has to tell which one answers a request. Server, provider
 * and heard are shared variables, set anew before each test. What a request's own callback
 * receives is checked apart from heard, which collects what the owner is told unasked.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import { bus } from '#pelori/page/Bus.ts';
import type { UpdateInfo } from './ServerDataProxy.ts';
import { TableCursorProvider, type TableRequest } from './TableCursorProvider.ts';

const BY_NAME = { orderedSorts: [{ column: 'Name', direction: 'ascending' }] };
const BY_LEVEL = { orderedSorts: [{ column: 'Level', direction: 'descending' }] };
const IN_ALARM = { assets: ['$ASSETMODEL'], namedFilters: ['Alarm'] };

let server: ServerDataDouble;
let provider: TableCursorProvider;
/** What reaches the owner of the cursor by itself: updates by their ids, and silence. */
let heard: (number | 'silence')[];
beforeEach(() => {
  server = new ServerDataDouble();
  heard = [];
  provider = new TableCursorProvider(
    ({ updateId }) => heard.push(updateId),
    () => heard.push('silence'),
  );
});
// The cursor is given up while the mobile group's fake clock is still installed. With no cursor
// open the call sends nothing, so a test may have destroyed its own already.
afterEach(() => {
  provider.destroyCursor();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Returns what hears the answer. */
function request(changes: Partial<TableRequest> = {}) {
  const onCompleteCb = vi.fn();
  // The cloned sort is a separate object each time, so only a comparison by value finds it
  // unchanged. The changes are spread last, so an explicit undefined replaces a default.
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

test('the request that opens the cursor hears the answer, and the owner what follows it', () => {
  const onAnswer = request();
  const push = server.replyTo('createTableCursor');
  // The first push uses up the request's callback. After it the same completion feeds the owner,
  // for whom null becomes silence, and update 3 still gets through afterwards.
  for (const update of [{ updateId: 1 }, { updateId: 2 }, null, { updateId: 3 }]) push('c1', update);
  expect(onAnswer.mock.calls).toEqual([[{ updateId: 1 }]]);
  expect(heard).toEqual([2, 'silence', 3]);
});

test('a later request sends only the sort and filter that changed', () => {
  request();
  server.replyTo('createTableCursor')('c1', { updateId: 1 });
  server.takeRequests();
  request({ offset: 20 });
  request({ offset: 20, filter: IN_ALARM });
  // Moving the window leaves the remembered request alone, so the equal filter in the next call
  // still counts as unchanged and goes out as null.
  provider.setViewWindow({ offset: 20, windowSize: 0 });
  request({ offset: 20, filter: structuredClone(IN_ALARM) });
  // An undefined sort differs from the remembered BY_NAME, so it is passed on as it is and not
  // turned into null.
  request({ orderedSorts: undefined, filter: IN_ALARM });
  expect(server.takeRequests()).toEqual([
    ['updateTableCursor', 'Wells', null, null, 20, 20],
    ['updateTableCursor', 'Wells', null, IN_ALARM, 20, 20],
    ['updateTableCursor', 'Wells', null, null, 20, 0],
    ['updateTableCursor', 'Wells', null, null, 20, 20],
    ['updateTableCursor', 'Wells', undefined, null, 0, 20],
  ]);
});

test('nothing else can be asked for before there is a cursor, however long it takes', () => {
  const onAnswer = request();
  const refused = request({ orderedSorts: BY_LEVEL });
  // The lock is dropped silently while the cursor is being made, whereas the refused request hears
  // null at once. The single recorded request below shows that neither reached the server.
  provider.setTableLockedState({ updateId: 1, state: 2 });
  expect(refused).toHaveBeenCalledExactlyOnceWith(null);
  const push = server.replyTo('createTableCursor');
  expect(server.takeRequests().length).toBe(1);
  // A reply without an id spends the callback on null but leaves the state at creating. Only c1
  // makes the cursor run, and its update 1 goes to the owner.
  push(null, null);
  expect(provider.isCursorRunning()).toBe(false);
  push('c1', { updateId: 1 });
  expect(provider.isCursorRunning()).toBe(true);
  expect(onAnswer).toHaveBeenCalledExactlyOnceWith(null);
  expect(heard).toEqual([1]);
});

test('a cursor that arrives after its section gave it up is destroyed and shows nothing', () => {
  const earlier = request();
  const replyToEarlier = server.replyTo('createTableCursor');
  request({ offset: 20 });
  // No id is known yet, so nothing can be destroyed on the server; the provider just stops
  // listening until c1 turns up.
  provider.destroyCursor();
  const later = request();
  const replyToLater = server.replyTo('createTableCursor');
  server.takeRequests();

  replyToEarlier('c1', { updateId: 1 });
  // c1 was destroyed when its id first arrived, so a second update must not send destroyCursor
  // again.
  replyToEarlier('c1', { updateId: 2 });
  expect(server.takeRequests()).toEqual([['destroyCursor', 'c1']]);
  expect(provider.cursorState).toBe(TableCursorProvider.states.creating);
  replyToLater('c2', { updateId: 2 });
  provider.destroyCursor();
  provider.destroyCursor();
  expect(server.takeRequests()).toEqual([['destroyCursor', 'c2']]);
  expect(earlier).not.toHaveBeenCalled();
  expect(later).toHaveBeenCalledExactlyOnceWith({ updateId: 2 });
  expect(heard).toEqual([]);
});

describe('over the mobile host', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    server = new ServerDataDouble({ publishesUpdates: true });
  });

  /** Rows of a table with 50, from the offset on. */
  const rows = (updateId: number, offset: number, count = 20, completeData = true) => ({
    updateId,
    totalRows: 50,
    rows: Array.from({ length: count }, (_, row) => ({ index: offset + row, completeData, cells: [] })),
  });
  const publish = (cursorId: string, updateData: UpdateInfo, table = 'Wells') =>
    bus.publish(`data.update.${table}`, { cursorId, updateData });
  // Keeps the operation and its first argument: the cursor id for destroyCursor, the table for
  // createTableCursor.
  const takeOperations = () => server.takeRequests().map(([operation, id]) => `${operation} ${id}`);

  test('the next update with all the rows that were asked for is the answer', () => {
    const onAnswer = request();
    publish('h1', rows(1, 0));
    publish('h2', rows(2, 0), 'Pumps');
    publish('h1', rows(3, 0));
    expect(onAnswer).toHaveBeenCalledExactlyOnceWith(rows(1, 0));
    expect(provider.cursorId).toBe('h1');

    const onNextPage = request({ offset: 20 });
    // None of these three answers offset 20: update 4 holds rows 0 to 19, update 5 has incomplete
    // cells and update 6 has no rows. They go to the owner instead.
    publish('h1', rows(4, 0));
    publish('h1', rows(5, 20, 20, false));
    publish('h1', rows(6, 0, 0));
    expect(onNextPage).not.toHaveBeenCalled();
    publish('h1', rows(7, 20));
    expect(onNextPage).toHaveBeenCalledExactlyOnceWith(rows(7, 20));
    expect(heard).toEqual([3, 4, 5, 6]);

    // Offset 60 lies beyond the 50 rows, so the last page, rows 40 to 49, is accepted as the
    // answer.
    const onMissingPage = request({ offset: 60 });
    publish('h1', rows(8, 40, 10));
    expect(onMissingPage).toHaveBeenCalledExactlyOnceWith(rows(8, 40, 10));
    const onFirstPage = request({ offset: 0 });
    // A row that arrives without its index counts as row 0.
    const withoutZero = JSON.parse(JSON.stringify(rows(9, 0)).replace('"index":0,', ''));
    publish('h1', withoutZero);
    expect(onFirstPage).toHaveBeenCalledExactlyOnceWith(withoutZero);
    const onSilence = request({ offset: 0 });
    vi.advanceTimersByTime(20_000);
    expect(onSilence).toHaveBeenCalledExactlyOnceWith(null);
  });

  test.each([
    { wait: 'its first answer', prepare: () => request() },
    {
      wait: 'the answer to a later request',
      prepare() {
        request();
        publish('h1', rows(1, 0));
        request({ filter: IN_ALARM });
      },
    },
  ])('a cursor that waits for $wait is closed after it, and only then the next one opened', ({ prepare }) => {
    prepare();
    server.takeRequests();
    provider.destroyCursor();
    request();
    // The request in between is given up before it could be opened, so a single createTableCursor
    // is expected later.
    provider.destroyCursor();
    const onAnswer = request();
    // One incomplete row is no answer, so the old cursor has to stay open and the new one has to
    // wait.
    publish('h1', rows(2, 0, 1, false));
    expect(takeOperations()).toEqual([]);
    publish('h1', rows(3, 0));
    expect(takeOperations()).toEqual(['destroyCursor h1', 'createTableCursor Wells']);
    publish('h2', rows(4, 0));
    expect(onAnswer).toHaveBeenCalledExactlyOnceWith(rows(4, 0));

    request({ offset: 20 });
    provider.destroyCursor();
    const onLastAnswer = request();
    server.takeRequests();
    vi.advanceTimersByTime(20_000);
    expect(takeOperations(), 'without an answer').toEqual(['destroyCursor h2', 'createTableCursor Wells']);
    // The answer comes 39 seconds after the request but 19 after its cursor was opened, within the
    // 20 allowed.
    vi.advanceTimersByTime(19_000);
    publish('h3', rows(5, 0));
    expect(onLastAnswer, 'its time begins when it is opened').toHaveBeenCalledExactlyOnceWith(rows(5, 0));
  });

  test('a host that repeats rows without a change, and then falls silent, has lost the server', () => {
    request();
    publish('h1', rows(1, 0));
    publish('h1', rows(2, 0));
    vi.advanceTimersByTime(600_000);
    expect(heard, 'it may send only what changes').toEqual([2]);
    // Only the sequence number sets this apart from the update before it. After such a repeat, 50
    // seconds without a message mean silence; update 3 restarts that count, so 49 and 49 seconds
    // pass quietly.
    publish('h1', { ...rows(2, 0), sequenceNo: 7 });
    vi.advanceTimersByTime(49_000);
    publish('h1', rows(3, 0));
    vi.advanceTimersByTime(49_000);
    expect(heard).toEqual([2, 2, 3]);
    vi.advanceTimersByTime(1000);
    expect(heard.at(-1)).toBe('silence');
  });
});
