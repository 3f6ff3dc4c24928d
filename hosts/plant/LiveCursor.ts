import type { Point } from '#services/wendrel/Points.ts';
import type { TableCursor } from '#services/wendrel/TableCursor.ts';
import { type Cell, changedCell, compareKeys, liveCell, sortKey } from './cells.ts';
import type { Plant } from './Plant.ts';

export interface WindowRequest {
  offset: number;
  windowSize: number;
  /** JSON texts; an empty record leaves what was set before. */
  sort: string;
  filter: string;
}

interface Sort {
  column: string;
  direction: string;
}

interface Filter {
  assets?: string[];
  namedFilters?: string[];
  tagNames?: string[];
}

const SEQUENCE_NUMBERS = 65_536;
const KEPT_SNAPSHOTS = 20;

/** The filters that every table of equipment offers, by name. */
const NAMED_FILTERS: Readonly<Record<string, (cells: Cell[]) => boolean>> = {
  InAlarm: (cells) => cells.some(({ source }) => Number(source?.mostImportantAlarm) > 0),
  NotGood: (cells) => cells.some(({ source }) => (Number(source?.quality) & 0xc0) !== 0xc0),
};

/** One page's view of a table: sorted, filtered, perhaps locked, and moving with the plant. */
export class LiveCursor {
  private sequenceNo = 0;
  private updateId = 0;
  private locked = false;
  private window = { offset: 0, windowSize: 0 };
  private sort: Sort | null = null;
  private filter: Filter = {};
  private rows: readonly Point[] = [];
  /** The rows of the latest updates by their ids, for locks and navigation lists. */
  private readonly snapshots = new Map<number, readonly Point[]>();
  private sent: Cell[][] = [];

  constructor(
    private readonly plant: Plant,
    private readonly table: TableCursor,
  ) {}

  change({ offset, windowSize, sort, filter }: WindowRequest): void {
    this.window = { offset, windowSize };
    const { orderedSorts } = JSON.parse(sort || '{}') as { orderedSorts?: Sort[] };
    if (orderedSorts) this.sort = orderedSorts[0] ?? null;
    const wanted = JSON.parse(filter || '{}') as Filter;
    if (Object.keys(wanted).length) this.filter = wanted;
    // The simulated cursor knows the rows of each asset.
    this.table.updateTableCursor({ offset: 0, windowSize: 0, filter: JSON.stringify(this.filter) });
    this.arrange();
  }

  lock(updateId: number): void {
    this.locked = true;
    this.show(this.snapshot(updateId));
  }

  unlock(): void {
    this.locked = false;
    this.arrange();
  }

  snapshot(updateId: number): readonly Point[] {
    return this.snapshots.get(updateId) ?? this.rows;
  }

  completeUpdate(): object {
    this.sent = this.windowCells();
    return this.update(this.sent, true);
  }

  /** What has changed since the last update; nothing when all is the same. */
  nextUpdate(): object | null {
    const before = this.updateId;
    if (!this.locked) this.arrange();
    if (this.updateId !== before) return this.completeUpdate();
    const cells = this.windowCells();
    const changes = cells.map((row, index) =>
      row.map((cell, column) => changedCell(this.sent[index]?.[column], cell)),
    );
    this.sent = cells;
    return changes.some((row) => row.some(({ source }) => source)) ? this.update(changes, false) : null;
  }

  private arrange(): void {
    const { namedFilters = [], tagNames } = this.filter;
    const rows = this.table.table.rows
      .filter(({ name }) => !tagNames || tagNames.includes(name))
      .map((point) => ({ point, cells: this.cellsOf(point) }))
      .filter(({ cells }) => namedFilters.every((name) => NAMED_FILTERS[name]?.(cells) ?? true));
    const column = Number(this.sort?.column.replace('column', ''));
    const sign = this.sort?.direction === 'descending' ? -1 : 1;
    if (this.sort) {
      rows.sort(
        (one, other) =>
          sign * compareKeys(sortKey(one.cells[column] ?? {}), sortKey(other.cells[column] ?? {})),
      );
    }
    this.show(rows.map(({ point }) => point));
  }

  /** Rows in another order, or other rows, are a new snapshot of the table. */
  private show(rows: readonly Point[]): void {
    const same = rows.length === this.rows.length && rows.every((point, index) => point === this.rows[index]);
    if (same && this.updateId) return;
    this.rows = rows;
    this.snapshots.set(++this.updateId, rows);
    this.snapshots.delete(this.updateId - KEPT_SNAPSHOTS);
  }

  private windowCells(): Cell[][] {
    const { offset, windowSize } = this.window;
    return this.rows.slice(offset, offset + windowSize).map((point) => this.cellsOf(point));
  }

  private cellsOf(point: Point): Cell[] {
    return this.table.table.columns.map((column) => liveCell(this.plant, column, point));
  }

  private update(cells: Cell[][], completeData: boolean): object {
    const sequenceNo = this.sequenceNo;
    this.sequenceNo = (sequenceNo + 1) % SEQUENCE_NUMBERS;
    return {
      totalRows: this.rows.length,
      updateId: this.updateId,
      sequenceNo,
      isTableLocked: this.locked,
      rows: cells.map((row, index) => ({
        index: this.window.offset + index,
        completeData,
        ...(completeData && { icon: 'plant-meter.png' }),
        cells: row.map((cell, column) => this.toElement(cell, column)),
      })),
    };
  }

  /** An element of several parameters wants them by their names. */
  private toElement(cell: Cell, column: number): object {
    const { elementType } = this.table.table.columns[column]?.parameters ?? {};
    return elementType === 'datetime' ? { dateTime: cell } : cell;
  }
}
