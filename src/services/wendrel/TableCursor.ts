import { Observable, of, type Subscriber } from 'rxjs';
import { CursorDestroyed, CursorUpdate, NavListUpdate } from '#services/wire/generated/EquipmentServices.js';
import type { Any } from '#services/wire/generated/Lumeo.js';
import type { Plugin, TimerHandle } from './Plugin.ts';
import type { Point } from './Points.ts';
import { ProtoUtils } from './ProtoUtils.ts';
import type { Table } from './Table.ts';

const UPDATE_PERIOD_MS = 5000;

export interface CursorRequest {
  offset: number;
  windowSize: number;
  /** JSON text */
  filter: string;
}

/** Pushes a window of a table to its client. Its id is the table's. */
export class TableCursor {
  offset = 0;
  windowSize = 20;
  private subscriber: Subscriber<Any> | null = null;
  private createHandle: TimerHandle | null = null;
  private readonly unfilteredRows: readonly Point[];
  private navigationRows: readonly Point[] = [];

  /** @param rowsIn the rows of the table for other assets; a table of one point has none */
  constructor(
    readonly table: Table,
    private readonly plugin: Plugin,
    private readonly rowsIn?: (assets: string[]) => Point[],
  ) {
    this.unfilteredRows = table.rows;
  }

  createTableCursor(request: CursorRequest): Observable<Any> {
    this.table.rows = this.unfilteredRows;
    this.applyRequest(request);
    this.plugin.logInfo(`Creating tableCursor ${this.table.tableId}`);
    return new Observable((subscriber) => {
      this.stop();
      this.subscriber = subscriber;
      this.plugin.setTimeout(() => {
        if (this.subscriber === subscriber) this.postNextDataUpdate();
      }, 0);
      this.createHandle = this.plugin.setInterval(() => this.postNextDataUpdate(), UPDATE_PERIOD_MS);
      return () => {
        if (this.subscriber === subscriber) this.stop();
      };
    });
  }

  updateTableCursor(request: CursorRequest): Observable<Any> {
    this.applyRequest(request);
    return of(this.getNextDataUpdate());
  }

  destroyTableCursor(): Observable<Any> {
    this.stop();
    this.plugin.logInfo(`Destroying tableCursor ${this.table.tableId}`);
    return of(ProtoUtils.buildAnyMessage(CursorDestroyed, 'kyv.CursorDestroyed', { destroyed: true }));
  }

  updateWindow(offset: number, windowSize: number): void {
    this.offset = offset;
    this.windowSize = windowSize;
  }

  getNextDataUpdate(): Any {
    return ProtoUtils.buildAnyMessage(CursorUpdate, 'kyv.CursorUpdate', {
      cursorId: this.table.tableId,
      updateInfo: JSON.stringify(this.table.getNextDataUpdate(this.offset, this.windowSize)),
    });
  }

  postNextDataUpdate(): void {
    this.subscriber?.next(this.getNextDataUpdate());
  }

  /** Freezes the rows as they are now into the cursor's navigation list, which goes by the cursor's id. */
  createNavigationList(offset: number, windowSize: number): Observable<Any> {
    this.navigationRows = this.table.rows;
    return this.getNavigationListData(offset, windowSize);
  }

  getNavigationListData(offset: number, windowSize: number): Observable<Any> {
    const entries = this.navigationRows.slice(offset, offset + windowSize).map(({ name, desc }) => ({
      content: { label: desc, description: name },
      isCurrent: false,
      command: { action: 'NavigateInternal', context: { point: name } },
    }));
    return of(
      ProtoUtils.buildAnyMessage(NavListUpdate, 'kyv.NavListUpdate', {
        listId: this.table.tableId,
        updateInfo: JSON.stringify({ offset, totalRows: this.navigationRows.length, entries }),
      }),
    );
  }

  /** A filter that names no assets leaves the rows as they are; an empty list of assets lifts the limit. */
  private applyRequest({ offset, windowSize, filter }: CursorRequest): void {
    this.updateWindow(offset, windowSize);
    const { assets } = JSON.parse(filter || '{}') as { assets?: string[] };
    if (assets && this.rowsIn) this.table.rows = assets.length ? this.rowsIn(assets) : this.unfilteredRows;
  }

  private stop(): void {
    if (this.createHandle !== null) this.plugin.clearInterval(this.createHandle);
    this.createHandle = null;
    this.subscriber = null;
  }
}
