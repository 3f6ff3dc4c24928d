export interface HistoryEntry {
  url: URL;
  title: string;
}

/** Where a window has been. */
export class WindowHistory {
  private readonly entries: HistoryEntry[] = [];
  private position = -1;

  /** @param onDrop hears of every entry that nothing leads to any more */
  constructor(private readonly onDrop: (entry: HistoryEntry) => void) {}

  /** What lies before or after the present entry. */
  peek(step = 0): HistoryEntry | undefined {
    return this.entries[this.position + step];
  }

  push(entry: HistoryEntry): void {
    for (const dropped of this.entries.splice(++this.position)) this.onDrop(dropped);
    this.entries.push(entry);
  }

  update(entry: HistoryEntry): void {
    this.entries[this.position] = entry;
  }

  move(step: number): void {
    this.position += step;
  }

  clear(): void {
    this.position = -1;
    for (const dropped of this.entries.splice(0)) this.onDrop(dropped);
  }
}
