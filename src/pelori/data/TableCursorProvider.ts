import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { Completion, RequestRecord, UpdateInfo } from './ServerDataProxy.ts';

type UpdateCompletion = Completion<[updateInfo: UpdateInfo | null]>;

/** The rows that a section wants to see. */
export interface TableRequest {
  tableId: string;
  orderedSorts?: RequestRecord;
  filter?: RequestRecord;
  /** Index of the window's first row in the whole table. */
  offset: number;
  /** Number of rows; 0 keeps the cursor alive without any. */
  windowSize: number;
  onCompleteCb?: UpdateCompletion;
}

export interface ViewWindow {
  offset: number;
  windowSize: number;
  onCompleteCb?: UpdateCompletion;
}

export interface TableLock {
  /** The update whose rows are held; 0 to let go. */
  updateId: number;
  /** One of the `TABLE_LOCK_STATE` constants. */
  state: number;
  onCompleteCb?: UpdateCompletion;
}

/** What the mobile host publishes for a table. */
export interface TableDataUpdateMessage {
  cursorId: string;
  updateData: UpdateInfo;
}

declare module '#pelori/page/Bus.ts' {
  interface Messages {
    [update: `${typeof Constants.TOPIC_PREFIX_TABLE_DATA_UPDATE}${string}`]:
      | TableDataUpdateMessage
      | undefined;
  }
}

/**
 *     uninitialised ── request ──▶ creating ── the cursor's id ──▶ created ── subscribe ──▶ subscribed
 *           ▲                                                         ▲                         │
 *           └── destroyCursor, from any state                         └────── unsubscribe ──────┘
 *
 * While the server makes the cursor, nothing can be changed about it: a request is refused. `subscribing` lasts no longer
 * than the call of `subscribe`.
 */
const states = {
  uninitialised: 'uninitialised',
  creating: 'creating',
  created: 'created',
  subscribing: 'subscribing',
  subscribed: 'subscribed',
} as const;

/** Whoever waits for the id of a cursor that was given up before the mobile host had told it, by the table's topic. */
const unwanted = new Map<string, BusSubscription>();

/** Owns the one server cursor behind a table section. */
export class TableCursorProvider {
  static readonly states = states;

  cursorState: keyof typeof states = states.uninitialised;
  /** Known from the first update on. */
  cursorId: string | null = null;
  tableId: string | null = null;
  /** What the server was last asked for, to tell what a new request changes. */
  lastRequest: TableRequest | null = null;
  dataUpdateSub: BusSubscription | null = null;

  /**
   * Opens the cursor, or changes it. Every update of the cursor reaches the request that opened it; a later request
   * gets its own reply.
   */
  requestServerData(request: TableRequest): void {
    this.tableId = request.tableId;
    if (this.cursorState === states.creating || this.cursorState === states.subscribing) {
      log.error`TableCursorProvider::requestServerData | Cursor ID ${this.cursorId} | Cannot request server data when in state ${this.cursorState}`;
      request.onCompleteCb?.(null);
      return;
    }
    if (this.cursorState === states.uninitialised) this.createTableCursor(request);
    else this.updateTableCursor(this._replaceUnchangedArgs(request));

    const text = JSON.stringify(request);
    log.debug`TableCursorProvider::RequestServerData | ID ${this.cursorId} | setting last request to ${text}`;
    this.lastRequest = JSON.parse(text);
  }

  /** Moves or empties the window; sort and filter stay. */
  setViewWindow({ offset, windowSize, onCompleteCb }: ViewWindow): void {
    const { tableId, cursorId } = this;
    if (!cursorId || tableId === null) {
      log.error`TableCursorProvider:setViewWindow | Cannot setViewWindow, cursorId is ${cursorId} | state ${this.cursorState}`;
      onCompleteCb?.(null);
      return;
    }
    log.info`TableCursorProvider:setViewWindow | tableId ${tableId} | cursorId: ${cursorId}, offset: ${offset}, windowSize: ${windowSize}`;
    ServerDataProvider.proxy().updateTableCursor(
      tableId,
      null,
      null,
      offset,
      windowSize,
      this.whileOpen(onCompleteCb),
    );
  }

  /** Holds the rows at an update or lets them follow the plant again. */
  setTableLockedState({ updateId, state, onCompleteCb }: TableLock): void {
    const { cursorId } = this;
    if (!this.isCursorRunning() || cursorId === null) return;
    log.info`TableCursorProvider:setTableLockedState | cursorId: ${cursorId}, updateId: ${updateId}, state: ${state}`;
    ServerDataProvider.proxy().setTableLockedState(cursorId, updateId, state, this.whileOpen(onCompleteCb));
  }

  destroyCursor(): void {
    this.dataUpdateSub?.dispose();
    this.dataUpdateSub = null;
    if (this.cursorId) destroyServerCursor(this.cursorId);
    else if (this.cursorState === states.creating && this.tableId && this.isAnsweredByUpdates) {
      this.destroyOnArrival(this.tableId);
    }
    this.cursorState = states.uninitialised;
    this.cursorId = null;
  }

  /** Over the mobile host, the replies to later requests come like any other update. */
  get isAnsweredByUpdates(): boolean {
    return ServerDataProvider.proxy().publishesUpdates;
  }

  isCursorRunning(): boolean {
    return this.cursorState !== states.uninitialised && this.cursorState !== states.creating;
  }

