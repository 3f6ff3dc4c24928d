/** What a drop-down menu offers. */
export interface MenuEntry {
  /** Also names the entry to the host. */
  id: number;
  label: string;
  selected: boolean;
  /** What it stands for, where that isn't its id. */
  value?: unknown;
  /** In place of the label. */
  tooltip?: string;
  /** Class of the symbol before the label, and its colour. */
  icon?: string;
  color?: string | null;
  /** Ends a section of the menu. */
  hasSectionSeparator?: boolean;
  /** Of an entry that stands for a plot. */
  point?: string | null;
}
