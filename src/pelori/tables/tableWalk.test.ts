/*
 * Plays a thousand random steps per seed against one table, with a small model of the server's
 * cursor at the other end. Requests the table makes gather in the server double until a step
 * carries them out. The resulting updates mostly wait in a mail queue, from which later steps
 * deliver, reorder or lose them. Every value sent spells out the sort, filter and offset it was
 * made for, so the rows on show can be held against what the table now asks for. After the walk
 * all that is pending is settled, and the table must be up to date again.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { ServerDataDouble } from '#hosts/server/ServerDataDouble.ts';
import type { UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { ViewModelSelector } from '#pelori/elements/ViewModelSelector.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { TabularViewModel } from './TabularViewModel.ts';

const COUNT = 40;
/**
 * The name recurs in the filter commands and in the topic of the updates below; these have to
 * agree for the table to be reached.
 */
const PART = {
  name: 'Pumps',
  context: { type: 'Pump' },
  expanded: true,
  columnDefinition: [{ name: 'Flow', elementType: 'alphanumeric' }],
};

/** Takes an update, or null where none comes. */
type Receiver = (update: object | null) => void;
/**
 * Same order as the arguments of a createTableCursor request, which are copied into it by
 * position.
 */
type Wish = [sort: object | null, filter: object | null, offset: number, size: number];

/** The rules in short: a cursor shows what it was last asked for, and tells of each change, until its rows are held. */
class Cursor {
  isHeld = false;
  /** It will never tell anything again. */
  isOver = false;
  /** How often each row of the table has changed. */
  private readonly changes = Array<number>(COUNT).fill(0);
  /** The rows on show as each update leaves them. */
  readonly history: string[] = [];

  constructor(
    readonly id: string,
    readonly tell: Receiver,
    public wish: Wish,
  ) {}

  /**
   * Returns null where the cursor has nothing to tell. Otherwise one row in the window counts up:
   * with offset 35 and size 10 only rows 35 to 39 exist, so the draw is below 5.
   */
  change(random: (below: number) => number): object | null {
    const [, , offset, size] = this.wish;
    if (this.isHeld || this.isOver || size === 0) return null;
    const row = random(Math.min(size, COUNT - offset));
    this.changes[offset + row] = (this.changes[offset + row] ?? 0) + 1;
    return this.update(row);
  }

  /** All rows, or only the one that has changed. Each value tells what was asked for. */
  update(changed?: number): object {
    const [sort, filter, offset, size] = this.wish;
    // A value reads like `[null,null,0] 2`: the request as JSON, then how often that row has
    // changed.
    const values = this.changes
      .slice(offset, offset + size)
      .map((count) => `${JSON.stringify([sort, filter, offset])} ${count}`);
    // Numbering starts just below the limit so that each longer walk crosses it: the first update
    // gets 65531, the fifth 65535 and the sixth 0.
    const sequenceNo = (65_530 + this.history.push(values.join())) % 65_536;
    return {
      sequenceNo,
      updateId: sequenceNo,
      totalRows: COUNT,
      isTableLocked: this.isHeld,
      rows: values.map((data, row) => ({
        index: offset + row,
        completeData: changed === undefined,
        cells: [
          changed === undefined || changed === row ? { source: { quality: 0x3c0, value: { data } } } : {},
        ],
      })),
    };
  }
}

afterEach(() => {
  // The bus outlives a single walk, so filter commands must not carry over into the next one.
  bus.clear(Constants.TOPIC_FILTER_SHORTCUT);
  vi.restoreAllMocks();
});

