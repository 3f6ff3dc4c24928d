import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** Gives a table's first cell the width of one of so many equal columns. */
export class TableColumnWidth {
  static update(element: Element, valueAccessor: () => MaybeObservable<number>): void {
    const count = Math.max(ConvUtil.toNumber(ko.unwrap(valueAccessor())), 1);
    const cell = element.querySelector<HTMLElement>('tr td');
    if (cell) cell.style.width = `${(100 / count).toFixed(2)}%`;
  }
}
