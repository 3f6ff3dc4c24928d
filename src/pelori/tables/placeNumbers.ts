import ko from 'knockout';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { fontSizeOf } from './columnWidth.ts';

const CELL = '.mainTable > tbody > tr > td';
const NUMBER = '.presentation-type-numeric';
/** A table within a cell makes room for its numbers by itself. */
const VALUE = `${NUMBER} .value:not(td td *)`;

/** What a column's longest number so far needs. */
interface NumberColumn {
  length: number;
  /** The width of its place, in em. */
  place: number;
  isNarrow: boolean;
  /** Nothing else stands in the cell: the heading belongs over the numbers. */
  isAlone: boolean;
}

let tableCount = 0;

/**
 * A column's numbers stand in places as wide as its longest one, and its heading over them, until it has no room for
 * that: a digit must never be cut off. They are measured when the table has another width, and when one is longer than any
 * before in its column.
 */
export function placeNumbers(table: HTMLTableElement, headingCopy: HTMLTableElement | null): void {
  let columns: NumberColumn[] = [];
  let tableWidth = 0;
  let frame = 0;
  const tables = [table, headingCopy ?? table];
  const name = String(++tableCount);
  for (const { dataset } of tables) dataset.numbers = name;
  /** One rule for each column does it for all rows, also for those that are still to come. */
  const style = document.createElement('style');
  document.body.append(style);

  const isLonger = (value: Element) => lengthOf(value) > (columns[columnOf(value)]?.length ?? -1);
  const measure = () => {
    frame = 0;
    const width = table.clientWidth;
    // What is closed keeps its places.
    if (width === 0) return;
    // Rows that come or become higher leave the numbers where they are.
    if (width !== tableWidth) columns = [];
    tableWidth = width;
    const longest: Element[] = [];
    for (const value of table.querySelectorAll(VALUE)) {
      const other = longest[columnOf(value)];
      if (isLonger(value) && (!other || lengthOf(value) > lengthOf(other))) longest[columnOf(value)] = value;
    }
    if (longest.length === 0) return;
    // Numbers have their usual places while they are measured.
    style.textContent = '';
    table.classList.remove('narrow');
    longest.forEach((value, column) => {
      columns[column] = measureNumber(value);
    });
    style.textContent = columns
      .map(
        ({ place }, column) =>
          `[data-numbers="${name}"] > * > tr > :nth-child(${column + 1}) { --number-width: ${place}em; }`,
      )
      .join('');
    const isTableNarrow = columns.some(({ isNarrow }) => isNarrow);
    for (const { classList, tHead } of tables) {
      classList.toggle('narrow', isTableNarrow);
      for (const [column, heading] of [...(tHead?.rows[0]?.cells ?? [])].entries()) {
        heading.classList.toggle('ofNumbers', columns[column]?.isAlone ?? false);
      }
    }
  };
  const measureSoon = () => {
    frame ||= requestAnimationFrame(measure);
  };

  const sizes = new ResizeObserver(measureSoon);
  sizes.observe(table);
  listenWhileBound(table, 'longernumber', ({ target }) => {
    const value = (target as Element).querySelector('.value');
    if (!frame && value && isLonger(value)) measureSoon();
  });
  ko.utils.domNodeDisposal.addDisposeCallback(table, () => {
    cancelAnimationFrame(frame);
    sizes.disconnect();
    style.remove();
  });
}

function columnOf(element: Element): number {
  return element.closest<HTMLTableCellElement>(CELL)?.cellIndex ?? 0;
}

/** In digits: signs take half of one, a field's frame takes another. What isn't a number may take several lines. */
function lengthOf(value: Element): number {
  if (value.closest('.enable-wrapping')) return 0;
  const text = value.textContent ?? '';
  const signs = text.replace(/\d/g, '');
  return text.length - signs.length / 2 + Number(value.closest('.editable') != null);
}

function measureNumber(value: Element): NumberColumn {
  const number = value.closest(NUMBER) as HTMLElement;
  const em = fontSizeOf(number);
  const usual = Number.parseFloat(getComputedStyle(number).getPropertyValue('--number-width'));
  const length = lengthOf(value);
  const width = length === 0 ? 0 : widthOf(value, number, length) / em;
  // A third decimal stands behind the place.
  const place = Math.max(usual, number.getAttribute('precision') === '3' ? width * (1 - 1 / length) : width);
  return {
    length,
    place,
    isNarrow: roomFor(number) < Math.floor(Math.max(place, width) * em),
    isAlone: value.matches(`${CELL} > div > ${NUMBER} .value`),
  };
}

/** In pixels. What a site's element has beside its number may have pushed that beyond the end of the cell. */
function roomFor(number: Element): number {
  const [place, cell] = [number.parentElement, number.closest(CELL)] as [Element, Element];
  const { left, right } = place.getBoundingClientRect();
  // Nothing limits a number that isn't shown.
  if (right === left) return Number.POSITIVE_INFINITY;
  const cellEnd = cell.getBoundingClientRect().right - Number.parseFloat(getComputedStyle(cell).paddingRight);
  return Math.round(Math.min(right, cellEnd) - left);
}

/** In pixels, with room for decimals that others have. */
function widthOf(value: Element, number: Element, length: number): number {
  const field = number.querySelector('input');
  // A cell cuts its field to the room that there is.
  if (field?.offsetWidth) return field.offsetWidth - field.clientWidth + field.scrollWidth;
  const text = document.createRange();
  text.selectNodeContents(value);
  // One box for each line that it takes now.
  const width = [...text.getClientRects()].reduce((sum, line) => sum + line.width, 0);
  const missing = [3, 1][Number(number.getAttribute('precision') ?? 2)] ?? 0;
  return width * (1 + missing / length) + fontSizeOf(number) / 4;
}
