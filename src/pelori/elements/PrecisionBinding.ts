import ko, { type MaybeObservable } from 'knockout';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** The elements whose number of decimals comes from here. */
const written = new WeakSet<Element>();

/** Takes the number of decimals from a display format such as "%.2f". */
export class PrecisionBinding {
  static update(element: Element, valueAccessor: () => MaybeObservable<unknown>): void {
    const format = ko.unwrap(valueAccessor());
    const [, precision] = (typeof format === 'string' && /%\.(\d*)f/.exec(format)) || [];
    // A format that names none leaves what the template says, but not what the format before it said.
    if (precision === undefined && !written.has(element)) return;
    written.add(element);
    writeAttribute(element, 'precision', precision ?? null);
  }
}
