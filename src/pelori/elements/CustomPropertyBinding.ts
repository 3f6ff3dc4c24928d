import ko, { type MaybeObservable } from 'knockout';

/** Writes values to properties of an element, whether it has them or not. No page of this repository uses it. */
export class CustomPropertyBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<Readonly<Record<string, unknown>>>,
  ): void {
    for (const [name, value] of Object.entries(ko.unwrap(valueAccessor()))) {
      Object.assign(element, { [name]: ko.unwrap(value) });
    }
  }
}
