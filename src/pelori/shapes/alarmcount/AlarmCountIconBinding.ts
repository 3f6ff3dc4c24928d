import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';
import { writeAttribute } from '#pelori/page/writeAttribute.ts';
import { AlarmIconElement } from '#primitives/components/alarmicon/AlarmIconElement.ts';

interface AlarmCount {
  /** "urgent", "high" or "low". */
  priority: MaybeObservable<string>;
  count: MaybeObservable<unknown>;
}

/** Shows the alarm of one priority, which blinks while there are alarms of it. */
export class AlarmCountIconBinding {
  static readonly AttributeBlinkDisabled = 'blinkdisabled';
  static readonly PriorityUrgent = 'urgent';
  static readonly PriorityHigh = 'high';
  static readonly PriorityLow = 'low';
  /** Alarm words: active, and nothing to acknowledge. */
  static readonly AlarmStateUrgent = 0x430;
  static readonly AlarmStateHigh = 0x420;
  static readonly AlarmStateLow = 0x410;
  static readonly AlarmStateNone = 0;

  static getProperties({ priority }: Pick<AlarmCount, 'priority'>): { alarmState: number } {
    switch (ko.unwrap(priority)) {
      case AlarmCountIconBinding.PriorityUrgent:
        return { alarmState: AlarmCountIconBinding.AlarmStateUrgent };
      case AlarmCountIconBinding.PriorityHigh:
        return { alarmState: AlarmCountIconBinding.AlarmStateHigh };
      case AlarmCountIconBinding.PriorityLow:
        return { alarmState: AlarmCountIconBinding.AlarmStateLow };
      default:
        return { alarmState: AlarmCountIconBinding.AlarmStateNone };
    }
  }

  static update(element: Element, valueAccessor: () => MaybeObservable<AlarmCount>): void {
    AlarmCountIconBinding.updateElement(element, ko.unwrap(valueAccessor()));
  }

  static updateElement(element: Element, alarms: AlarmCount): void {
    const { alarmState } = AlarmCountIconBinding.getProperties(alarms);
    const { AttributeBlinkDisabled } = AlarmCountIconBinding;
    const hasAlarms = ConvUtil.toNumber(ko.unwrap(alarms.count)) > 0;
    writeAttribute(element, 'alarmState', String(alarmState));
    writeAttribute(element, AttributeBlinkDisabled, hasAlarms ? null : AttributeBlinkDisabled);
    // An icon that no longer blinks keeps its phase.
    if (!hasAlarms) (element as AlarmIconElement).blink = AlarmIconElement.BlinkOff;
  }
}
