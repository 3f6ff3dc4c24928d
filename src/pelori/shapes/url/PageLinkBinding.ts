import ko, { type MaybeObservable } from 'knockout';
import { isPageAddress } from '#pelori/page/isPageAddress.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** Makes a link lead to an address that a point holds. One that would run as a script leaves only the link's text. */
export class PageLinkBinding {
  static update(element: HTMLAnchorElement, valueAccessor: () => MaybeObservable<unknown>): void {
    const address = String(ko.unwrap(valueAccessor()) ?? '');
    writeAttribute(element, 'href', isPageAddress(address) ? address : null);
  }
}
