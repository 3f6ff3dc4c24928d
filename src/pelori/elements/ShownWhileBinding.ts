import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** Shows an element while its value is set. */
export class ShownWhileBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<unknown>): void {
    element.classList.toggle('hidden', !ConvUtil.isSet(ko.unwrap(valueAccessor())));
  }
}
