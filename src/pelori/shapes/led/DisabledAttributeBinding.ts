import ko, { type MaybeObservable } from 'knockout';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

/** Disables an element while the parameter that enables its alarms is off. */
export class DisabledAttributeBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<PointParamViewModel | undefined>,
  ): void {
    const parameter = ko.unwrap(valueAccessor());
    if (!parameter) return;
    const { source, format } = parameter;
    const isOn = ConvUtil.toNumber(source.value()) === 1;
    const isEnabled = isOn !== ConvUtil.toBool(format.inverseLogic());
    writeAttribute(element, 'disabled', isEnabled ? null : 'disabled');
  }
}
