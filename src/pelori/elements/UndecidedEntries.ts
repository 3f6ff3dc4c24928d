import type { PointValue } from './PropertyGroup.ts';

/** What was entered in an element. */
export interface Entry {
  value: PointValue;
  /** The parameter that it was entered for. */
  reference: string;
  /** A way of its own. */
  write?: ((value: PointValue, displayValue?: string | null) => void) | undefined;
}

/**
 * Finds what a site's own check has decided on. It may ask the operator or a server first, and by the time of the answer
 * the element may show another parameter, for which something else has been entered.
 */
export class UndecidedEntries {
  private entries: Entry[] = [];
  /** Those whose check has promised an answer: until then it may write several times. */
  private readonly promised = new Set<Entry>();
  /** The one whose check is running. */
  private checked: Entry | null = null;
  private isTaken = false;

  get isChecking(): boolean {
    return this.checked !== null;
  }

  /** Gives what the check gives. */
  check(entry: Entry, check: () => unknown): unknown {
    this.checked = entry;
    this.isTaken = false;
    let answer: unknown;
    try {
      answer = check();
    } finally {
      this.checked = null;
    }
    const isPromised = answer instanceof Promise;
    if (isPromised || !this.isTaken) this.entries.push(entry);
    if (isPromised) {
      this.promised.add(entry);
      const end = () => {
        this.promised.delete(entry);
        this.remove(entry);
      };
      (answer as Promise<unknown>).then(end, end);
    }
    return answer;
  }

  /** The entry to which a value belongs that may be written. When the check has changed it, the oldest is the safe guess. */
  take(value: PointValue): Entry | undefined {
    this.isTaken = true;
    if (this.checked) return this.checked;
    const alike = this.entries.filter((entry) => entry.value === value);
    const entry = alike.find((entry) => this.promised.has(entry)) ?? alike.at(-1) ?? this.entries[0];
    if (entry && !this.promised.has(entry)) this.remove(entry);
    return entry;
  }

  private remove(entry: Entry): void {
    this.entries = this.entries.filter((other) => other !== entry);
  }
}
