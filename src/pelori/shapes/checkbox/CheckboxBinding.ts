import ko, { type MaybeObservable } from 'knockout';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';

type ParameterAccessor = () => MaybeObservable<PointParamViewModel>;

/** Shows a two-state parameter and writes what the operator switches. */
export class CheckboxBinding {
  static init(element: Element, valueAccessor: ParameterAccessor): void {
    listenWhileBound<CustomEvent<ValueChangeDetail>>(element, 'change', ({ detail }) => {
      const isOn = detail.inputValue !== 0;
      const displayValue = StringTable.translateString(isOn ? 'on' : 'off');
      ko.unwrap(valueAccessor()).commitChange(Number(isOn), displayValue);
    });
  }

  static getProperties({ source, format, metaData, isWriting }: PointParamViewModel) {
    const value = source.value();
    const isOn = Number.isNaN(value) ? null : ConvUtil.toBool(value, null);
    return {
      value: isOn === null ? false : isOn !== format.inverseLogic(),
      indeterminate: isOn === null,
      quality: source.quality(),
      label: metaData.label(),
      'aria-busy': isWriting() || null,
    };
  }

  static update(element: Element, valueAccessor: ParameterAccessor): void {
    const parameter = ko.unwrap(valueAccessor());
    PrimitivesAttributeBinding.update(element, () => CheckboxBinding.getProperties(parameter));
  }
}
