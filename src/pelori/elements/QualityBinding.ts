import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';

export interface HasQuality {
  source?: { quality?: MaybeObservable<number | null> };
}

/** A bad value without a known reason has no class. */
const CLASSES = [
  ['quality-hidden', IpsQualityUtils.STATE_HIDDEN],
  ['quality-offscan', IpsQualityUtils.STATE_OFFSCAN],
  ['quality-badvalue', IpsQualityUtils.STATE_BADVALUE],
  ['quality-configerr', IpsQualityUtils.STATE_CONFIGERR],
  ['quality-ok', IpsQualityUtils.STATE_OK],
] as const;

/** Shows the state of a value's quality by one class. */
export class QualityBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<HasQuality | undefined>): void {
    const quality = ko.unwrap(valueAccessor())?.source?.quality;
    if (quality === undefined) return;
    const state = IpsQualityUtils.getQualityState(ko.unwrap(quality));
    for (const [name, shown] of CLASSES) element.classList.toggle(name, state === shown);
  }
}
