import { type BusSubscription, bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import { log } from '#pelori/page/log.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import { REQUEST_TIMEOUT, type ServerDataProxy, type UpdateInfo } from './ServerDataProxy.ts';
import { isAnswerTo, type TableWindow } from './tableUpdates.ts';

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

export type CursorListener = (cursorId: string | null, updateInfo: UpdateInfo | null) => void;

/** How long a host may say nothing about a table, in ms: as long as about an alarm list. */
const MAX_SILENCE = 50_000;

/** Hosts that send rows again though nothing has changed. The silence of any other says nothing. */
const repeatingHosts = new WeakSet<ServerDataProxy>();

/**
 * A cursor of the mobile host. That publishes answers and updates alike, under the table's name; this tells of them as the
 * seam tells of any other cursor. The answer is the next update with all the rows that were asked for.
 *
 * A cursor that is given up before its answer is closed after it, and the table's next one opened after that: the answer
 * would pass for the next one's.
 */
export class PublishedCursor implements BusSubscription {
  /** Cursors that are given up and wait for their last answer, by topic. */
  private static readonly leaving = new Map<string, PublishedCursor>();

  private readonly topic: `${typeof Constants.TOPIC_PREFIX_TABLE_DATA_UPDATE}${string}`;
  private readonly host = ServerDataProvider.proxy();
  private subscription: BusSubscription | null = null;
  private cursorId: string | null = null;
  private awaited: { window: TableWindow; onAnswer: (update: UpdateInfo | null) => void } | null = null;
  private patience: ReturnType<typeof setTimeout> | undefined;
  private lastUpdate: UpdateInfo | null = null;
  private silence: ReturnType<typeof setTimeout> | undefined;
  /** The cursor whose last answer must come before this one is opened. */
  private readonly before: PublishedCursor | undefined;
  private readonly successors = new Set<PublishedCursor>();
  /** Hears nothing before the first answer, when what comes is still about the cursor before. */
  private tell: CursorListener = () => {};

  /**
   * @param open asks the host for the cursor
   * @param listener hears the answer first, then each update; null when there is no answer, or no update for too long
   */
  constructor(
    private readonly request: TableWindow & { readonly tableId: string },
    private readonly open: () => void,
    private readonly listener: CursorListener,
  ) {
    this.topic = `${Constants.TOPIC_PREFIX_TABLE_DATA_UPDATE}${request.tableId}`;
    this.before = PublishedCursor.leaving.get(this.topic);
    if (this.before) this.before.successors.add(this);
    else this.start();
  }

  /** @param onAnswer hears null when no answer comes */
  awaitAnswer(window: TableWindow, onAnswer: (update: UpdateInfo | null) => void): void {
    this.answer(null);
    this.awaited = { window, onAnswer };
    this.patience = setTimeout(() => this.answer(null), REQUEST_TIMEOUT);
  }

  /** Closes the cursor, now or after its last answer. */
  dispose(): void {
    this.tell = () => {};
    if (!this.subscription) this.before?.successors.delete(this);
    else if (this.awaited) {
      PublishedCursor.leaving.set(this.topic, this);
      this.awaited.onAnswer = () => this.close();
    } else this.close();
  }

  private start(): void {
    log.info`TableCursorProvider:createTableCursor | subscribing to table updates | ${this.topic}`;
    this.subscription = bus.subscribe(this.topic, (message) => {
      bus.clear(this.topic);
      // One that can't be read counts as lost, which the next one's number tells.
      if (message?.updateData) this.receive(message);
    });
    this.awaitAnswer(this.request, (update) => {
      this.tell = this.listener;
      this.listener(this.cursorId, update);
    });
    this.open();
  }

  private receive({ cursorId, updateData }: TableDataUpdateMessage): void {
    const { awaited, lastUpdate } = this;
    if (cursorId) this.cursorId = cursorId;
    this.lastUpdate = updateData;
    this.awaitNextUpdate();
    if (awaited && isAnswerTo(awaited.window, updateData)) {
      this.answer(updateData);
      return;
    }
    const isRepeated = () => isDeepEqual({ ...updateData, sequenceNo: 0 }, { ...lastUpdate, sequenceNo: 0 });
    if (!repeatingHosts.has(this.host) && isRepeated()) repeatingHosts.add(this.host);
    this.tell(this.cursorId, updateData);
  }

  private answer(update: UpdateInfo | null): void {
    const { awaited } = this;
    this.awaited = null;
    clearTimeout(this.patience);
    awaited?.onAnswer(update);
  }

  private awaitNextUpdate(): void {
    clearTimeout(this.silence);
    this.silence = setTimeout(() => {
      if (repeatingHosts.has(this.host)) this.tell(this.cursorId, null);
    }, MAX_SILENCE);
  }

  private close(): void {
    this.subscription?.dispose();
    clearTimeout(this.silence);
    if (PublishedCursor.leaving.get(this.topic) === this) PublishedCursor.leaving.delete(this.topic);
    if (this.cursorId) {
      log.info`TableCursorProvider:destroyCursor | destroying cursor ID ${this.cursorId}`;
      this.host.destroyCursor(this.cursorId);
    }
    for (const next of this.successors) next.start();
  }
}
