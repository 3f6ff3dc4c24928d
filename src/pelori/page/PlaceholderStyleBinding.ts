import ko, { type MaybeObservable } from 'knockout';
import { Constants } from './Constants.ts';

/** Marks the text that stands where nothing is chosen yet. */
export class PlaceholderStyleBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ value?: MaybeObservable<unknown> }>,
  ): void {
    const value = ko.unwrap(ko.unwrap(valueAccessor())?.value);
    element.classList.toggle(Constants.CLASS_PLACEHOLDER, value == null);
  }
}
