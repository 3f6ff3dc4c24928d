/** How long a reply may keep other queries waiting, in milliseconds. */
const OVERDUE = 10_000;

interface Query<Reply extends unknown[]> {
  /** Returns whether it got through. */
  send: () => boolean;
  callback: (...reply: Reply) => void;
  sent: boolean;
}

/**
 * Queries of one kind to the trend data object. A reply doesn't tell which query it belongs to, so only one is under way
 * at a time. While no other waits, its reply may come however late.
 */
export class QueryQueue<Reply extends unknown[]> {
  private readonly queries: Query<Reply>[] = [];
  private overdueTimer: ReturnType<typeof setTimeout> | undefined;
  private isOverdue = false;

  constructor(private readonly later: (task: () => void) => void) {}

  ask(send: () => boolean, callback: (...reply: Reply) => void): void {
    this.queries.push({ send, callback, sent: false });
    if (this.queries.length === 1) this.sendFirst();
    else if (this.isOverdue) this.next();
  }

  /** The reply to the query under way, or one packet of it; one that nobody waits for is dropped. */
  reply(isLast: boolean, ...reply: Reply): void {
    const query = this.queries[0];
    if (!query?.sent) return;
    if (isLast) this.next();
    query.callback(...reply);
  }

  dispose(): void {
    clearTimeout(this.overdueTimer);
  }

  private next(): void {
    clearTimeout(this.overdueTimer);
    this.isOverdue = false;
    this.queries.shift();
    this.sendFirst();
  }

  private sendFirst(): void {
    const query = this.queries[0];
    if (!query) return;
    this.later(() => {
      this.overdueTimer = setTimeout(() => {
        this.isOverdue = true;
        if (this.queries.length > 1) this.next();
      }, OVERDUE);
      query.sent = true;
      // The reply may have come by now.
      if (!query.send() && query === this.queries[0]) this.next();
    });
  }
}
