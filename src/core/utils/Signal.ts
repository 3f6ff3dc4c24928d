interface Entry<Args extends unknown[]> {
  listener: (...args: Args) => void;
  context: object | null;
  priority: number;
  once: boolean;
}

/** Calls its listeners at once, those of a higher priority first, equal ones in the order they were added. */
export class Signal<Args extends unknown[] = []> {
  /** Replaced on every change, never altered, so that a dispatch under way keeps the list it began with. */
  private entries: readonly Entry<Args>[] = [];

  add(listener: (...args: Args) => void, context: object | null = null, priority = 0): void {
    this.insert({ listener, context, priority, once: false });
  }

  /** The listener is removed when it runs for the first time. */
  addOnce(listener: (...args: Args) => void, context: object | null = null, priority = 0): void {
    this.insert({ listener, context, priority, once: true });
  }

  dispatch(...args: Args): void {
    for (const entry of this.entries) {
      if (entry.once) {
        // A listener may have had its one call in a dispatch that was made inside this one.
        if (!this.entries.includes(entry)) continue;
        this.entries = this.entries.filter((other) => other !== entry);
      }
      entry.listener.apply(entry.context, args);
    }
  }

  /** Nobody hears of later dispatches. */
  clear(): void {
    this.entries = [];
  }

  private insert(entry: Entry<Args>): void {
    const next = this.entries.findIndex(({ priority }) => priority < entry.priority);
    this.entries = next < 0 ? [...this.entries, entry] : this.entries.toSpliced(next, 0, entry);
  }
}
