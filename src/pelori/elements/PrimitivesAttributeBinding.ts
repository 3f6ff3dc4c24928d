import ko, { type MaybeObservable } from 'knockout';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** By attribute name; the values may be observables. */
type AttributeValues = Readonly<Record<string, unknown>>;

/** Writes values as attributes, in the form in which the elements that draw them read them. */
export class PrimitivesAttributeBinding {
  static getAttributes(valueAccessor: () => MaybeObservable<AttributeValues>): Record<string, string | null> {
    const values = ko.unwrap(valueAccessor());
    const attributes: Record<string, string | null> = {};
    for (const name in values) attributes[name] = toText(ko.unwrap(values[name]));
    return attributes;
  }

  static init(element: Element, valueAccessor: () => MaybeObservable<AttributeValues>): void {
    PrimitivesAttributeBinding.update(element, valueAccessor);
  }

  static update(element: Element, valueAccessor: () => MaybeObservable<AttributeValues>): void {
    const values = ko.unwrap(valueAccessor());
    for (const name in values) writeAttribute(element, name, toText(ko.unwrap(values[name])));
  }
}

function toText(value: unknown): string | null {
  if (value == null) return null;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}