test.each(
  ['the server', 'the mobile app'].flatMap((host) =>
    Array.from({ length: 20 }, (_, index) => ({ host, seed: index + 1 })),
  ),
)(
  'rows of $host that look live are the ones asked for, whatever is refused, late or lost (walk $seed)',
  ({ host, seed }) => {
    /** It answers by updates, in time. */
    const isApp = host === 'the mobile app';
    let state = seed;
    // The same seed repeats the same walk, so a failure can be replayed by its number. An added or
    // removed draw changes all steps after it. The state never reaches 0, as the modulus is prime
    // and the seeds are 1 to 20.
    const random = (below: number): number => {
      state = (state * 48_271) % 2_147_483_647;
      return state % below;
    };
    const oneOf = <Choice>(choices: readonly Choice[]): Choice => choices[random(choices.length)] as Choice;

    ViewModelSelector.addViewModelType('alphanumeric', PointParamViewModel);
    vi.spyOn(ShapeRegistry, 'isShapeRegistered').mockReturnValue(true);
    const server = new ServerDataDouble({ publishesUpdates: isApp });
    // Stands in until the table has asked for a cursor; its size of 0 keeps it from ever reporting
    // a change.
    let cursor = new Cursor('none', () => {}, [null, null, 0, 0]);
    /** Updates and answers on their way to the page. */
    const mail: ((isLost: boolean) => void)[] = [];
    /** Places in the cursor's history that the page has heard of. */
    let heard: number[] = [];

    // Sender and place are fixed now, because by the time of delivery the cursor may have been
    // replaced or have more history. Only what arrives from the current cursor counts as heard.
    const send = (update: object, receive: Receiver, isAnswer: boolean): void => {
      const sender = cursor;
      const place = sender.history.length - 1;
      mail.push((isLost) => {
        if (sender.isOver && !isAnswer) return;
        if (!isLost && sender === cursor) heard.push(place);
        // Whoever waits for an answer hears at last that there is none.
        if (!isLost || isAnswer) receive(isLost ? null : update);
      });
    };
    const carryOut = (isWilling: boolean): void => {
      // Emptying the list first leaves requests that are made during a reply for the next round.
      for (const [operation, , ...request] of server.calls.splice(0)) {
        const reply = request.at(-1) as (...reply: unknown[]) => void;
        if (operation === 'createTableCursor') {
          const id = `Cursor${random(1e9)}`;
          const tell: Receiver = (update) => {
            if (isApp) bus.publish('data.update.Pumps', { cursorId: id, updateData: update as UpdateInfo });
            else reply(isWilling ? id : null, isWilling ? update : null);
          };
          cursor = new Cursor(id, tell, request.slice(0, 4) as Wish);
          heard = [];
          if (isApp) send(cursor.update(), tell, true);
          else tell(cursor.update());
        } else if (operation !== 'destroyCursor') {
          // The lock takes effect even if the answer is a refusal, unlike a new sort, filter or
          // window.
          if (operation === 'setTableLockedState')
            cursor.isHeld = request[1] === Constants.TABLE_LOCK_STATE_LOCKED;
          else if (isWilling)
            cursor.wish = cursor.wish.map((known, index) => request[index] ?? known) as Wish;
          // The app's answer travels as an ordinary update over the bus; the server's goes to the
          // callback of this very request.
          if (isWilling) send(cursor.update(), isApp ? cursor.tell : reply, true);
          else reply(null);
        }
      }
    };
    const plantChanges = (): void => {
      const update = cursor.change(random);
      if (update) send(update, cursor.tell, false);
    };

    const table = new TabularViewModel();
    onTestFinished(() => table.destroy());
    table.setConfig({ autoSubscribe: true });
    table.initialise(PART, null, { pointName: 'A0', pointType: 'asset' });
    const choices = [
      () => table['_setSort']('Flow', oneOf(['ascending', 'descending'])),
      () => {
        const command = { ownerName: 'Pumps', name: oneOf(['InAlarm', 'NotGood']) };
        bus.publish(Constants.TOPIC_FILTER_SHORTCUT, { command });
      },
      () => table.updateDefinition(PART, null, { pointName: oneOf(['A0', 'A1']), pointType: 'asset' }),
      () => table.scrollWindowSizeDesired(oneOf([5, 10])),
      () => table.paginationControl.nextPage(),
      () => table.paginationControl.firstPage(),
      () => table.toggleVisible(),
      () => table.reload(),
      ...(isApp ? [] : [() => table.toggleLock()]),
    ];
    // Entries are drawn evenly, so listing changes and deliveries twice makes them twice as
    // likely. Only the server refuses, one time in five.
    const steps = [
      () => oneOf(choices)(),
      () => carryOut(isApp || random(5) > 0),
      plantChanges,
      plantChanges,
      () => mail.shift()?.(false),
      () => mail.shift()?.(false),
    ];
    const troubles = [
      // One overtakes another, or gets lost.
      () => mail.splice(random(2), 1)[0]?.(random(5) === 0),
      () => {
        // Acts one time in ten. The table is told null, and in half of these cases the cursor has
        // ended for good.
        if (random(10) > 0) return;
        cursor.isOver = random(2) > 0;
        cursor.tell(null);
      },
    ];
    if (!isApp) steps.push(...troubles);

    const checkRows = (): void => {
      expect([cursor.isOver, cursor.isHeld]).toEqual([false, table.tableIsLocked()]);
      const sort = table.sort();
      // Built in the same key order as the request, since the two are compared as text.
      const wish = JSON.stringify([
        sort && { orderedSorts: [{ column: sort.name, direction: sort.direction }] },
        { assets: table.activeAssets(), namedFilters: table.activeFilters() },
        table.scrollOffset(),
      ]);
      const values = table
        .rowViewModels()
        .map((row) => String((row.cellViewModels()[0] as PointParamViewModel).source.value()));
      expect(values.filter((value) => !value.startsWith(wish))).toEqual([]);
      // Finds the latest update that left exactly these rows. With place 3 on show, having heard 4
      // as well is accepted, but 4 and 5 is not. Rows that match no update give -1, so everything
      // heard counts as later.
      const place = cursor.history.lastIndexOf(values.join());
      expect(heard.filter((later) => later > place).length, 'updates that are not shown').toBeLessThan(2);
    };
    for (let step = 0; step < 1000; step++) {
      oneOf(steps)();
      // While the table calls itself outdated, or is hidden, its rows promise nothing and are not
      // checked.
      if (!table.isOutdated() && table.isVisible()) checkRows();
    }

    // One answer brings every table back to life.
    table.setVisible(true);
    table.reload();
    // Replies can lead to new requests, so both queues are drained in turn until neither holds
    // anything.
    while (server.calls.length > 0 || mail.length > 0) {
      carryOut(true);
      mail.shift()?.(false);
    }
    expect(table.isOutdated()).toBe(false);
    checkRows();
  },
);
