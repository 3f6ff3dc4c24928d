/*
 * Keeps one cursor for each table and carries its updates from the bus to whoever listens. Opening
 * a cursor sends the create request at once; the first answer gives the cursor its id, and until
 * then, as after a destruction, it counts as pending. Only cursors with an id are found by id,
 * kept alive and destroyed on disposal. Updates, locks, navigation lists and destructions draw
 * their sequence numbers from the cursor when they are called, but are sent when the returned
 * stream is subscribed. A table asked for again before its first answer leaves its old cursor in a
 * waiting set until both have ids.
 */
import { EMPTY, map, type Observable, of } from 'rxjs';
import { TableCursor } from '#services/entities/TableCursor.ts';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import {
  CreateCursorRequest,
  CursorDestroyed,
  CursorUpdate,
  DestroyCursorRequest,
  KeepCursorAliveRequest,
  LockTableRequest,
  NavListCreate,
  NavListRequest,
  NavListUpdate,
  TableLockOperation,
  UpdateCursorRequest,
} from '#services/wire/generated/EquipmentServices.js';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

type Text = string | null | undefined;

/** Milliseconds between two updates of a table. */
const UPDATE_PERIOD = 1000;

/**
 * Opens live windows on the server's tables, one for each table. Sorts, filters and the updates handed out are JSON
 * texts.
 */
export class TableCursorService extends ServiceBase {
  /**
   * In milliseconds, so a round of keep-alives goes out every four minutes.
   */
  static readonly keepAlivePeriod = 240_000;

  readonly tableLockState_locked = TableLockOperation.LOCKROWS;
  readonly tableLockState_unlocked = TableLockOperation.UNLOCKROWS;

  /**
   * Keyed by table id. A destroyed cursor stays here as pending until the server confirms, unless
   * a new cursor for the table takes its place first.
   */
  private readonly createTables = new Map<string, TableCursor>();
  /** Cursors whose tables were asked for anew before the server had answered. */
  private readonly replaced = new Set<TableCursor>();
  private readonly stopKeepAlive: () => void;

  constructor(lumeo: MessageBus) {
    super(lumeo);
    // The rounds start with the service and run until disposal, whether or not there are cursors.
    this.stopKeepAlive = repeatSteadily(() => this.keepAliveTimer(), TableCursorService.keepAlivePeriod);
  }

  /** Opens a cursor at once and yields its updates; a table that has a cursor gets that one changed instead. */
  createTableCursor(
    tableId: string,
    sort: Text,
    filter: Text,
    offset: number,
    windowSize: number,
  ): Observable<CursorUpdate> {
    const existing = this.createTables.get(tableId);
    if (existing && !existing.isPending) {
      // The stream returned here carries the answer to the update request, and nothing is sent
      // until it is subscribed. Live updates go on reaching the stream that the cursor was opened
      // with.
      return this.updateTableCursor(tableId, sort, filter, offset, windowSize);
    }
    // An answer that is still on its way brings rows that nobody wants any more.
    existing?.cursorObserver?.complete();
    // A destroyed or failed cursor has a closed subscription and needs no clearing away. One that
    // is still open will get an id later, and destroyReplaced must then find it, as the map no
    // longer holds it.
    if (existing?.updates?.closed === false) this.replaced.add(existing);
    const cursor = new TableCursor(tableId);
    // Has to come before the request, which reads the sort, filter and window back from the
    // cursor. A null filter, for instance, goes out as "{}".
    cursor.updateCache(sort, filter, offset, windowSize);
    this.createTables.set(tableId, cursor);
    log.info`TableCursorService::createTableCursor | Creating table cursor | tableId: ${tableId}, sort: ${sort}, filter: ${filter}, offset: ${offset}, windowSize: ${windowSize}`;
    // The service subscribes here itself, so the request is sent without a listener and stays open
    // when one leaves. Someone who listens again after a timeout goes on with the next update of
    // the same request.
    cursor.updates = sendRequest(
      this.lumeo,
      `${this.getDisplayFromTableId(tableId)}::CreateTableCursor::CreateCursorRequest`,
      CreateCursorRequest,
      {
        tableDef: tableId,
        sort: cursor.sort,
        filter: cursor.filter,
        offset: cursor.offset,
        windowSize: cursor.windowSize,
        updatePeriod: UPDATE_PERIOD,
      },
      true,
    ).subscribe({
      next: (reply) => this.processCursorUpdate(cursor, reply.value),
      error: (error) => {
        log.error`TableCursorService::createTableCursor | An error has occurred in cursor update | tableId: ${tableId}, cursorId: ${cursor.cursorId}  | ${error}`;
        // A cursor that fails before its first answer stays in the map as pending, so the next
        // createTableCursor for its table opens a fresh one.
        cursor.cursorObserver?.error(error);
      },
    });
    return cursor.cursorObservable;
  }

