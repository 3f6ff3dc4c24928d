import ko from 'knockout';
import type { ContentViewModelBase } from '#pelori/sections/ContentViewModelBase.ts';

/** Sections one below the other. */
class ContentColumn {
  readonly items = ko.observableArray<ContentViewModelBase>();
}

/** Columns side by side under a heading. */
export class ContentSection {
  readonly label = ko.observable<string | null>(null);
  readonly columns = ko.observableArray<ContentColumn>();
  /** How many columns the width is divided into. */
  readonly numColumns = ko.observable(0);

  /** Takes over the columns of a new view. What stays where it was isn't drawn again. */
  updateColumns(
    columns: readonly ContentViewModelBase[][],
    label: string | null = null,
    numColumns = 0,
  ): void {
    this.label(label);
    this.numColumns(Math.max(numColumns, columns.length));
    resize(this.columns, columns.length, () => new ContentColumn());
    // Also where all stay: a section may have taken another width and height with its new part.
    for (const [index, { items }] of this.columns.peek().entries()) items(columns[index] ?? []);
  }
}

/** Adds to the end of a list, or takes from it. */
export function resize<Item>(list: ko.ObservableArray<Item>, length: number, create: () => Item): void {
  const missing = length - list.peek().length;
  if (missing < 0) list.splice(length);
  else if (missing > 0) list.push(...Array.from({ length: missing }, create));
}
