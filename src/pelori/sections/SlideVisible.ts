import ko, { type MaybeObservable } from 'knockout';

/** Shows or hides an element at once; while it shows, its style sheet decides how. */
export class SlideVisible {
  static update(element: HTMLElement, valueAccessor: () => MaybeObservable<boolean>): void {
    element.style.display = ko.unwrap(valueAccessor()) ? '' : 'none';
  }
}
