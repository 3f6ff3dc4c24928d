import { MAX_SAFE_INTEGER } from '#services/utils/Constants.ts';

/** Counts requests; after the largest number comes 0, whatever the start was. */
export class SequenceNumber {
  private static readonly maxNumber = MAX_SAFE_INTEGER - 1;
  private nextNumber = 0;

  init(start: number): void {
    this.nextNumber = start;
  }

  generate(): number {
    const number = this.nextNumber;
    this.nextNumber = (number + 1) % SequenceNumber.maxNumber;
    return number;
  }
}
