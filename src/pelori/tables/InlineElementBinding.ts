import ko, { type MaybeObservable } from 'knockout';
import { Constants } from '#pelori/page/Constants.ts';

/** Marks what stands in the alarm or the name column. */
export class InlineElementBinding {
  static init(
    element: Element,
    valueAccessor: () => MaybeObservable<{ parentName: MaybeObservable<string> }>,
  ): void {
    const column = ko.unwrap(ko.unwrap(valueAccessor()).parentName);
    const isInline =
      column === Constants.TABLE_COLUMN_NAME_ALARM || column === Constants.TABLE_COLUMN_NAME_NAME;
    element.classList.toggle('inlineElement', isInline);
  }
}
