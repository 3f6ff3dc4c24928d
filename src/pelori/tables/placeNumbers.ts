import ko from 'knockout';
import { fontSizeOf } from './columnWidth.ts';

const CELL = '.mainTable > tbody > tr > td';
const NUMBER = '.presentation-type-numeric';
/** A table within a cell makes room for its numbers by itself. */
const VALUE = `${NUMBER} .value:not(td td *)`;

/**
 * Numbers stand in places of one width, and their headings over them, until a column has no room for that: a digit must
 * never be cut off. All are measured when the table has another size, and when one is longer than any before in its column.
 */
export function placeNumbers(table: HTMLTableElement, headingCopy: HTMLTableElement | null): void {
  /** The most characters that a number had, by column. */
  let lengths: number[] = [];
  let frame = 0;

  const isLonger = (value: Element) => lengthOf(value) > (lengths[columnOf(value)] ?? -1);
  const measure = () => {
    frame = 0;
    lengths = [];
    const longest: Element[] = [];
    for (const value of table.querySelectorAll(VALUE)) {
      if (!isLonger(value)) continue;
      lengths[columnOf(value)] = lengthOf(value);
      longest[columnOf(value)] = value;
    }
    const widths = longest.map(widthOf);
    const isNarrow = longest.some((value, column) => roomOf(value) < Math.floor(widths[column] ?? 0));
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
    const values = changes.map(({ target }) => target.parentElement);
    if (!frame && values.some((value) => value?.matches(VALUE) && isLonger(value))) measureSoon();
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

/** In characters. What isn't a number may take several lines. */
function lengthOf(value: Element): number {
  return value.closest('.enable-wrapping') ? 0 : (value.textContent?.length ?? 0);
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
  const length = lengthOf(value);
  if (length === 0) return place * em;
  const text = document.createRange();
  text.selectNodeContents(value);
  // One box for each line that it takes now.
  const width = [...text.getClientRects()].reduce((sum, line) => sum + line.width, 0);
  const missing = [3, 1][Number(number.getAttribute('precision') ?? 2)] ?? 0;
  return Math.max(place * em, width * (1 + missing / length) + em / 4);
}