  updateTableCursor(
    tableId: string,
    sort: Text,
    filter: Text,
    offset: number,
    windowSize: number,
  ): Observable<CursorUpdate> {
    const cursor = this.createTables.get(tableId);
    if (!cursor) {
      log.warn`TableCursorService::updateTableCursor | Unable to updateTableCursor tableId ${tableId} not present in table map`;
      // The stream completes without a value and nothing is sent; a caller that waits for an
      // update has to expect that.
      return EMPTY;
    }
    cursor.updateCache(sort, filter, offset, windowSize);
    log.info`TableCursorService::updateTableCursor | Update table cursor | tableId: ${tableId}, sort: ${sort}, filter: ${filter}, offset: ${offset}, windowSize: ${windowSize}`;
    // The fields are fixed now and sent on subscription. If an update, a lock, a list and a
    // destruction are called in this order on a new cursor, they carry 0, 1, 2 and 3, even when
    // they are subscribed the other way round.
    return sendRequest(
      this.lumeo,
      `${this.getDisplayFromTableId(tableId)}::UpdateTableCursor::UpdateCursorRequest`,
      UpdateCursorRequest,
      {
        cursorId: cursor.cursorId,
        sequenceNumber: cursor.sequenceNumber.generate(),
        sort: cursor.sort,
        filter: cursor.filter,
        offset: cursor.offset,
        windowSize: cursor.windowSize,
      },
    ).pipe(map((reply) => CursorUpdate.decode(reply.value)));
  }

  /** Yields whether the server destroyed the cursor. */
  destroyCursor(cursorId: Text): Observable<boolean> {
    const cursor = this.getTableCursorForId(cursorId);
    if (cursor) return this.destroy(cursor);
    log.warn`TableCursorService::destroyTableCursor | Unable to destroyCursor, ${cursorId} not present in table map`;
    // An unknown id yields false instead of failing, and so does a second call for the same
    // cursor, because the first one cleared the id.
    return of(false);
  }

  /** Freezes the rows of a table at an update, as a list that a display can step through. */
  createNavigationList(
    cursorId: Text,
    updateId: number,
    offset: number,
    windowSize: number,
  ): Observable<NavListUpdate> {
    const cursor = this.getTableCursorForId(cursorId);
    if (!cursor) {
      log.warn`TableCursorService::createNavigationList | Unable to createNavigationList, ${cursorId} not present in table map`;
      return EMPTY;
    }
    log.info`TableCursorService::createNavigationList | Creating navigation list | cursorId: ${cursorId}, updateId: ${updateId}, offset: ${offset}, windowSize: ${windowSize}`;
    // Navigation lists go to EquipmentManager for every table, even for one whose cursor belongs
    // to ScadaController. The cursor's id travels as the context.
    return sendRequest(this.lumeo, 'EquipmentManager::CreateNavigationList::NavListCreate', NavListCreate, {
      context: cursor.cursorId,
      updateId,
      offset,
      windowSize,
      sequenceNumber: cursor.sequenceNumber.generate(),
    }).pipe(map((reply) => NavListUpdate.decode(reply.value)));
  }

  getNavigationListData(listId: string, offset: number, windowSize: number): Observable<NavListUpdate> {
    log.info`TableCursorService::getNavigationListData | Creating navigation list | listId: ${listId}, offset: ${offset}, windowSize: ${windowSize}`;
    // Works from the list id alone: no cursor is looked up and no sequence number is used up.
    return sendRequest(
      this.lumeo,
      'EquipmentManager::GetNavigationListData::NavListRequest',
      NavListRequest,
      {
        listId,
        offset,
        windowSize,
      },
    ).pipe(map((reply) => NavListUpdate.decode(reply.value)));
  }

  /** Holds the rows of a table at an update, or lets them follow the live data again. */
  setTableLockedState(
    cursorId: Text,
    updateId: number,
    lockOperation: TableLockOperation | null | undefined,
  ): Observable<CursorUpdate> {
    const cursor = this.getTableCursorForId(cursorId);
    if (!cursor) {
      log.warn`TableCursorService::setTableLockedState | Unable to setTableLockedState, ${cursorId} not present in table map`;
      return EMPTY;
    }
    log.info`TableCursorService::setTableLockedState | Set table lock state | cursorId: ${cursorId}, state ${lockOperation}, updateId: ${updateId}`;
    // Goes to the owner of the table, unlike the request for a navigation list, but takes its
    // number from the same sequence.
    return sendRequest(
      this.lumeo,
      `${this.getDisplayFromTableId(cursor.tableId)}::SetTableLockedState::LockTableRequest`,
      LockTableRequest,
      {
        cursorId: cursor.cursorId,
        updateId,
        sequenceNumber: cursor.sequenceNumber.generate(),
        lockOperation,
      },
    ).pipe(map((reply) => CursorUpdate.decode(reply.value)));
  }

  override dispose(): void {
    // The timer stops first, so no keep-alive follows the destructions. A second call finds no
    // cursor with an id and sends nothing.
    this.stopKeepAlive();
    for (const cursor of this.assignedCursors()) {
      // Copied before destroy clears it, so that the error message can still name the cursor.
      const { cursorId } = cursor;
      this.destroy(cursor).subscribe({
        error: () => log.error`TableCursorService::dispose | Unable to destroy tableCursor ${cursorId}`,
      });
    }
  }

