import ko, { type MaybeObservable } from 'knockout';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** Takes the number of decimals from a display format such as "%.2f". */
export class PrecisionBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<unknown>): void {
    const format = ko.unwrap(valueAccessor());
    const [, precision] = (typeof format === 'string' && /%\.(\d*)f/.exec(format)) || [];
    if (precision !== undefined) writeAttribute(element, 'precision', precision);
  }
}
