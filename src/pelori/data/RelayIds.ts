import { NumberedSequence } from '#pelori/page/NumberedSequence.ts';

/**
 * Numbers for requests to the mobile app. None comes again while somebody listens to it: an alarm list does for as long
 * as it is on show, and its signs of life alone use all numbers up within days.
 */
export class RelayIds extends NumberedSequence {
  readonly inUse = new Set<number>();

  override getNext(): number {
    const id = super.getNext();
    return this.inUse.has(id) ? this.getNext() : id;
  }
}
