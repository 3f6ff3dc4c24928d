import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import { type CursorListener, PublishedCursor } from './PublishedCursor.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { RequestRecord, UpdateInfo } from './ServerDataProxy.ts';
import type { TableWindow } from './tableUpdates.ts';

/** Hears the answer to its request, once; null when the server refuses or nobody answers. */
type UpdateCompletion = (updateInfo: UpdateInfo | null) => void;

export interface ViewWindow extends TableWindow {
  onCompleteCb?: UpdateCompletion;
}

/** The rows that a section wants to see. */
export interface TableRequest extends ViewWindow {
  tableId: string;
  orderedSorts?: RequestRecord;
  filter?: RequestRecord;
}

export interface TableLock {
  /** The update whose rows are held; 0 to let go. */
  updateId: number;
  /** One of the `TABLE_LOCK_STATE` constants. */
  state: number;
  onCompleteCb?: UpdateCompletion;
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

/** Owns the one server cursor behind a table section, and tells answers, updates and silence apart. */
export class TableCursorProvider {
  static readonly states = states;

  cursorState: keyof typeof states = states.uninitialised;
  /** Known from the first update on. */
  cursorId: string | null = null;
  tableId: string | null = null;
  /** What the server was last asked for, to tell what a new request changes. */
  lastRequest: TableRequest | null = null;
  /** Listens to the mobile host, if that has the tables. */
  dataUpdateSub: PublishedCursor | null = null;
  /** Hears of the open cursor. What an earlier one still sends reaches a listener of its own. */
  private hear: CursorListener | null = null;

  /**
   * @param onUpdate hears what the server sends by itself
   * @param onSilence told that the rows are no longer kept current, until the next update
   */
  constructor(
    private readonly onUpdate: (update: UpdateInfo) => void,
    private readonly onSilence: () => void,
  ) {}

  /** Opens the cursor, or changes it. */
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
  setViewWindow(window: ViewWindow): void {
    const { tableId, cursorId } = this;
    const { offset, windowSize } = window;
    if (!cursorId || tableId === null) {
      log.error`TableCursorProvider:setViewWindow | Cannot setViewWindow, cursorId is ${cursorId} | state ${this.cursorState}`;
      window.onCompleteCb?.(null);
      return;
    }
    log.info`TableCursorProvider:setViewWindow | tableId ${tableId} | cursorId: ${cursorId}, offset: ${offset}, windowSize: ${windowSize}`;
    ServerDataProvider.proxy().updateTableCursor(
      tableId,
      null,
      null,
      offset,
      windowSize,
      this.completionOf(window),
    );
  }

  /** Holds the rows at an update or lets them follow the plant again. */
  setTableLockedState({ updateId, state, onCompleteCb }: TableLock): void {
    const { cursorId } = this;
    if (!this.isCursorRunning() || cursorId === null) return;
    log.info`TableCursorProvider:setTableLockedState | cursorId: ${cursorId}, updateId: ${updateId}, state: ${state}`;
    const onAnswer = this.completionOf({ offset: 0, windowSize: 0, onCompleteCb });
    ServerDataProvider.proxy().setTableLockedState(cursorId, updateId, state, onAnswer);
  }

  destroyCursor(): void {
    if (this.dataUpdateSub) this.dataUpdateSub.dispose();
    else if (this.cursorId) destroyServerCursor(this.cursorId);
    this.dataUpdateSub = null;
    this.hear = null;
    this.cursorState = states.uninitialised;
    this.cursorId = null;
  }

  isCursorRunning(): boolean {
    return this.cursorState !== states.uninitialised && this.cursorState !== states.creating;
  }

  /** Asks for updates besides those that reach the request that opened the cursor. */
  subscribe(onUpdateCb: (updateInfo: UpdateInfo) => void): void {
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

  private createTableCursor(request: TableRequest): void {
    const { tableId, orderedSorts, filter, offset, windowSize } = request;
    this.cursorState = states.creating;
    log.info`TableCursorProvider:createTableCursor | tableId: ${tableId}, offset: ${offset}, windowSize: ${windowSize}, sort: ${orderedSorts}, filter: ${filter}`;
    // The answer comes first; what follows it, the server sends by itself.
    let next = request.onCompleteCb;
    let isNamed = false;
    const hear: CursorListener = (cursorId, updateInfo) => {
      const isNew = !isNamed && cursorId !== null;
      isNamed ||= isNew;
      if (this.hear === hear) {
        const onCompleteCb = next;
        next = (update) => (update ? this.onUpdate(update) : this.onSilence());
        this._processUpdate(cursorId, updateInfo, onCompleteCb);
      }
      // The section gave the cursor up before the server had made it.
      else if (isNew) destroyServerCursor(cursorId);
    };
    this.hear = hear;
    const proxy = ServerDataProvider.proxy();
    const create = (onCompleteCb?: CursorListener) =>
      proxy.createTableCursor(tableId, orderedSorts, filter, offset, windowSize, onCompleteCb);
    if (proxy.publishesUpdates) this.dataUpdateSub = new PublishedCursor(request, create, hear);
    else create(hear);
  }

  private updateTableCursor(request: TableRequest): void {
    const { tableId, orderedSorts, filter, offset, windowSize } = request;
    log.info`TableCursorProvider:updateTableCursor | tableId ${tableId} cursorId: ${this.cursorId}, offset: ${offset}, windowSize: ${windowSize}, sort: ${orderedSorts}, filter: ${filter}`;
    ServerDataProvider.proxy().updateTableCursor(
      tableId,
      orderedSorts,
      filter,
      offset,
      windowSize,
      this.completionOf(request),
    );
  }

  /** Hears the answer, from the seam or from the mobile host. */
  private completionOf(request: ViewWindow): UpdateCompletion {
    const { hear } = this;
    const complete: UpdateCompletion = (updateInfo) => {
      // A reply may come after its cursor was given up, when its rows would pass for those of the next one.
      if (this.hear === hear) request.onCompleteCb?.(updateInfo);
    };
    this.dataUpdateSub?.awaitAnswer(request, complete);
    return complete;
  }

  private _processUpdate(
    cursorId: string | null,
    updateData: UpdateInfo | null,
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

function destroyServerCursor(cursorId: string): void {
  log.info`TableCursorProvider:destroyCursor | destroying cursor ID ${cursorId}`;
  ServerDataProvider.proxy().destroyCursor(cursorId);
}
