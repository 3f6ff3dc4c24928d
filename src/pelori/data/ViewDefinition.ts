import ko from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';

/** A record as the server writes it: members may be missing, and numbers and truth values may come as texts. */
type ServerRecord<Member extends string> = { readonly [name in Member]?: unknown };

export type ColumnRecord = ServerRecord<
  | 'name'
  | 'label'
  | 'width'
  | 'units'
  | 'elementType'
  | 'visible'
  | 'sortable'
  | 'priority'
  | 'visualization'
  | 'helpSummary'
  | 'helpDetails'
>;

export type FilterRecord = ServerRecord<
  'name' | 'label' | 'isFavourite' | 'defaultSortColumn' | 'defaultSortDirection' | 'state'
>;

/** A link beside the content; `isCurrent` marks the one whose display is shown. */
export interface ContentLink {
  content?: { label?: string };
  isCurrent?: boolean;
  command?: { action?: string; context?: Record<string, unknown>; url?: string };
}

export interface ContentLinkGroupRecord {
  content?: { label?: string | null; icon?: string | null } | null;
  items?: ContentLink[];
}

/** What tells a section from others, also in later views. */
export interface PartContext {
  /** Of the section's equipment; or of what its trend shows. */
  type?: unknown;
  /** The server's table. */
  table?: unknown;
  [name: string]: unknown;
}

/** Numbers and truth values may come as texts: `ConvUtil` reads them. */
type Count = number | string;
type Flag = boolean | string;

/** A section of a view as the server defines it. */
export interface PagePart {
  /** "tabular", "menu", "relationshipsTable", "banner", "footer", "card", "frame", "parameters", "trend", "notificationList" */
  type?: string;
  /** "card" or "menu" takes the place of the type. */
  visualization?: string;
  /** The id of the section's table. */
  name?: string;

  // The title: prefix, label and suffix
  label?: string;
  labelPrefix?: string;
  labelSuffix?: string;

  context?: PartContext | null;

  // What the operator can do with the section
  isExpandable?: Flag;
  expanded?: Flag;
  filterable?: Flag;
  /** Whether the rows can be held. */
  pausable?: Flag;
  hideRowLock?: Flag;
  hideRowCountSelection?: Flag;

  // Its place among others
  column?: Count;
  /** Within the column. */
  order?: Count;
  /** A CSS length, or "flexible". */
  height?: string;
  columnSpan?: Count;

  // Its rows
  initialPageSize?: Count;
  totalRows?: Count;
  columnDefinition?: ColumnRecord[] | null;
  configuredFilters?: FilterRecord[] | null;
  defaultSort?: { column?: string; direction?: string } | null;
  /** Totals under a table: a part of type "footer" with the same columns. */
  footer?: PagePart | null;

  /** Of a "trend". */
  trendDefinition?: TrendDefinition | null;
  /** Of a "frame". */
  url?: string;

  // Of a "notificationList"
  notificationType?: string;
  filterDef?: unknown;
  filterScope?: string;
  listItemTemplate?: string;
  defaultSortDisplayElementBinding?: string;
  defaultSortDirection?: string;
  pointDataDefinition?: unknown;
}

/** A trend: its place, and what it plots. */
export interface TrendDefinition extends Pick<PagePart, 'column' | 'order' | 'height' | 'columnSpan'> {
  rangeMode?: string;
  lowScale?: string;
  highScale?: string;
  /** In seconds. */
  sampleInterval?: Count;
  /** In seconds. */
  period?: Count;
  /** One column for each plot. */
  table?: { columnDefinition?: readonly TrendColumn[] | null } | null;
}

/** A plot. */
export interface TrendColumn {
  /** May start with the name of a server and a colon. */
  point?: string | null;
  param?: string;
  /** The names under which the server gives the values. */
  pointRaw: string;
  paramRaw: string;
  label?: string;
  units?: string;
  lowScale?: string;
  highScale?: string;
  /** "#rrggbb" */
  color?: string;
}

/** A column of a table or a parameter of a list. */
export class ColumnDefinition {
  name!: string;
  readonly label = ko.observable('');
  width!: number;
  readonly units = ko.observable('');
  /** The shape that shows the column's cells. */
  elementType!: string;
  visible!: boolean;
  sortable!: boolean;
  priority!: number;
  visualization!: string;
  helpSummary!: string;
  helpDetails!: string;

  constructor(record: ColumnRecord) {
    this.update(record);
  }

  /** Takes every field from a new record; what is missing in it goes back to its default. */
  update(record: ColumnRecord): void {
    this.name = ConvUtil.toString(record.name);
    this.label(ConvUtil.toString(record.label));
    this.width = ConvUtil.toNumber(record.width, 5);
    this.units(ConvUtil.toString(record.units));
    this.elementType = ConvUtil.toString(record.elementType);
    this.visible = ConvUtil.toBool(record.visible, true);
    this.sortable = ConvUtil.toBool(record.sortable);
    this.priority = ConvUtil.toNumber(record.priority, 10);
    this.visualization = ConvUtil.toString(record.visualization);
    this.helpSummary = ConvUtil.toString(record.helpSummary);
    this.helpDetails = ConvUtil.toString(record.helpDetails);
  }
}

/** How a table is sorted: a column's name and "ascending" or "descending". */
export class SortDefinition {
  constructor(
    readonly name: string,
    readonly direction: string,
  ) {}
}

/** A named filter that the server offers for a table. */
export class FilterDefinition {
  readonly name: string;
  readonly label: string;
  /** Whether the filter is offered as a shortcut. */
  readonly shortcut: boolean;
  /** The column and direction by which the filtered table is sorted. */
  readonly sort?: string | null;
  readonly direction?: string | null;
  /** Whether the filter is on. */
  state: boolean;

  constructor(record: FilterRecord) {
    this.name = ConvUtil.toString(record.name);
    this.label = ConvUtil.toString(record.label);
    this.shortcut = ConvUtil.toBool(record.isFavourite);
    if (record.defaultSortColumn !== undefined) this.sort = ConvUtil.toString(record.defaultSortColumn, null);
    if (record.defaultSortDirection !== undefined) {
      this.direction = ConvUtil.toString(record.defaultSortDirection, null);
    }
    this.state = ConvUtil.toBool(record.state);
  }
}

/** The groups of links that stand beside the content. */
export class ContentLinksDefinition {
  readonly groups: { label: string | null; icon: string | null; items: ContentLink[] | undefined }[];

  constructor(contentLinks?: readonly ContentLinkGroupRecord[] | null) {
    this.groups = (contentLinks ?? []).map(({ content, items }) => ({
      label: content?.label ?? null,
      icon: content?.icon ?? null,
      items,
    }));
  }
}

type Context = object | null | undefined;

export class Utils {
  /** Names a section's saved state; a section keeps its key in the next view definition with the same context. */
  static getTableKey(context?: Context): string {
    return ['Key', ...Object.values(context ?? {}).map(String)].join('_');
  }

  static isContextEqual(first: Context, second: Context): boolean {
    return first != null && second != null && isDeepEqual(first, second);
  }
}
