import type { UpdateInfo } from '#pelori/data/ServerDataProxy.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';

/**
 * Puts the updates of a cursor in the order of their numbers. One that comes early waits for those before it; one
 * without a number is always the next.
 */
export class UpdateOrder {
  /** How many updates may wait for an earlier one before that one is taken for lost. */
  static readonly BUFFER_SIZE_MAX = 10;

  /** How many updates have come that can't be shown yet, or not any more. */
  outOfTurn = 0;
  private readonly expected = new NumberedSequence();
  /** Updates that came early, in their order. */
  private waiting: UpdateInfo[] = [];
  private isBroken = false;

  /**
   * The updates that can be shown now.
   * @param isComplete the update can be shown without the ones before it
   */
  take(update: UpdateInfo, isComplete: boolean): UpdateInfo[] {
    const distance = this.distanceTo(update);
    // A complete update from far behind: the server has started to count anew.
    const isLate = distance < 0 && distance >= -UpdateOrder.BUFFER_SIZE_MAX;
    if (isComplete ? !isLate : distance === 0 && !this.isBroken) return this.goOnFrom(update);
    if (distance > 0) this.keep(update);
    this.outOfTurn++;
    return [];
  }

  /** The update, whatever came before it, and those that have overtaken it on the way. */
  goOnFrom(update: UpdateInfo): UpdateInfo[] {
    this.isBroken = false;
    this.count(update);
    const ready = [update];
    this.waiting = this.waiting.filter((next) => {
      const distance = this.distanceTo(next);
      if (distance === 0) {
        this.count(next);
        ready.push(next);
      }
      // One that is further ahead will never have its turn.
      return distance > 0 && distance <= UpdateOrder.BUFFER_SIZE_MAX;
    });
    this.outOfTurn = this.waiting.length;
    return ready;
  }

  /** For an update that may follow an answer which is still on its way. */
  keep(update: UpdateInfo): void {
    const number = numberOf(update);
    if (number === null) return;
    const earlier = this.waiting.findLastIndex(
      (other) => NumberedSequence.compareWrapped(numberOf(other) ?? 0, number) < 0,
    );
    this.waiting.splice(earlier + 1, 0, update);
    if (this.waiting.length > UpdateOrder.BUFFER_SIZE_MAX) this.waiting.shift();
  }

  /** An update is missing: only a complete one can be shown next. */
  break(): void {
    this.isBroken = true;
    this.waiting = [];
    this.outOfTurn = 0;
  }

  private count(update: UpdateInfo): void {
    const number = numberOf(update);
    if (number === null) return;
    this.expected.setCurrent(number);
    this.expected.getNext();
  }

  /** How far an update is ahead of the next one; negative when it comes late. */
  private distanceTo(update: UpdateInfo): number {
    const next = this.expected.getCurrent();
    return NumberedSequence.compareWrapped(numberOf(update) ?? next, next);
  }
}

function numberOf({ sequenceNo }: UpdateInfo): number | null {
  return ConvUtil.toNumber(sequenceNo, null);
}
