import ko, { type MaybeObservable } from 'knockout';
import { Constants } from '#pelori/page/Constants.ts';

type Direction = { name: MaybeObservable<string> } | null | undefined;

/** Shows the direction of a sort; without one, the last stays. */
export class SortDirectionCssBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<Direction>): void {
    const direction = ko.unwrap(ko.unwrap(valueAccessor())?.name)?.toLowerCase();
    const isAscending = direction === Constants.TABLE_SORT_ASCENDING;
    if (!isAscending && direction !== Constants.TABLE_SORT_DESCENDING) return;
    element.classList.toggle(Constants.CLASS_SORT_ASCENDING, isAscending);
    element.classList.toggle(Constants.CLASS_SORT_DESCENDING, !isAscending);
  }
}
