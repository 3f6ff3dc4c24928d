import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** Marks a value that the server wants to stand out. */
export class HighlightStyleBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ format?: { highlight?: MaybeObservable<unknown> } }>,
  ): void {
    const highlight = ko.unwrap(ko.unwrap(valueAccessor())?.format?.highlight);
    element.classList.toggle('highlight', ConvUtil.toBool(highlight));
  }
}
