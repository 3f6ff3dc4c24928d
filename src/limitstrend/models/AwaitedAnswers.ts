/** How long after one answer the next may take, in milliseconds. */
const OVERDUE = 10_000;

/**
 * Counts requests that the trend data object has not answered yet, and acts on the last answer only: one before it is
 * about a state that is already outdated. An answer that never comes mustn't keep the others from having an effect.
 */
export class AwaitedAnswers {
  private count = 0;
  private overdueTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onLastAnswer: () => void) {}

  /** Returns how many answers are awaited now. */
  expect(): number {
    return ++this.count;
  }

  /** Returns how many answers were awaited, this one included. An unasked one has no effect. */
  answered(): number {
    const awaited = this.count;
    if (awaited === 0) return 0;
    clearTimeout(this.overdueTimer);
    this.count--;
    if (awaited === 1) this.onLastAnswer();
    else this.overdueTimer = setTimeout(() => this.giveUp(), OVERDUE);
    return awaited;
  }

  dispose(): void {
    clearTimeout(this.overdueTimer);
  }

  private giveUp(): void {
    this.count = 0;
    this.onLastAnswer();
  }
}
