/*
 * Sets or removes one style class according to a parameter's presentation type.
 */
import ko, { type MaybeObservable } from 'knockout';
import { DataTypes } from '#core/utils/DataTypes.ts';

/** Marks a numeric value, which stands to the right in a table. */
export class AlphanumericStyleBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ presentationType?: MaybeObservable<number | null> }>,
  ): void {
    const options = ko.unwrap(valueAccessor());
    // Only a missing option throws. A null type, or an observable that holds undefined, passes
    // this check and ends up without the class.
    if (options?.presentationType === undefined) {
      throw new Error("AlphanumericStyleBinding binding requires the 'presentationType' parameter");
    }
    AlphanumericStyleBinding._setStyleClass(element, ko.unwrap(options.presentationType));
  }

  private static _setStyleClass(element: Element, presentationType: number | null): void {
    // The second argument makes the call repeatable: the same type twice leaves the class as it
    // was.
    element.classList.toggle(
      'presentation-type-numeric',
      presentationType === DataTypes.PRESENTATION_TYPE_NUMERIC,
    );
  }
}
