import type { ViewDefinitionRecord } from './ServerDataProxy.ts';

/**
 * Takes out of a view what no reader could do anything with: whatever is no record among its parts, columns, filters and
 * links. A column of a table keeps its place, unseen, since the rows have a cell for it.
 */
export function skipUnreadable(view: ViewDefinitionRecord): void {
  if (view.pageParts) view.pageParts = recordsOf(view.pageParts);
  for (const part of view.pageParts ?? []) {
    for (const table of [part, part.footer]) {
      if (Array.isArray(table?.columnDefinition)) {
        table.columnDefinition = table.columnDefinition.map((column) =>
          isRecord(column) ? column : { visible: false },
        );
      }
    }
    if (part.configuredFilters) part.configuredFilters = recordsOf(part.configuredFilters);
    const plots = part.trendDefinition?.table;
    if (plots?.columnDefinition) plots.columnDefinition = recordsOf(plots.columnDefinition);
  }
  if (view.contentLinks) view.contentLinks = recordsOf(view.contentLinks);
  for (const group of view.contentLinks ?? []) if (group.items) group.items = recordsOf(group.items);
}

function recordsOf<Item>(list: readonly Item[]): Item[] {
  return Array.isArray(list) ? list.filter(isRecord) : [];
}

function isRecord(value: unknown): boolean {
  return typeof value === 'object' && value !== null;
}
