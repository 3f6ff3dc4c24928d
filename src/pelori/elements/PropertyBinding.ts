/*
 * Sets JavaScript properties on an element from a map of values. Knockout calls `update` when it
 * binds and again when an observable read there changes; `update` unwraps the map and hands it to
 * `setProperties`, which unwraps the entries it can use.
 */
import ko, { type MaybeObservable } from 'knockout';
import { log } from '#pelori/page/log.ts';

type PropertyValues = Readonly<Record<string, unknown>>;

/** Writes values to those properties that an element has; an absent value changes nothing. */
export class PropertyBinding {
  static update(element: Element | null, valueAccessor: () => MaybeObservable<PropertyValues>): void {
    if (element) PropertyBinding.setProperties(element, ko.unwrap(valueAccessor()));
    else log.error`PropertyBinding::update | Target element is null.`;
  }

  static setProperties(element: Element | null, propertyMap: PropertyValues): void {
    if (!element) {
      log.error`PropertyBinding::setProperties | Target element is null.`;
      return;
    }
    const properties = element as unknown as Record<string, unknown>;
    for (const [name, source] of Object.entries(propertyMap)) {
      // Checked before unwrapping, so the binding doesn't come to depend on an observable whose
      // value has nowhere to go.
      if (properties[name] === undefined) {
        log.error`PropertyBinding::setProperties | Sorvik property value "${name}" does not exist`;
        continue;
      }
      const value = ko.unwrap(source);
      // The elements know this flag as a number.
      if (value != null) properties[name] = name === 'inverseLogic' ? Number(Boolean(value)) : value;
    }
  }
}
