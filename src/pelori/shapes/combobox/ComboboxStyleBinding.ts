import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { Constants } from '#pelori/page/Constants.ts';

/** Marks a combo box that the operator may change. */
export class ComboboxStyleBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ quality?: MaybeObservable<number> }>,
  ): void {
    const options = ko.unwrap(valueAccessor());
    if (options?.quality === undefined) {
      throw new Error("ComboboxStyleBinding binding requires the 'quality' parameter");
    }
    ComboboxStyleBinding._setStyleClass(element, ko.unwrap(options.quality));
  }

  private static _setStyleClass(element: Element, quality: number): void {
    element.classList.toggle(Constants.STYLE_READWRITE, IpsQualityUtils.isEditable(quality));
  }
}
