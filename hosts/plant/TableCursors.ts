/*
 * Answers a page's requests for tables with streams of JSON updates. Opening a cursor wraps a
 * table of the simulated server in a LiveCursor, registers it with its subscriber under a fresh
 * id, and lets a timer push what has changed until the stream ends. Later requests find the cursor
 * by that id: changes and locks are answered with one complete update of their own, apart from the
 * stream, and a snapshot of an earlier update can become a navigation list. Those lists live in
 * the plant and so outlast the page.
 */
import { EMPTY, Observable, of, type Subscriber } from 'rxjs';
import type { Handler } from '#services/wendrel/App.ts';
import type { EquipmentServices } from '#services/wendrel/EquipmentServices.ts';
import type { Plugin } from '#services/wendrel/Plugin.ts';
import { ProtoUtils } from '#services/wendrel/ProtoUtils.ts';
import { Table } from '#services/wendrel/Table.ts';
import { TableCursor } from '#services/wendrel/TableCursor.ts';
import {
  CreateCursorRequest,
  CursorDestroyed,
  CursorUpdate,
  DestroyCursorRequest,
  LockTableRequest,
  NavListCreate,
  NavListRequest,
  TableLockOperation,
  UpdateCursorRequest,
} from '#services/wire/generated/EquipmentServices.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import { failStream } from './failStream.ts';
import { LiveCursor } from './LiveCursor.ts';
import type { Plant } from './Plant.ts';

/** A page takes a table for dead after 20 s without an update. */
const MAX_SILENCE_MS = 5000;

/**
 * No handler here closes a navigation list, so the plant's map needs a bound; it counts the lists
 * of all pages together.
 */
const KEPT_LISTS = 200;

/**
 * Counts across all pages of the process, so no two cursors share an id even when their pages
 * differ.
 */
let lastCursor = 0;

/** The cursors of one page. Their tables are the simulated plant's; what they show is alive. */
export class TableCursors {
  private readonly open = new Map<string, { cursor: LiveCursor; subscriber: Subscriber<Any> }>();

  constructor(
    private readonly plant: Plant,
    private readonly simulated: EquipmentServices,
    private readonly plugin: Plugin,
  ) {}

  readonly CreateTableCursor: Handler = (payload) => {
    const request = CreateCursorRequest.decode(payload.value);
    const table = this.simulated.tableCursors.get(request.tableDef);
    if (!table) return EMPTY;
    return new Observable((subscriber) => {
      const cursorId = `Cursor${++lastCursor}`;
      const cursor = new LiveCursor(this.plant, table);
      // A request for 0 ms would otherwise make the interval run almost without pause; 50 ms is
      // the floor.
      const period = Math.max(request.updatePeriod, 50);
      let silence = 0;
      const push = (update: object): void => {
        silence = 0;
        subscriber.next(reply(cursorId, update));
      };
      cursor.change(request);
      // Whoever opens a cursor listens only after the call.
      const first = setTimeout(failStream(subscriber, () => push(cursor.completeUpdate())));
      // With a period of 1000 ms and no change, the silence reaches 5000 on the fifth tick and a
      // complete update goes out; a push sets it back to 0.
      const follow = failStream(subscriber, () => {
        silence += period;
        const update = cursor.nextUpdate() ?? (silence >= MAX_SILENCE_MS ? cursor.completeUpdate() : null);
        if (update) push(update);
      });
      const timer = setInterval(follow, period);
      this.open.set(cursorId, { cursor, subscriber });
      // Runs however the stream ends, by unsubscribing, completion or an error from failStream, so
      // no timer or map entry stays behind.
      return () => {
        clearTimeout(first);
        clearInterval(timer);
        this.open.delete(cursorId);
      };
    });
  };

  readonly UpdateTableCursor: Handler = (payload) => {
    const request = UpdateCursorRequest.decode(payload.value);
    return this.answer(request.cursorId, (cursor) => cursor.change(request));
  };

  readonly SetTableLockedState: Handler = (payload) => {
    const { cursorId, lockOperation, updateId } = LockTableRequest.decode(payload.value);
    return this.answer(cursorId, (cursor) =>
      lockOperation === TableLockOperation.LOCKROWS ? cursor.lock(updateId) : cursor.unlock(),
    );
  };

  readonly DestroyCursor: Handler = (payload) => {
    // Completing the stream triggers its teardown, which stops the timers and removes the entry.
    // An unknown id gets the same reply.
    this.open.get(DestroyCursorRequest.decode(payload.value).cursorId)?.subscriber.complete();
    return of(ProtoUtils.buildAnyMessage(CursorDestroyed, 'kyv.CursorDestroyed', { destroyed: true }));
  };

  /** The rows as they stood at an update become a table of their own, whose windows the simulated plant answers. */
  readonly CreateNavigationList: Handler = (payload) => {
    const { context, updateId, offset, windowSize } = NavListCreate.decode(payload.value);
    const rows = this.open.get(context)?.cursor.snapshot(updateId);
    if (!rows) return EMPTY;
    const list = new TableCursor(new Table('', 'tabular', [], rows), this.plugin);
    const { navigationLists } = this.plant;
    navigationLists.set(list.table.tableId, list);
    // A Map keeps insertion order, so the first key is the oldest list: the 201st entry pushes out
    // the first.
    const [oldest = ''] = navigationLists.keys();
    if (navigationLists.size > KEPT_LISTS) navigationLists.delete(oldest);
    return list.createNavigationList(offset, windowSize);
  };

  readonly GetNavigationListData: Handler = (payload) => {
    const { listId, offset, windowSize } = NavListRequest.decode(payload.value);
    return this.plant.navigationLists.get(listId)?.getNavigationListData(offset, windowSize) ?? EMPTY;
  };

  private answer(cursorId: string, change: (cursor: LiveCursor) => void): Observable<Any> {
    const cursor = this.open.get(cursorId)?.cursor;
    if (!cursor) return EMPTY;
    change(cursor);
    return of(reply(cursorId, cursor.completeUpdate()));
  }
}

function reply(cursorId: string, update: object): Any {
  return ProtoUtils.buildAnyMessage(CursorUpdate, 'kyv.CursorUpdate', {
    cursorId,
    updateInfo: JSON.stringify(update),
  });
}
