import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** Shows an element while there is a value that is neither empty nor 0 nor false; the last two may come as texts. */
export class ShownWhileBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<unknown>): void {
    const value = ko.unwrap(valueAccessor());
    element.classList.toggle('hidden', !ConvUtil.toBool(value, value != null && value !== ''));
  }
}