  private processCursorUpdate(cursor: TableCursor, bytes: Uint8Array): void {
    let update: CursorUpdate;
    try {
      // An update that can't be decoded is logged and dropped. The cursor keeps its state and the
      // next update is handled as usual.
      update = CursorUpdate.decode(bytes);
    } catch (error) {
      log.error`TableCursorService::processCursorUpdate | Unable to decode payload ${error}`;
      return;
    }
    // Only the first answer names the cursor; the ids in later updates are not looked at. The id
    // must be set before destroyReplaced, which compares it with that of the other cursor.
    if (cursor.isPending) {
      cursor.cursorId = update.cursorId;
      log.info`TableCursorService::processCursorUpdate | TableId ${cursor.tableId} assigned cursorId ${update.cursorId}`;
      this.destroyReplaced();
    }
    cursor.cursorObserver?.next(update);
  }

  /**
   * Destroys the cursors of tables that were asked for anew too early, as soon as the server has named both. A server
   * that names cursors by their tables has one for both requests, and that one stays.
   */
  private destroyReplaced(): void {
    for (const cursor of this.replaced) {
      const current = this.createTables.get(cursor.tableId);
      // Either answer may come first, and the ids can be compared only when both are there. Until
      // then the old cursor waits in the set, and the next first answer brings it up again.
      if (cursor.isPending || current?.isPending) continue;
      this.replaced.delete(cursor);
      // With ids a and b, a is destroyed at the server. With w for both, a destroy request would
      // take away the live cursor too, so only the old request is closed.
      if (cursor.cursorId === current?.cursorId) cursor.updates?.unsubscribe();
      else ignoreFailure(this.destroy(cursor));
    }
  }

  private destroy(cursor: TableCursor): Observable<boolean> {
    // Both are read before the id is cleared below, because the request and its answer still need
    // them.
    const { tableId, cursorId } = cursor;
    cursor.cursorObserver?.complete();
    // The cleared id makes the cursor pending. If the old request stayed open, its next update
    // would name the cursor again and bring it back to life.
    cursor.updates?.unsubscribe();
    cursor.cursorId = TableCursor.emptyCursorId;
    const sequenceNumber = cursor.sequenceNumber.generate();
    log.info`TableCursorService::destroyCursor | Destroying table cursor | tableId: ${tableId}, cursorId: ${cursorId}`;
    return sendRequest(
      this.lumeo,
      `${this.getDisplayFromTableId(tableId)}::DestroyCursor::DestroyCursorRequest`,
      DestroyCursorRequest,
      { cursorId, sequenceNumber },
    ).pipe(
      map((reply) => {
        const { destroyed } = CursorDestroyed.decode(reply.value);
        // The table may have been opened again before this confirmation. Its entry then holds the
        // newer cursor, which would lose its keep-alives if it were deleted here.
        if (this.createTables.get(tableId) === cursor) this.createTables.delete(tableId);
        log.info`TableCursorService::destroyTableCursor | Cursor destroyed tableId ${tableId} cursorId ${cursorId} seqNo ${sequenceNumber}`;
        return destroyed;
      }),
    );
  }

  private keepAliveTimer(): void {
    log.info`TableCursorService::keepAliveTimer | Sending keep alives for ${this.createTables.size} table cursors`;
    for (const { tableId, cursorId } of this.assignedCursors()) {
      // Each request has its own error handler: a failure is logged, the other cursors still get
      // theirs, and the cursor stays in the map for the next round.
      sendRequest(
        this.lumeo,
        `${this.getDisplayFromTableId(tableId)}::KeepTableCursorAlive::KeepCursorAliveRequest`,
        KeepCursorAliveRequest,
        { cursorId },
      ).subscribe({
        error: (error) =>
          log.error`TableCursorService::keepAliveTimer | Unable to send tableCursor ${cursorId} keepAlive ${error}`,
      });
    }
  }

  private assignedCursors(): TableCursor[] {
    // Returns a new array, so callers may destroy cursors while they loop over it. Left out are
    // cursors without an answer yet and those already destroyed.
    return [...this.createTables.values()].filter((cursor) => !cursor.isPending);
  }

  private getTableCursorForId(cursorId: Text): TableCursor | undefined {
    // Searches the map's cursors only, so one that has been replaced can't be reached by its id.
    return this.assignedCursors().find((cursor) => cursor.cursorId === cursorId);
  }

  /** The server's service that owns a table. */
  private getDisplayFromTableId(tableId: string): string {
    // The result is the first part of a topic. Ids must match exactly: RTU_TABLE gives
    // ScadaController, while WELLS, like any other id, gives EquipmentManager.
    return tableId === 'RTU_TABLE' || tableId === 'COUNTS_TABLE' ? 'ScadaController' : 'EquipmentManager';
  }
}