  /** Asks for updates besides those that reach the request that opened the cursor. */
  subscribe(onUpdateCb: Completion<[updateInfo: UpdateInfo]>): void {
    const { cursorId, cursorState } = this;
    if (cursorState !== states.created || cursorId === null) {
      log.debug`TableCursorProvider:subscribe | not subscribing to cursor ID ${cursorId} | state ${cursorState}`;
      return;
    }
    this.cursorState = states.subscribing;
    log.info`TableCursorProvider:subscribe | to cursor ID ${cursorId}`;
    ServerDataProvider.proxy().subscribe(cursorId, onUpdateCb);
    this.cursorState = states.subscribed;
  }

  unsubscribe(): void {
    const { cursorId, cursorState } = this;
    if ((cursorState !== states.subscribing && cursorState !== states.subscribed) || cursorId === null)
      return;
    log.info`TableCursorProvider:unsubscribe | from cursor ID ${cursorId}`;
    ServerDataProvider.proxy().unsubscribe(cursorId);
    this.cursorState = states.created;
  }

  private createTableCursor({
    tableId,
    orderedSorts,
    filter,
    offset,
    windowSize,
    onCompleteCb,
  }: TableRequest): void {
    this.cursorState = states.creating;
    log.info`TableCursorProvider:createTableCursor | tableId: ${tableId}, offset: ${offset}, windowSize: ${windowSize}, sort: ${orderedSorts}, filter: ${filter}`;
    this.dataUpdateSub?.dispose();
    const topic = updateTopic(tableId);
    // The first id that comes may be that of the new cursor.
    forgetUnwanted(topic);
    const subscription = bus.subscribe(topic, (message) => {
      bus.clear(topic);
      this._processUpdate(message?.cursorId, message?.updateData, onCompleteCb);
    });
    this.dataUpdateSub = subscription;
    log.info`TableCursorProvider:createTableCursor | subscribing to table updates | ${topic}`;
    let isKnown = false;
    ServerDataProvider.proxy().createTableCursor(
      tableId,
      orderedSorts,
      filter,
      offset,
      windowSize,
      (cursorId, updateInfo) => {
        const isNew = !isKnown && cursorId !== null;
        isKnown ||= isNew;
        if (this.dataUpdateSub === subscription) this._processUpdate(cursorId, updateInfo, onCompleteCb);
        // The section gave the cursor up before the server had made it.
        else if (isNew) destroyServerCursor(cursorId);
      },
    );
  }

  private updateTableCursor(request: TableRequest): void {
    const { tableId, orderedSorts, filter, offset, windowSize, onCompleteCb } = request;
    log.info`TableCursorProvider:updateTableCursor | tableId ${tableId} cursorId: ${this.cursorId}, offset: ${offset}, windowSize: ${windowSize}, sort: ${orderedSorts}, filter: ${filter}`;
    ServerDataProvider.proxy().updateTableCursor(
      tableId,
      orderedSorts,
      filter,
      offset,
      windowSize,
      this.whileOpen(onCompleteCb),
    );
  }

  /** A reply may come after its cursor was given up, when its rows would pass for those of the next one. */
  private whileOpen(onCompleteCb?: UpdateCompletion): UpdateCompletion | undefined {
    const { dataUpdateSub } = this;
    return (
      onCompleteCb &&
      ((updateInfo) => {
        if (this.dataUpdateSub === dataUpdateSub) onCompleteCb(updateInfo);
      })
    );
  }

  /** The mobile host tells the id with the first update. */
  private destroyOnArrival(tableId: string): void {
    const topic = updateTopic(tableId);
    const subscription = bus.subscribe(topic, (message) => {
      forgetUnwanted(topic);
      bus.clear(topic);
      if (message) destroyServerCursor(message.cursorId);
    });
    unwanted.set(topic, subscription);
  }

  private _processUpdate(
    cursorId: string | null = null,
    updateData: UpdateInfo | null = null,
    onCompleteCb?: UpdateCompletion,
  ): void {
    log.debug`TableCursorProvider::_processUpdate | TableId ${this.tableId} | CursorId ${cursorId} (cur ${this.cursorId}) | state ${this.cursorState}`;
    this.cursorId = cursorId;
    // The completion may ask for other rows, so the state comes first. Without an id, the cursor is still to be made.
    if (this.cursorState === states.creating && cursorId !== null) this.cursorState = states.created;
    onCompleteCb?.(updateData);
  }

  /** The request without the sort or filter that the server already has. */
  private _replaceUnchangedArgs(request: TableRequest): TableRequest {
    const { lastRequest } = this;
    return {
      ...request,
      orderedSorts: isDeepEqual(request.orderedSorts, lastRequest?.orderedSorts)
        ? null
        : request.orderedSorts,
      filter: isDeepEqual(request.filter, lastRequest?.filter) ? null : request.filter,
    };
  }
}

function updateTopic(tableId: string) {
  return `${Constants.TOPIC_PREFIX_TABLE_DATA_UPDATE}${tableId}` as const;
}

function forgetUnwanted(topic: string): void {
  unwanted.get(topic)?.dispose();
  unwanted.delete(topic);
}

function destroyServerCursor(cursorId: string): void {
  log.info`TableCursorProvider:destroyCursor | destroying cursor ID ${cursorId}`;
  ServerDataProvider.proxy().destroyCursor(cursorId);
}
