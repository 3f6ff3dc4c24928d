import ko from 'knockout';
import { fontSizeOf } from './columnWidth.ts';

const CELL = '.mainTable > tbody > tr > td';
const NUMBER = '.presentation-type-numeric';

/**
 * Numbers stand in places of one width, and their headings over them, until a column has no room for that: a digit must
 * never be cut off. All are measured when the table has another size, and when one is longer than any before in its column.
 */
export function placeNumbers(table: HTMLTableElement, headingCopy: HTMLTableElement | null): void {
  /** The most characters that a number had, by column. */
  let lengths: number[] = [];
  let frame = 0;

  const measure = () => {
    frame = 0;
    lengths = [];
    const longest: Element[] = [];
    for (const value of table.querySelectorAll(`${NUMBER} .value`)) {
      const column = columnOf(value);
      const length = value.textContent?.length ?? 0;
      if (length <= (lengths[column] ?? -1)) continue;
      lengths[column] = length;
      longest[column] = value;
    }
    const widths = longest.map(widthOf);
    const isNarrow = longest.some((value, column) => roomOf(value) < (widths[column] ?? 0));
    const isNumber = longest.map((value) => value.matches(`${CELL} > div > ${NUMBER} .value`));
    for (const { classList, tHead } of [table, headingCopy ?? table]) {
      classList.toggle('narrow', isNarrow);
      for (const [column, heading] of [...(tHead?.rows[0]?.cells ?? [])].entries()) {
        heading.classList.toggle('ofNumbers', isNumber[column] ?? false);
        heading.style.setProperty('--number-width', `${widths[column] ?? 0}px`);
      }
    }
  };
  const measureSoon = () => {
    frame ||= requestAnimationFrame(measure);
  };

  const sizes = new ResizeObserver(measureSoon);
  sizes.observe(table);
  const texts = new MutationObserver((changes) => {
    const isLonger = ({ target }: MutationRecord) =>
      target.parentElement?.closest(NUMBER) &&
      (target as Text).length > (lengths[columnOf(target.parentElement)] ?? -1);
    if (!frame && changes.some(isLonger)) measureSoon();
  });
  texts.observe(table, { characterData: true, subtree: true });
  ko.utils.domNodeDisposal.addDisposeCallback(table, () => {
    cancelAnimationFrame(frame);
    sizes.disconnect();
    texts.disconnect();
  });
}

function columnOf(element: Element): number {
  return element.closest<HTMLTableCellElement>(CELL)?.cellIndex ?? 0;
}

/** Nothing limits a number that isn't shown. */
function roomOf(value: Element): number {
  return value.closest(NUMBER)?.parentElement?.clientWidth || Number.POSITIVE_INFINITY;
}

/** Of a number's place, or of the number itself, with the room that it leaves for decimals which others have. */
function widthOf(value: Element): number {
  const number = value.closest(NUMBER) as Element;
  const em = fontSizeOf(number);
  const place = Number.parseFloat(getComputedStyle(number).getPropertyValue('--number-width')) || 7;
  const text = document.createRange();
  text.selectNodeContents(value);
  // One box for each line that it takes now.
  const width = [...text.getClientRects()].reduce((sum, line) => sum + line.width, 0);
  const missing = [3, 1][Number(number.getAttribute('precision') ?? 2)] ?? 0;
  return Math.max(place * em, width * (1 + missing / (text.toString().length || 1)) + em / 4);
}
