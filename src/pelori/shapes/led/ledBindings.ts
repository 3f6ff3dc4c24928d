import ko, { type MaybeObservable } from 'knockout';
import type { PointParamViewModel } from '#pelori/elements/PointParamViewModel.ts';
import { PropertyBinding } from '#pelori/elements/PropertyBinding.ts';
import { noParameter, type ParameterAccessor, readMember } from '#pelori/elements/shownParameter.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';

interface LedSource {
  value: MaybeObservable<unknown>;
  quality: MaybeObservable<number>;
}

/** Lights a lamp for the values that mean an alarm. */
export class AlarmLedValueBinding {
  static readonly AlarmLedValues = { OFF: 0, LOW: 1, HIGH: 2, URGENT: 3, STATE0: 64, STATE1: 128 } as const;

  static getValues({ value, quality }: LedSource): { quality: number; value: 0 | 1 } {
    const { OFF, ...alarms } = AlarmLedValueBinding.AlarmLedValues;
    const number = ConvUtil.toNumber(ko.unwrap(value), OFF as number);
    return { quality: ko.unwrap(quality), value: Object.values<number>(alarms).includes(number) ? 1 : 0 };
  }

  static update(element: Element, valueAccessor: ParameterAccessor<LedSource>): void {
    const source = ko.unwrap(valueAccessor()) ?? noParameter().source;
    PropertyBinding.update(element, () => AlarmLedValueBinding.getValues(source));
  }
}

/** Disables an element while the parameter that enables its alarms is off. */
export class DisabledAttributeBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<PointParamViewModel | undefined>,
  ): void {
    const parameter = ko.unwrap(valueAccessor());
    if (!parameter) return;
    const { source, format } = parameter;
    const isOn = ConvUtil.toNumber(readMember(source, 'value')) === 1;
    const isEnabled = isOn !== ConvUtil.toBool(format && readMember(format, 'inverseLogic'));
    writeAttribute(element, 'disabled', isEnabled ? null : 'disabled');
  }
}
