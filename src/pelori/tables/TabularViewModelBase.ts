import ko from 'knockout';
import { arrivalTime } from '#pelori/data/arrivalTime.ts';
import type { RequestRecord, UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { TableCursorProvider } from '#pelori/data/TableCursorProvider.ts';
import { hasReadableRows, isCompleteUpdate } from '#pelori/data/tableUpdates.ts';
import { type ColumnDefinition, Utils } from '#pelori/data/ViewDefinition.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { DataUpdateMessage } from '#pelori/page/PostboxMessages.ts';
import { CollapsibleViewModelBase } from '#pelori/sections/CollapsibleViewModelBase.ts';
import { OutdatedNotice } from '#pelori/sections/OutdatedNotice.ts';
import { UpdateOrder } from './UpdateOrder.ts';

/** The size of a window without rows, for which the server tells how many the table has. */
export const COUNT_ONLY = 0;

/** Until a table that has nothing to show asks again, in ms. */
const RETRY_INTERVAL = 40_000;

/**
 *     idle          nothing was asked for, or the server refused it: its updates are about something else
 *     asking        updates that come before the answer wait for it: they may be older than the question
 *     overtaken     something else was chosen since, which is asked for after the answer
 *     following     the answer has come, and each update follows the last
 *     catchingUp    rows are missing, at first all: they are asked for, and an update that needs none before it is shown
 */
type Phase = 'idle' | 'asking' | 'overtaken' | 'following' | 'catchingUp';

/**
 * A section that shows rows of a server table, and only their count while its content is closed. It asks the server one
 * thing at a time, and `phase` tells what they are about.
 *
 * The rows may be old when a request had no answer, when the server has fallen silent and when updates are missing. The
 * section says so until it gets the right rows again. What the operator chooses meanwhile opens another cursor.
 */
export abstract class TabularViewModelBase extends CollapsibleViewModelBase {
  readonly tableCursorProvider = new TableCursorProvider(
    (update) => this.processDataUpdate(update),
    () => this.onSilence(),
  );
  /** Names the server's table. */
  tableId: string | null = null;
  context: Record<string, unknown> | null = null;
  columnDefinition: ColumnDefinition[] = [];

  /** Where the wanted window begins in the whole table; the one on show may still be another. */
  readonly scrollOffset = ko.observable(0);
  /** The wanted size of the window; written directly where no request shall follow. */
  protected readonly _scrollWindowSizeDesired = ko.observable(0);
  readonly scrollWindowSizeDesired = ko.pureComputed({
    read: this._scrollWindowSizeDesired,
    write: (size) => {
      // A drop-down whose options are replaced has no choice for a moment.
      if (!size || size === this._scrollWindowSizeDesired.peek()) return;
      this._scrollWindowSizeDesired(size);
      // A page that began between two others would hide the rows before it.
      this.requestServerData(Math.floor(this.scrollOffset.peek() / size) * size);
    },
  });
  readonly totalRows = ko.observable(0);

  private readonly phase = ko.observable<Phase>('idle');
  /** A request is unanswered. */
  readonly isLoadingData = ko.pureComputed(() => !['idle', 'following'].includes(this.phase()));
  private readonly isLive = ko.observable(true);
  /** Whether the rows on show may be old. */
  readonly isOutdated = ko.pureComputed(() => this.isLoadingData() || !this.isLive());
  /** ms since 1970; null before the first update */
  protected readonly lastUpdateTime = ko.observable<number | null>(null);
  readonly outdatedNotice = new OutdatedNotice(
    () => !this.isLive(),
    () => this.lastUpdateTime(),
  );

  private order = new UpdateOrder();
  private retry: ReturnType<typeof setTimeout> | undefined;

  /** Whether the elements of the cells can be made. */
  protected cellsReady = false;
  /** What to do once element types that are on their way have been loaded. */
  private waitingForCells: (() => void)[] | null = null;

  /** Asks for rows; what is left out stays as it is. */
  abstract requestServerData(offset?: number | null, windowSize?: number | null): void;

  /** Asks for what the section shows now: under a closed header, no more than the count. */
  protected refresh(): void {
    this.requestServerData(null, this.isVisible.peek() ? null : COUNT_ONLY);
  }

  override getContext(): Record<string, unknown> | null {
    return this.context;
  }

  override getName(): string | null {
    return this.tableId;
  }

  /** The server discards a table that nobody subscribes to, so a closed content keeps its cursor without rows. */
  override onVisibleChanged(isVisible: boolean): void {
    if (isVisible || this.hasCursor()) this.refresh();
  }

  tableIdentifier(): string {
    return `context: ${Utils.getTableKey(this.context)}, tableId: ${this.tableId}`;
  }

  /** For an operator who doesn't want to wait any longer. */
  reload(): void {
    this.closeCursor();
    this.refresh();
  }

  /** Without a cursor, nothing is called old. */
  destroyCursor(): void {
    this.closeCursor();
    this.isLive(true);
    this.lastUpdateTime(null);
  }

  protected closeCursor(): void {
    clearTimeout(this.retry);
    this.waitingForCells = null;
    this.tableCursorProvider.destroyCursor();
    this.order = new UpdateOrder();
    this.phase('idle');
  }

  requestServerDataBase(
    offset: number,
    windowSize: number,
    orderedSorts?: RequestRecord,
    filter?: RequestRecord,
  ): void {
    const { tableId } = this;
    if (tableId === null) {
      log.error`TabularViewModelBase::requestServerDataBase | The table has no name`;
      return;
    }
    if (!this.isLive.peek() && !this.isLoadingData.peek()) this.closeCursor();
    this.ask(
      (onCompleteCb) =>
        this.tableCursorProvider.requestServerData({
          tableId,
          orderedSorts,
          filter,
          offset,
          windowSize,
          onCompleteCb,
        }),
      // A new cursor tells of nothing else, however late.
      this.hasCursor() ? 'asking' : 'catchingUp',
    );
  }

  /** For updates that are missing. Sort and filter stay. */
  requestCompleteDataSet(): void {
    this.loseTrack();
    if (this.isLoadingData.peek()) return;
    this.ask(
      (onCompleteCb) =>
        this.tableCursorProvider.setViewWindow({
          offset: this.scrollOffset.peek(),
          windowSize: this.isVisible.peek() ? this._scrollWindowSizeDesired.peek() : COUNT_ONLY,
          onCompleteCb,
        }),
      'catchingUp',
    );
  }

  /** Sends a request. While another is unanswered, the section asks after it for what it is to show by then. */
  protected ask(
    send: (onCompleteCb: (update: UpdateInfo | null) => void) => void,
    phase: 'asking' | 'catchingUp' = 'asking',
  ): void {
    if (this.isLoadingData.peek()) {
      this.phase('overtaken');
      return;
    }
    this.phase(phase);
    this.waitingForCells = null;
    send((update) => this.processAnswer(update));
  }

  /** @param update null when the request was refused or nobody answered */
  private processAnswer(update: UpdateInfo | null): void {
    const phase = this.phase.peek();
    this.phase(update || phase === 'catchingUp' ? 'following' : 'idle');
    if (!update) this.loseAnswer();
    if (phase === 'overtaken') {
      // Its rows aren't wanted any more, but its number counts.
      if (update) this.order.goOnFrom(update);
      this.refresh();
    } else if (update && phase === 'catchingUp' && !this.order.isBroken) {
      // The rows that were missing have come meanwhile, perhaps later ones.
      this.processDataUpdate(update);
    } else if (update) this.processCompleteDataUpdate(update);
  }

  /** Rows on show stay until the operator asks again: they may be in use. */
  private loseAnswer(): void {
    this.isLive(false);
    clearTimeout(this.retry);
    if (this.lastUpdateTime.peek() === null) this.retry = setTimeout(() => this.reload(), RETRY_INTERVAL);
  }

  /** Takes what the server sends by itself. */
  processDataUpdate(update: UpdateInfo): void {
    const isReadable = hasReadableRows(update);
    if (!['following', 'catchingUp'].includes(this.phase.peek())) {
      if (isReadable) this.order.keep(update);
    } else if (isReadable) this.flush(this.order.take(update, this._isCompleteUpdate(update)));
    else this.requestCompleteDataSet();
  }

  private onSilence(): void {
    this.isLive(false);
    this.order.stopWaiting();
    // Nothing would follow the answer that is still to come.
    if (this.isLoadingData.peek()) this.phase('overtaken');
  }

  /** Applies at once, whatever came before. */
  processCompleteDataUpdate(update: UpdateInfo): void {
    if (!hasReadableRows(update)) this.loseTrack();
    else this.flush(this.order.goOnFrom(update));
  }

  private flush(updates: UpdateInfo[]): void {
    for (const update of updates) this._flushUpdate(update);
    const { outOfTurn } = this.order;
    if (outOfTurn > UpdateOrder.BUFFER_SIZE_MAX) this.requestCompleteDataSet();
    else if (outOfTurn > 1) this.isLive(false);
  }

  /** Receives each update in its turn, while the content is open. */
  onDataUpdate(_update: UpdateInfo): void {}

  updateTotalRows(count: number): void {
    this.totalRows(count);
  }

  /** From here on, only a complete update can be shown. */
  protected loseTrack(): void {
    this.order.break();
    this.isLive(false);
  }

  private _flushUpdate(update: UpdateInfo): void {
    clearTimeout(this.retry);
    this.lastUpdateTime(arrivalTime());
    this.isLive(true);
    this.updateTotalRows(ConvUtil.toNumber(update.totalRows));
    if (this.isVisible.peek()) this.onDataUpdate(update);
  }

  /** Tells the page that the rows have changed. */
  private _postDataUpdateMessage(): void {
    new DataUpdateMessage(this.tableId ?? '').post();
  }

  private _isCompleteUpdate(update: UpdateInfo): boolean {
    return isCompleteUpdate(update, { isVisible: this.isVisible.peek(), totalRows: this.totalRows.peek() });
  }

  /** Runs once the columns' elements can be made, in the order of the calls. */
  protected whenCellsReady(apply: () => void): void {
    const applyAndTell = () => {
      apply();
      this._postDataUpdateMessage();
    };
    if (this.cellsReady) {
      applyAndTell();
      return;
    }
    if (this.waitingForCells) {
      this.waitingForCells.push(applyAndTell);
      return;
    }
    const waiting = [applyAndTell];
    this.waitingForCells = waiting;
    CellViewModelSelector.ensureViewModelsAvailable(this.columnDefinition, () => {
      // The section may show something else by now.
      if (this.waitingForCells !== waiting) return;
      this.waitingForCells = null;
      this.cellsReady = true;
      for (const applyOne of waiting) applyOne();
    });
  }

  /** Whether there is a cursor, or one that the server still makes. */
  protected hasCursor(): boolean {
    return this.tableCursorProvider.cursorState !== TableCursorProvider.states.uninitialised;
  }
}
