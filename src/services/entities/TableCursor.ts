import { Observable, type Subscriber, type Subscription, timeout } from 'rxjs';
import type { CursorUpdate } from '#services/wire/generated/EquipmentServices.js';
import { SequenceNumber } from './SequenceNumber.ts';

/** The server's live window on one table. */
export class TableCursor {
  static readonly emptyTableId = 'unknown';
  static readonly emptyCursorId = 'pending';
  static readonly updateTimeout = 20_000;

  /** Pending until the first reply, and again once the cursor is to be destroyed. */
  cursorId = TableCursor.emptyCursorId;
  /** Numbers the requests that concern this cursor. */
  readonly sequenceNumber = new SequenceNumber();
  windowSize = 0;
  sort = '{}';
  filter = '{}';
  offset = 0;
  /**
   * Fails when the server is silent for too long, so that nobody takes old rows for live ones. Listening again goes
   * on with the next update. A new subscriber takes over from the earlier one.
   */
  readonly cursorObservable: Observable<CursorUpdate>;
  cursorObserver: Subscriber<CursorUpdate> | null = null;
  /** The replies of the request that created the cursor. */
  updates: Subscription | undefined;

  constructor(readonly tableId = TableCursor.emptyTableId) {
    this.cursorObservable = new Observable<CursorUpdate>((observer) => {
      this.cursorObserver = observer;
      return () => {
        if (this.cursorObserver === observer) this.cursorObserver = null;
      };
    }).pipe(timeout(TableCursor.updateTimeout));
  }

  get isPending(): boolean {
    return this.cursorId === TableCursor.emptyCursorId;
  }

  updateCache(
    sort: string | null | undefined,
    filter: string | null | undefined,
    offset: number | null | undefined,
    windowSize: number | null | undefined,
  ): void {
    this.sort = sort || '{}';
    this.filter = filter || '{}';
    this.offset = offset ?? 0;
    this.windowSize = windowSize ?? 0;
  }
}
