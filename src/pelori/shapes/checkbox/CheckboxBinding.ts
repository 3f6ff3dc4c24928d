import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from '#pelori/elements/PrimitivesAttributeBinding.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { listenWhileBound } from '#pelori/page/listenWhileBound.ts';
import { StringTable } from '#pelori/page/StringTable.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';

/** Shows a two-state parameter and writes what the operator switches. */
export class CheckboxBinding {
  static init(element: Element, valueAccessor: () => PointParamViewModel): void {
    listenWhileBound<CustomEvent<ValueChangeDetail>>(element, 'change', ({ detail }) => {
      const isOn = detail.inputValue !== 0;
      valueAccessor().commitChange(Number(isOn), StringTable.translateString(isOn ? 'on' : 'off'));
    });
  }

  static getProperties({ source, format }: PointParamViewModel) {
    return {
      value: ConvUtil.toBool(source.value()) !== format.inverseLogic(),
      quality: source.quality(),
    };
  }

  static update(element: Element, valueAccessor: () => PointParamViewModel): void {
    PrimitivesAttributeBinding.update(element, () => CheckboxBinding.getProperties(valueAccessor()));
  }
}
