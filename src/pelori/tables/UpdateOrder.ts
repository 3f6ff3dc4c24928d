import type { UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { hasPartialRows } from '#pelori/data/tableUpdates.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { log } from '#pelori/page/log.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';

/**
 * Puts the updates of a cursor in the order of their numbers. Most hold only what has changed since the one before, but
 * on their way they overtake each other, and some get lost:
 *
 *     come    4   6   7     5     9 10 … 19
 *     shown   4   -   -   5 6 7   none, and 8 is taken for lost: more than BUFFER_SIZE_MAX wait for it
 *
 * An update with complete rows needs none before it: it is shown at once, and those that it has overtaken are dropped
 * when they come. An update without a number is always the next.
 */
export class UpdateOrder {
  /** How many updates may wait for an earlier one before that one is taken for lost. */
  static readonly BUFFER_SIZE_MAX = 10;

  /** How many updates have come that can't be shown yet, or not any more. */
  outOfTurn = 0;
  /** The number of the next update; null before the first. */
  private expected: NumberedSequence | null = null;
  /** How many updates the jumps have left out: they may still come, and are no sign of trouble. */
  private overtaken = 0;
  /** How many rows the updates so far have left on show. */
  private rowCount = 0;
  /** Updates that came early, in their order. */
  private waiting: UpdateInfo[] = [];
  /** Only a complete update can be shown next. */
  isBroken = true;

  /**
   * The updates that can be shown now.
   * @param isComplete the update can be shown without the ones before it
   */
  take(update: UpdateInfo, isComplete: boolean): UpdateInfo[] {
    const distance = this.distanceTo(update);
    // A number from far behind is no late one: the server has started to count anew.
    const isLate = distance < 0 && distance >= -UpdateOrder.BUFFER_SIZE_MAX;
    const isNext = distance === 0 && !this.isBroken;
    if (isComplete ? !isLate : isNext && this.hasRowsFor(update)) return this.goOnFrom(update);
    if (isNext) this.stopWaiting();
    const numbers = `seq no ${update.sequenceNo}, expected ${this.expected?.getCurrent()}`;
    if (distance > 0) this.keep(update);
    else log.debug`TabularViewModelBase::processOrderedDataUpdate | Ignoring data packet with ${numbers}`;
    if (isLate && this.overtaken > 0) this.overtaken--;
    else this.outOfTurn++;
    if (this.outOfTurn > UpdateOrder.BUFFER_SIZE_MAX) {
      log.debug`TabularViewModelBase::processOrderedDataUpdate | More than ${UpdateOrder.BUFFER_SIZE_MAX} out of turn: ${numbers}, syncing view window...`;
    }
    return [];
  }

  /** The update, whatever came before it, and those that have overtaken it on the way. */
  goOnFrom(update: UpdateInfo): UpdateInfo[] {
    this.overtaken = Math.max(this.overtaken + this.distanceTo(update), 0);
    this.isBroken = false;
    this.count(update);
    const ready = [update];
    this.waiting = this.waiting.filter((next) => {
      const distance = this.distanceTo(next);
      if (distance === 0 && this.hasRowsFor(next)) {
        this.count(next);
        ready.push(next);
      } else if (distance < 0 && this.overtaken > 0) this.overtaken--;
      // An update that is further ahead was numbered before the server started to count anew.
      return distance > 0 && distance <= UpdateOrder.BUFFER_SIZE_MAX;
    });
    this.outOfTurn = this.waiting.length;
    return ready;
  }

  /** Lets an update wait that has overtaken those before it, or the answer to a request. */
  keep(update: UpdateInfo): void {
    const number = numberOf(update);
    if (number === null) return;
    const earlier = this.waiting.findLastIndex(
      (other) => NumberedSequence.compareWrapped(numberOf(other) ?? 0, number) < 0,
    );
    this.waiting.splice(earlier + 1, 0, update);
    if (this.waiting.length > UpdateOrder.BUFFER_SIZE_MAX) this.waiting.shift();
  }

  /** Whatever is still missing is lost. */
  stopWaiting(): void {
    this.outOfTurn = UpdateOrder.BUFFER_SIZE_MAX;
  }

  /** An update is missing: only a complete one can be shown next. */
  break(): void {
    this.isBroken = true;
    this.waiting = [];
    this.outOfTurn = 0;
  }

  /** A change needs the row that it changes, which no update that is still to come would bring. */
  private hasRowsFor({ rows }: UpdateInfo): boolean {
    return !hasPartialRows({ rows: rows?.slice(this.rowCount) });
  }

  private count(update: UpdateInfo): void {
    const rowCount = update.rows?.length ?? 0;
    if (rowCount > 0 || ConvUtil.toNumber(update.totalRows) === 0) this.rowCount = rowCount;
    const number = numberOf(update);
    if (number === null) return;
    this.expected ??= new NumberedSequence();
    this.expected.setCurrent(number);
    this.expected.getNext();
  }

  /** How far an update is ahead of the next one; negative when it comes late. */
  private distanceTo(update: UpdateInfo): number {
    const next = this.expected?.getCurrent();
    const number = numberOf(update);
    return next === undefined || number === null ? 0 : NumberedSequence.compareWrapped(number, next);
  }
}

function numberOf({ sequenceNo }: UpdateInfo): number | null {
  return ConvUtil.toNumber(sequenceNo, null);
}
