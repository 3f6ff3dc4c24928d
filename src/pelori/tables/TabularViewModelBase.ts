import ko from 'knockout';
import type { RequestRecord, UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { TableCursorProvider } from '#pelori/data/TableCursorProvider.ts';
import { type ColumnDefinition, Utils } from '#pelori/data/ViewDefinition.ts';
import { CellViewModelSelector } from '#pelori/elements/CellViewModelSelector.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';
import { DataUpdateMessage } from '#pelori/page/PostboxMessages.ts';
import { CollapsibleViewModelBase } from '#pelori/sections/CollapsibleViewModelBase.ts';
import { OutdatedNotice } from '#pelori/sections/OutdatedNotice.ts';
import { insertInOrder, isCompleteUpdate, sequenceNumber } from './tableUpdates.ts';

/**
 * A section that shows rows of a server table. It hands the updates of its cursor on in their order, asks for the whole
 * window when one is lost, and keeps only the count while its content is closed.
 */
export abstract class TabularViewModelBase extends CollapsibleViewModelBase {
  /** How many updates may wait for an earlier one before that one is taken for lost. */
  static readonly BUFFER_SIZE_MAX = 10;

  readonly tableCursorProvider = new TableCursorProvider();
  /** Names the server's table. */
  tableId: string | null = null;
  context: Record<string, unknown> | null = null;

  /** Index of the window's first row in the whole table. */
  readonly scrollOffset = ko.observable(0);
  /** The wanted size of the window; written directly where no request shall follow. */
  protected readonly _scrollWindowSizeDesired = ko.observable(0);
  readonly scrollWindowSizeDesired = ko.pureComputed({
    read: this._scrollWindowSizeDesired,
    write: (size) => {
      // A drop-down whose options are replaced has no choice for a moment.
      if (!size || size === this._scrollWindowSizeDesired.peek()) return;
      this._scrollWindowSizeDesired(size);
      this.requestServerData();
    },
  });
  readonly totalRows = ko.observable(0);
  /** The server owes the section its rows. */
  readonly isLoadingData = ko.observable(false);
  /** Whether the rows on show may be old. */
  readonly isOutdated = ko.pureComputed(() => this.isLoadingData() || !this.tableCursorProvider.isCurrent());
  /** Told to the operator once the server has fallen silent about the table; empty before. */
  readonly outdatedNotice = new OutdatedNotice(
    () => !this.tableCursorProvider.isCurrent(),
    () => this.lastUpdateTime(),
  );

  private readonly _expectedSeqNo = new NumberedSequence();
  /** Updates that came too early, in their order. */
  private readonly _dataBuffer: UpdateInfo[] = [];
  protected _enableDataUpdate = true;
  /** Whether the elements of the cells can be made. */
  cellsReady = false;

  /** ms since 1970; null before the first update */
  private readonly lastUpdateTime = ko.observable<number | null>(null);
  /** The columns whose elements can be made. */
  private readyColumns: readonly ColumnDefinition[] | null = null;
  /** What to do once element types that are on their way have been loaded. */
  private waitingForCells: (() => void)[] | null = null;

  /** Asks for rows; what is left out stays as it is. */
  abstract requestServerData(offset?: number | null, windowSize?: number | null): void;

  /** Asks for what the section shows now: under a closed header, no more than the count. */
  protected refresh(): void {
    this.requestServerData(null, this.isVisible.peek() ? null : 0);
  }

  override getContext(): Record<string, unknown> | null {
    return this.context;
  }

  override getName(): string | null {
    return this.tableId;
  }

  override onVisibleChanged(isVisible: boolean): void {
    if (!this.hasCursor()) {
      if (isVisible) this.requestServerData();
    } else if (isVisible) this.restartUpdates();
    else this.pauseUpdates();
  }

  tableIdentifier(): string {
    return `context: ${Utils.getTableKey(this.context)}, tableId: ${this.tableId}`;
  }

  /** The server discards a table that nobody subscribes to, so the cursor stays open without rows. */
  pauseUpdates(): void {
    this._enableDataUpdate = false;
    const { tableCursorProvider: provider, tableId } = this;
    const window = { offset: this.scrollOffset.peek(), windowSize: 0 };
    if (provider.isCursorRunning()) provider.setViewWindow(window);
    // Is sent as soon as the cursor exists.
    else if (tableId !== null) provider.requestServerData({ ...provider.lastRequest, tableId, ...window });
  }

  restartUpdates(): void {
    this._enableDataUpdate = true;
    this.requestServerData();
  }

  /** Gives up a cursor that the server is silent about, and opens another. */
  reload(): void {
    this.destroyCursor();
    this._enableDataUpdate = true;
    this.refresh();
  }

  destroyCursor(): void {
    this._enableDataUpdate = false;
    this.waitingForCells = null;
    this.tableCursorProvider.destroyCursor();
    this.resetDataBuffer();
  }

  resetDataBuffer(): void {
    this._dataBuffer.length = 0;
    this._expectedSeqNo.reset();
  }

  requestServerDataBase(
    offset: number,
    windowSize: number,
    orderedSorts?: RequestRecord,
    filter?: RequestRecord,
  ): void {
    if (this.tableId === null) {
      log.error`TabularViewModelBase::requestServerDataBase | The table has no name`;
      return;
    }
    this.isLoadingData(true);
    this.tableCursorProvider.requestServerData({
      tableId: this.tableId,
      orderedSorts,
      filter,
      offset,
      windowSize,
      onCompleteCb: (update) => this.processDataUpdate(update),
    });
  }

  /** Receives each update in its turn. */
  onDataUpdate(_update: UpdateInfo): void {}

  updateTotalRows(count: number): void {
    this.totalRows(count);
  }

  requestCompleteDataSet(): void {
    this.isLoadingData(true);
    this.tableCursorProvider.setViewWindow({
      offset: this.scrollOffset.peek(),
      windowSize: this._scrollWindowSizeDesired.peek(),
      onCompleteCb: (update) => {
        // A content that was closed meanwhile stays paused.
        if (this.isVisible.peek()) this._enableDataUpdate = true;
        this.processCompleteDataUpdate(update);
      },
    });
  }

  /** Takes whatever the server says about the cursor; null when it says nothing more, or not yet. */
  processDataUpdate(update: UpdateInfo | null): void {
    if (!update) {
      const { tableCursorProvider: provider } = this;
      // What is asked for before there is a cursor is sent later.
      if (provider.isCursorRunning() || !provider.isCurrent.peek()) this.isLoadingData(false);
    } else if (this._isCompleteUpdate(update)) {
      this.processCompleteDataUpdate(update);
    } else {
      if (this._isZeroRowUpdate(update)) this.isLoadingData(false);
      this.processOrderedDataUpdate(update);
    }
  }

  /** Applies at once, whatever came before. */
  processCompleteDataUpdate(update: UpdateInfo | null): void {
    if (!update) return;
    this.isLoadingData(false);
    if (sequenceNumber(update) !== null) this._dataBuffer.length = 0;
    this._flushUpdate(update);
  }

  processOrderedDataUpdate(update: UpdateInfo | null): void {
    if (!update) return;
    const number = sequenceNumber(update);
    if (number === null) {
      this._flushUpdate(update);
      return;
    }
    const expected = this._expectedSeqNo.getCurrent();
    const delta = NumberedSequence.compareWrapped(number, expected);
    if (this.cellsReady && delta < 0) {
      log.debug`TabularViewModelBase::processOrderedDataUpdate | ${() => this.tableIdentifier()} | Ignoring data packet with seq no ${number}, expected ${expected}`;
      return;
    }
    const mustWait = !this.cellsReady || delta > 0;
    if (mustWait && this._dataBuffer.length >= TabularViewModelBase.BUFFER_SIZE_MAX) {
      log.debug`TabularViewModelBase::processOrderedDataUpdate | ${() => this.tableIdentifier()} | expected seq no ${expected}, received ${number}, more than ${TabularViewModelBase.BUFFER_SIZE_MAX} waiting, syncing view window...`;
      this._dataBuffer.length = 0;
      this.requestCompleteDataSet();
      return;
    }
    this._insertIntoBuffer(update);
    this._flushIfCellsReady();
  }

  private _insertIntoBuffer(update: UpdateInfo): void {
    insertInOrder(this._dataBuffer, update);
  }

  private _flushIfCellsReady(): void {
    if (this.cellsReady) this._flushBuffer();
  }

  /** Hands on what follows the last update without a gap; what a complete update has overtaken is dropped. */
  private _flushBuffer(): void {
    for (let next = this._dataBuffer[0]; next; next = this._dataBuffer[0]) {
      const delta = NumberedSequence.compareWrapped(
        sequenceNumber(next) ?? 0,
        this._expectedSeqNo.getCurrent(),
      );
      if (delta > 0) return;
      this._dataBuffer.shift();
      if (delta === 0) this._flushUpdate(next);
    }
  }

  private _flushUpdate(update: UpdateInfo): void {
    this.lastUpdateTime(Date.now());
    const number = sequenceNumber(update);
    if (number !== null) {
      this._expectedSeqNo.setCurrent(number);
      this._expectedSeqNo.getNext();
    }
    this.updateTotalRows(ConvUtil.toNumber(update.totalRows));
    if (this._enableDataUpdate) this.onDataUpdate(update);
    else if (update.rows?.length) {
      log.debug`TabularViewModelBase::_flushUpdate | ${() => this.tableIdentifier()} | Updates are disabled but update contains ${update.rows.length} rows`;
    }
  }

  /** Tells the page that the rows have changed. */
  private _postDataUpdateMessage(): void {
    new DataUpdateMessage(this.tableId ?? '').post();
  }

  private _isCompleteUpdate(update: UpdateInfo): boolean {
    return isCompleteUpdate(update, { isVisible: this.isVisible.peek(), totalRows: this.totalRows.peek() });
  }

  private _isZeroRowUpdate({ totalRows, rows }: UpdateInfo): boolean {
    return ConvUtil.toNumber(totalRows) === 0 && !rows?.length;
  }

  /** Runs once the columns' elements can be made, in the order of the calls; then comes what waited in the buffer. */
  protected whenCellsReady(columnDefinition: readonly ColumnDefinition[], apply: () => void): void {
    const applyAndTell = () => {
      apply();
      this._postDataUpdateMessage();
    };
    if (this.readyColumns === columnDefinition) {
      applyAndTell();
      return;
    }
    if (this.waitingForCells) {
      this.waitingForCells.push(applyAndTell);
      return;
    }
    const waiting = [applyAndTell];
    this.waitingForCells = waiting;
    CellViewModelSelector.ensureViewModelsAvailable(columnDefinition, () => {
      // The cursor may have been given up meanwhile.
      if (this.waitingForCells !== waiting) return;
      this.waitingForCells = null;
      this.readyColumns = columnDefinition;
      for (const applyOne of waiting) applyOne();
      if (this.cellsReady) return;
      this.cellsReady = true;
      this._flushBuffer();
    });
  }

  /** Also while the server still makes it. */
  protected hasCursor(): boolean {
    return this.tableCursorProvider.cursorState !== TableCursorProvider.states.uninitialised;
  }
}
