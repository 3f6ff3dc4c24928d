/*
 * Writes the text for a bound key into its element once: with no update handler, a key that
 * changes later isn't followed.
 */
import ko, { type MaybeObservable } from 'knockout';
import { log } from './log.ts';
import { StringTable } from './StringTable.ts';

/** Shows one of the application's texts by its key. */
export class StringTableBinding {
  static init(element: Element, valueAccessor: () => MaybeObservable<string>): void {
    const key = ko.unwrap(valueAccessor());
    const text = StringTable.translateString(key);
    log.debug`StringTableBinding | string name ${key} | finalString ${text}`;
    // Set as plain text, so markup in it isn't interpreted; an unknown key empties the element.
    element.textContent = text ?? '';
  }
}
