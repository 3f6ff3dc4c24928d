import ko, { type MaybeObservable } from 'knockout';
import type { ColumnDefinition } from '#pelori/data/ViewDefinition.ts';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { CssUtils } from '#pelori/page/CssUtils.ts';
import { log } from '#pelori/page/log.ts';
import { columnWidth, fontSizeOf } from './columnWidth.ts';

interface Columns {
  columnDef?: readonly ColumnDefinition[];
  /** The table's name. */
  id?: string | null;
  type?: keyof typeof ROWS;
}

/** What holds one cell for each column, and how wide that is, in rem. A cell may hold a table of its own. */
const ROWS = {
  table: { row: 'tr:not(td *)', widthOf: columnWidth },
  banner: {
    row: '.banner',
    widthOf: ({ width }: ColumnDefinition) => CssUtils.numberOfCharsToSansSerifRemUnits(width),
  },
};

let elementCount = 0;

/**
 * Hides the least important columns of a table or banner while the content area, or else the page, has no room for them.
 * One style rule does it for all rows, and only a new width of the area changes it.
 */
export class ResponsiveColumnsBinding {
  /** Free space beside a table, in pixels. */
  static readonly TABLE_CONTENT_PADDING = 20;

  static init(element: HTMLElement, valueAccessor: () => MaybeObservable<Columns>): void {
    const { columnDef, id, type }: Columns = ko.unwrap(valueAccessor());
    if (!columnDef || !id || !type) {
      log.error`ResponsiveColumnsBinding::init - Some or all of required binding parameters are undefined, required: {columnDef, uniqueId, type}`;
      return;
    }
    const area = element.closest('#mainContent') ?? document.documentElement;
    // For a site's own rules. A class can't have a blank.
    if (!/\s/.test(id)) element.classList.add(id);
    // Two tables may have the same name.
    element.dataset.columns = `${id} ${++elementCount}`;
    const { row, widthOf } = ROWS[type];
    const cells = `[data-columns="${CSS.escape(element.dataset.columns)}"] ${row} > `;
    const style = document.createElement('style');
    document.body.append(style);

    const observer = new ResizeObserver(([entry]) => {
      const rem = fontSizeOf(document.documentElement);
      const leftOut = columnsWithoutRoom(columnDef, entry?.borderBoxSize[0]?.inlineSize ?? 0, (column) =>
        Math.floor(widthOf(column) * rem),
      );
      const selectors = leftOut.map((index) => `${cells}:nth-child(${index + 1}):not([colspan])`);
      const rule = selectors.length ? `${selectors.join()} { display: none; }` : '';
      if (rule === style.textContent) return;
      style.textContent = rule;
      // The other columns have moved.
      bus.publish(Constants.EVENT_CONTENT_AREA_RESIZED);
    });
    observer.observe(area, { box: 'border-box' });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
      observer.disconnect();
      style.remove();
    });
  }
}

/**
 * The indices of the columns to hide, in the order of the table; the most important one always stays.
 * @param areaWidth in pixels, as is what `widthOf` gives
 */
function columnsWithoutRoom(
  columns: readonly ColumnDefinition[],
  areaWidth: number,
  widthOf: (column: ColumnDefinition) => number,
): number[] {
  let needed = ResponsiveColumnsBinding.TABLE_CONTENT_PADDING;
  return [...columns.entries()]
    .filter(([, { visible }]) => visible)
    .sort(([, a], [, b]) => Math.trunc(a.priority) - Math.trunc(b.priority))
    .filter(([, column], rank) => {
      needed += widthOf(column);
      return rank > 0 && areaWidth <= needed;
    })
    .map(([index]) => index)
    .sort((a, b) => a - b);
}
