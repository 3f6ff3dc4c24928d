/** What a flag shows, and how it follows its pole. */
export interface FlagViewModel {
  onPositionChanged(date: number | null, y: number | null): void;
  /** Receives the empty element of the flag, to fill it. */
  flagDivReady(div: HTMLElement): void;
  /** The pole is about to go. */
  cleanFlagDiv(): void;
}
