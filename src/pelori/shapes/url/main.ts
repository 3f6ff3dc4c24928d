import ko, { type MaybeObservable } from 'knockout';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { isPageAddress } from '#pelori/page/isPageAddress.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import template from './url.html?raw';

/** Makes a link lead to an address that a point holds. One that would run as a script leaves only the link's text. */
class PageLinkBinding {
  static update(element: HTMLAnchorElement, valueAccessor: () => MaybeObservable<unknown>): void {
    const address = String(ko.unwrap(valueAccessor()) ?? '');
    writeAttribute(element, 'href', isPageAddress(address) ? address : null);
  }
}

export default defineShape({
  templates: { kyvUrlViewTemplate: template },
  bindings: { kyvPageLink: PageLinkBinding },
});
