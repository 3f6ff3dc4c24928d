import type { PagePart } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import type { ViewContext } from '#pelori/page/ViewContext.ts';

/** A block of columns side by side, each a stack of parts. */
export interface PlannedSection {
  label?: string | null;
  /** How many columns the block's width is divided into, when there are fewer. */
  numColumns?: number;
  columns: PagePart[][];
}

const PARAMETERS = 'parameters';
const CONTENT_TYPES: readonly unknown[] = [
  PARAMETERS,
  'relationshipsTable',
  'notificationList',
  Constants.VISUALIZATION_CARD,
  Constants.VISUALIZATION_TREND,
];

/** Where an equipment's own parameters stand beside the rest, they have so many columns. */
const PARAMETER_COLUMNS = 4;

export function isContentPart({ type }: PagePart): boolean {
  return CONTENT_TYPES.includes(type);
}

/**
 * Arranges the content parts of a view by their column and order numbers, which are written back as numbers. The layouts
 * "mixed" and "dashboard" have one block; others put the equipment's parameters above what is related to it.
 */
export function planContent(parts: readonly PagePart[], viewContext?: ViewContext | null): PlannedSection[] {
  const isMixed = ['mixed', 'dashboard'].includes(String(viewContext?.layout).toLowerCase());
  const first: PlannedSection = {
    numColumns: isMixed ? ConvUtil.toNumber(viewContext?.columns) : PARAMETER_COLUMNS,
    columns: [],
  };
  const related: PlannedSection = { label: viewContext?.relatedLabel, columns: [] };
  for (const part of parts) {
    const place = part.type === Constants.VISUALIZATION_TREND ? part.trendDefinition : part;
    part.column = ConvUtil.toNumber(place?.column);
    part.order = ConvUtil.toNumber(place?.order);
    sortContent((isMixed || part.type === PARAMETERS ? first : related).columns, part);
  }
  return isMixed ? [first] : [first, related];
}

/** Columns ascend by the column number of their parts, whatever numbers are missing. */
function sortContent(columns: PagePart[][], part: PagePart): void {
  const numberOf = ([first]: PagePart[]) => Number(first?.column);
  const column = columns.find((parts) => numberOf(parts) === part.column);
  if (column) {
    insertOrdered(column, part);
    return;
  }
  const next = columns.findIndex((parts) => numberOf(parts) > Number(part.column));
  columns.splice(next < 0 ? columns.length : next, 0, [part]);
}

/** Parts of the same order number keep the order of the definition. */
function insertOrdered(parts: PagePart[], part: PagePart): void {
  const previous = parts.findLastIndex(({ order }) => Number(order) <= Number(part.order));
  parts.splice(previous + 1, 0, part);
}
