import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import type { MultiValuePointParamViewModel } from '#pelori/elements/MultiValuePointParamViewModel.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import type { DonutValue } from '#primitives/components/radial-components/donut/DonutElement.ts';
import { donutColor } from './donutColor.ts';

type Donut = Pick<MultiValuePointParamViewModel, 'params'>;

/** Shows several values as the sectors of a ring. */
export class DonutBinding {
  static getProperties({ params }: Donut): { values: DonutValue[]; title: string } {
    const parameters = params();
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
    const donut = ko.unwrap(valueAccessor());
    PrimitivesAttributeBinding.update(element, () => DonutBinding.getProperties(donut));
    // Without one of its values, the total is wrong.
    element.classList.toggle('isBad', !donut.params().every(isGood));
  }
}

function isGood({ source }: PointParamViewModel): boolean {
  const state = IpsQualityUtils.getQualityState(source.quality());
  return state === IpsQualityUtils.STATE_OK && Number.isFinite(Number.parseFloat(String(source.value())));
}
