import ko, { type MaybeObservable } from 'knockout';
import { IpsQualityUtils } from '#core/utils/IpsQualityUtils.ts';
import { setColor } from '#core/utils/setColor.ts';
import type { MultiValuePointParamViewModel } from '#pelori/elements/MultiValuePointParamViewModel.ts';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import { readMember } from '#pelori/elements/shownParameter.ts';
import type { DonutValue } from '#primitives/components/radial-components/donut/DonutElement.ts';

type Donut = Pick<MultiValuePointParamViewModel, 'params'>;

interface Swatch {
  color?: MaybeObservable<string | null>;
  index?: MaybeObservable<number>;
}

const DEFAULT_COLORS = ['#7eb338', '#1792e5', '#ffc627', '#f37021', '#f15a4f', '#be271c'] as const;

/** Shows several values as the sectors of a ring. */
export class DonutBinding {
  static getProperties(donut: Donut | null): { values: DonutValue[]; title: string } {
    const parameters = donut ? readMember(donut, 'params') : [];
    const values = parameters.map(({ source, format }, index) => ({
      value: Number.parseFloat(String(readMember(source, 'value'))),
      color: colorOf(format && readMember(format, 'fillColor'), index),
    }));
    return {
      values: values.filter(({ value }) => Number.isFinite(value)).reverse(),
      title: (parameters[0] && readMember(parameters[0].source, 'units')) ?? '',
    };
  }

  static update(element: Element, valueAccessor: () => MaybeObservable<Donut | null>): void {
    const donut = ko.unwrap(valueAccessor());
    const parameters = donut ? readMember(donut, 'params') : [];
    // Without one of its values the total is wrong, and without any there is none.
    const hasTotal = parameters.length > 0 && parameters.every(isGood);
    PrimitivesAttributeBinding.update(element, () => ({
      ...DonutBinding.getProperties(donut),
      'aria-hidden': hasTotal ? null : true,
    }));
    element.classList.toggle('isBad', !hasTotal);
  }
}

/** Paints the swatch of a donut's legend like the sector that it explains. */
export class DonutLegendColorBinding {
  static update({ style }: HTMLElement, valueAccessor: () => MaybeObservable<Swatch>): void {
    const { color, index } = ko.unwrap(valueAccessor());
    setColor(style, 'backgroundColor', colorOf(ko.unwrap(color), ko.unwrap(index)));
  }
}

function colorOf(fillColor: string | null | undefined, index = 0): string {
  return fillColor ?? (DEFAULT_COLORS[index % DEFAULT_COLORS.length] as string);
}

function isGood({ source }: PointParamViewModel): boolean {
  const number = Number.parseFloat(String(readMember(source, 'value')));
  const quality = readMember(source, 'quality');
  return (quality === undefined || IpsQualityUtils.isGood(quality)) && Number.isFinite(number);
}
