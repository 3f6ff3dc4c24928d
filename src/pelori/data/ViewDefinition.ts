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

type Context = Record<string, unknown> | null | undefined;

export class Utils {
  /** Names a section's saved state; a section keeps its key in the next view definition with the same context. */
  static getTableKey(context?: Context): string {
    return ['Key', ...Object.values(context ?? {}).map(String)].join('_');
  }

  static isContextEqual(first: Context, second: Context): boolean {
    return first != null && second != null && isDeepEqual(first, second);
  }
}
