/** Sequence numbers from 0 to 65535 that start again at 0. */
export class NumberedSequence {
  static readonly SEQ_NUM_MAX = 65535;
  static readonly SEQ_NUM_HALF_MAX = 32768;
  static readonly SEQ_NUM_INIT = 0;

  private _sequenceNumber = NumberedSequence.SEQ_NUM_INIT;

  getCurrent(): number {
    return this._sequenceNumber;
  }

  setCurrent(seq: number): void {
    this._sequenceNumber = seq;
  }

  getNext(): number {
    this._sequenceNumber = this._sequenceNumber < NumberedSequence.SEQ_NUM_MAX ? this._sequenceNumber + 1 : 0;
    return this._sequenceNumber;
  }

  reset(): void {
    this._sequenceNumber = NumberedSequence.SEQ_NUM_INIT;
  }

  /** Positive when the first number is later than the second, also across the start again at 0. */
  static compareWrapped(first: number, second: number): number {
    const difference = first - second;
    if (Math.abs(difference) < NumberedSequence.SEQ_NUM_HALF_MAX) return difference;
    return difference - Math.sign(difference) * (NumberedSequence.SEQ_NUM_MAX + 1);
  }
}
