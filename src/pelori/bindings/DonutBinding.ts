/*
 * Turns the parameters of a view model into the sectors and title of a ring and hands them to the
 * element through the attribute binding.
 */
import ko, { type MaybeObservable } from 'knockout';
import type { MultiValuePointParamViewModel } from '#pelori/viewmodels/MultiValuePointParamViewModel.ts';
import type { DonutValue } from '#primitives/components/radial-components/donut/DonutElement.ts';
import { donutColor } from './donutColor.ts';
import { PrimitivesAttributeBinding } from './PrimitivesAttributeBinding.ts';

type Donut = Pick<MultiValuePointParamViewModel, 'params'>;

/** Shows several values as the sectors of a ring. */
export class DonutBinding {
  static getProperties({ params }: Donut): { values: DonutValue[]; title: string } {
    const parameters = params();
    // The colour goes by the position among all parameters, before those without a number drop
    // out. Of 5, no number and 7, the last keeps the colour for index 2, and the sectors come out
    // as 7, 5.
    const values = parameters.map(({ source, format }, index) => ({
      value: Number.parseFloat(String(source.value())),
      color: donutColor(format.fillColor(), index),
    }));
    return {
      values: values.filter(({ value }) => Number.isFinite(value)).reverse(),
      title: parameters[0]?.source.units() ?? '',
    };
  }

  static update(element: Element, valueAccessor: () => MaybeObservable<Donut>): void {
    PrimitivesAttributeBinding.update(element, () => DonutBinding.getProperties(ko.unwrap(valueAccessor())));
  }
}
