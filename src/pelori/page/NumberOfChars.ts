import ko, { type MaybeObservable } from 'knockout';
import { CssUtils } from './CssUtils.ts';

/** Makes an element as wide as a number of characters. */
export class NumberOfChars {
  static update({ style }: HTMLElement, valueAccessor: () => MaybeObservable<number | null>): void {
    const width = CssUtils.numberOfCharsToSansSerifRemUnits(Number(ko.unwrap(valueAccessor())));
    style.width = style.minWidth = `${width}rem`;
  }
}
