import ko, { type MaybeObservable } from 'knockout';

/** Marks a count of 0, which some shapes leave out. */
export class ZeroValueStyleBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ source?: { value?: MaybeObservable<unknown> } }>,
  ): void {
    element.classList.toggle('zeroValue', ko.unwrap(ko.unwrap(valueAccessor())?.source?.value) === 0);
  }
}
