/** How long after one answer the next may take, in milliseconds. */
const OVERDUE = 10_000;

/**
 * The changes on their way to the trend data object, which answers each with all its settings. Only the last answer counts:
 * one before it is about a state that is already outdated.
 *
 *     change 1  ──▶ answer 1: change 2 is under way, so it undoes nothing
 *     change 2  ────────────▶ answer 2: decides
 *
 * An answer that never comes mustn't keep the others from having an effect, so after a while the last one that came
 * counts; but one that comes even later is heard, too.
 */
export class AwaitedAnswers {
  private announced = 0;
  private count = 0;
  private overdue = 0;
  private overdueTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onLastAnswer: () => void) {}

  /** Whether a change is under way that the trend data object may not know of yet. */
  get isAwaiting(): boolean {
    return this.announced + this.count > 0;
  }

  /** A change is made, and is going to be sent. */
  announce(): void {
    this.announced++;
  }

  /** A change is being sent. Returns how many answers are awaited now. */
  expect(): number {
    this.announced = Math.max(0, this.announced - 1);
    return ++this.count;
  }

  /** Returns how many answers were awaited, this one included. An unasked one has no effect. */
  answered(): number {
    const awaited = this.count + this.overdue;
    if (awaited === 0) return 0;
    clearTimeout(this.overdueTimer);
    if (this.count === 0) this.overdue--;
    else this.count--;
    if (!this.isAwaiting) this.onLastAnswer();
    else if (this.count > 0) this.overdueTimer = setTimeout(() => this.giveUp(), OVERDUE);
    return awaited;
  }

  dispose(): void {
    clearTimeout(this.overdueTimer);
  }

  private giveUp(): void {
    this.overdue += this.count;
    this.count = 0;
    this.onLastAnswer();
  }
}
