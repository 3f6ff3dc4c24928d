import ko, { type MaybeObservable } from 'knockout';
import { donutColor } from './donutColor.ts';

interface Swatch {
  color?: MaybeObservable<string | null>;
  index?: MaybeObservable<number>;
}

/** Paints the swatch of a donut's legend like the sector that it explains. */
export class DonutLegendColorBinding {
  static update({ style }: HTMLElement, valueAccessor: () => Swatch): void {
    const { color, index } = valueAccessor();
    style.backgroundColor = donutColor(ko.unwrap(color), ko.unwrap(index));
  }
}
