import ko, { type AllBindings } from 'knockout';
import { bus } from '#pelori/page/Bus.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { PaginationScrollBinding } from './PaginationScrollBinding.ts';
import type { PaginationViewModel } from './PaginationViewModel.ts';
import { placeNumbers } from './placeNumbers.ts';

interface Table {
  paginationControl?: PaginationViewModel;
  lockTable(): void;
}

/** How a table behaves while the page scrolls: its heading stays in view, and its start returns with a new page. */
export class TabularDataBinding {
  static init(
    element: HTMLElement,
    valueAccessor: () => unknown,
    allBindings: AllBindings,
    table: Table,
  ): void {
    const mainTable = element.querySelector<HTMLTableElement>('.mainTable');
    const fixedHeaderTable = element.querySelector<HTMLTableElement>('.fixedHeaderTable');
    if (mainTable && fixedHeaderTable) keepHeadingInView(element, mainTable, fixedHeaderTable);
    if (mainTable) placeNumbers(mainTable, fixedHeaderTable);

    const cards = element.querySelector<HTMLElement>('.cards');
    if (cards) {
      const lock = () => table.lockTable();
      cards.addEventListener('click', lock);
      cards.addEventListener('focus', lock);
      ko.utils.domNodeDisposal.addDisposeCallback(cards, () => {
        cards.removeEventListener('click', lock);
        cards.removeEventListener('focus', lock);
      });
    }
    PaginationScrollBinding.init(element, valueAccessor, allBindings, table);
  }
}

/** Shows a copy of the heading at the top of the scroll area while the table's own is above it. */
function keepHeadingInView(element: Element, mainTable: HTMLTableElement, copy: HTMLTableElement): void {
  copy.style.display = 'none';
  const scrollArea = document.querySelector('.scrollArea');
  if (!scrollArea) return;

  const place = () => {
    const areaTop = scrollArea.getBoundingClientRect().top;
    const block = element.getBoundingClientRect();
    const table = mainTable.getBoundingClientRect();
    const top = block.top - areaTop;
    if (top >= 0 || top + table.height <= (mainTable.tHead?.offsetHeight ?? 0)) {
      copy.style.display = 'none';
      return;
    }
    // All is measured before anything is written: one layout for each scroll event.
    const { width } = getComputedStyle(mainTable);
    const cellWidths = headingCells(mainTable).map((cell) => getComputedStyle(cell).width);
    Object.assign(copy.style, {
      display: '',
      top: `${areaTop}px`,
      left: `${table.left}px`,
      width,
      // A wide table scrolls sideways within its block.
      clipPath: `inset(0 ${Math.max(table.right - block.right, 0)}px 0 ${Math.max(block.left - table.left, 0)}px)`,
    });
    headingCells(copy).forEach((cell, index) => {
      if (cellWidths[index]) cell.style.width = cellWidths[index];
    });
  };
  // In the capture phase, the area also hears a wide table's block scroll sideways.
  scrollArea.addEventListener('scroll', place, { capture: true, passive: true });
  const subscription = bus.subscribe(Constants.EVENT_CONTENT_AREA_RESIZED, place);
  // What opens or closes above moves the area or the table, and nothing scrolls.
  const sizes = new ResizeObserver(place);
  sizes.observe(scrollArea);
  const places = new IntersectionObserver(place, { root: scrollArea, threshold: [0, 1] });
  places.observe(mainTable);
  if (mainTable.tHead) places.observe(mainTable.tHead);
  ko.utils.domNodeDisposal.addDisposeCallback(copy, () => {
    scrollArea.removeEventListener('scroll', place, true);
    subscription.dispose();
    sizes.disconnect();
    places.disconnect();
  });
}

function headingCells(table: HTMLTableElement): HTMLElement[] {
  return [...(table.tHead?.querySelectorAll('th') ?? [])];
}
