/*
 * Derives the `disabled` attribute from a parameter's value and its inverse logic; without a
 * parameter the attribute stays as it is.
 */
import { ConvUtil } from '#pelori/util/ConvUtil.ts';
import type { PointParamViewModel } from '#pelori/viewmodels/PointParamViewModel.ts';
import { writeAttribute } from './writeAttribute.ts';

/** Disables an element while the parameter that enables its alarms is off. */
export class DisabledAttributeBinding {
  static update(element: Element, valueAccessor: () => PointParamViewModel | undefined): void {
    const parameter = valueAccessor();
    if (!parameter) return;
    const { source, format } = parameter;
    const isOn = ConvUtil.toNumber(source.value()) === 1;
    // A value of 1 enables. With inverse logic 1 disables, and every other value enables.
    const isEnabled = isOn !== ConvUtil.toBool(format.inverseLogic());
    writeAttribute(element, 'disabled', isEnabled ? null : 'disabled');
  }
}
