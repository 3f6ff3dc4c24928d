import ko from 'knockout';

/** Writes values to properties of an element, whether it has them or not. No page of this repository uses it. */
export class CustomPropertyBinding {
  static update(element: Element, valueAccessor: () => Readonly<Record<string, unknown>>): void {
    for (const [name, value] of Object.entries(valueAccessor())) {
      Object.assign(element, { [name]: ko.unwrap(value) });
    }
  }
}
