import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import type { ViewDefinitionRecord } from './ServerDataProxy.ts';

/** Gives what a member of a view can be taken for, or undefined. */
type Reader = (value: unknown) => unknown;

const text: Reader = (value) => ConvUtil.toString(value, undefined);

const texts = (...names: string[]) => Object.fromEntries(names.map((name) => [name, text]));

/** Members without a reader stay as they are: whoever uses them makes a number or a truth value of anything. */
const record =
  (members: Record<string, Reader> = {}): Reader =>
  (value) => {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return undefined;
    const fields = value as Record<string, unknown>;
    for (const [name, read] of Object.entries(members)) {
      if (fields[name] != null) fields[name] = read(fields[name]);
    }
    return fields;
  };

const listOf =
  (read: Reader): Reader =>
  (value) =>
    Array.isArray(value) ? value.map(read).filter((item) => item !== undefined) : undefined;

/** The rows have a cell for each column, so an unreadable one keeps its place, unseen. */
const columns = listOf((column) => record()(column) ?? { visible: false });

const plot = record(texts('point', 'param', 'pointRaw', 'paramRaw', 'label', 'units', 'color'));

const part: Reader = record({
  ...texts('type', 'visualization', 'name', 'label', 'labelPrefix', 'labelSuffix', 'height', 'url'),
  ...texts('notificationType', 'filterScope', 'listItemTemplate'),
  ...texts('defaultSortDisplayElementBinding', 'defaultSortDirection'),
  context: record(),
  columnDefinition: columns,
  configuredFilters: listOf(record()),
  defaultSort: record(texts('column', 'direction')),
  footer: (value) => part(value),
  trendDefinition: record({
    ...texts('rangeMode', 'lowScale', 'highScale', 'height'),
    table: record({ columnDefinition: listOf(plot) }),
  }),
});

const link = record({
  content: record(texts('label')),
  command: record({ ...texts('action', 'url'), context: record(), options: record() }),
});

const view = record({
  viewContext: record(),
  pageParts: listOf(part),
  contentLinks: listOf(record({ content: record(texts('label', 'icon')), items: listOf(link) })),
});

/** Takes out of a view what no section could do anything with, so that the rest can be shown. Null when nothing is left. */
export function readView(definition: unknown): ViewDefinitionRecord | null {
  return (view(definition) as ViewDefinitionRecord | undefined) ?? null;
}
