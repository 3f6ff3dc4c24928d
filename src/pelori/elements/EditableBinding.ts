import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import type { HasQuality } from './QualityBinding.ts';

/** Disables a control while its value may not be written. */
export class EditableBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<HasQuality | undefined>): void {
    const quality = ko.unwrap(valueAccessor())?.source?.quality;
    if (quality === undefined) return;
    writeAttribute(element, 'disabled', IpsQualityUtils.isEditable(ko.unwrap(quality)) ? null : 'disabled');
  }
}
