/** What a drop-down menu offers. */
export interface MenuEntry {
  /** By which the host, too, chooses the entry. */
  id: number;
  label: string;
  selected: boolean;
  /** What it stands for, where that isn't its id. */
  value?: unknown;
  /** The entry's tooltip, where that isn't its label. */
  tooltip?: string;
  /** Class of the symbol before the label, and its colour. */
  icon?: string;
  color?: string | null;
  /** Ends a section of the menu. */
  hasSectionSeparator?: boolean;
  /** The plot's point, in an entry that stands for a plot. */
  point?: string | null;
}
