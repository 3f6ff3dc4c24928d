import ko, { type MaybeObservable } from 'knockout';
import { AlarmUtils } from '#core/utils/AlarmUtils.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** Shows an element while its point has an alarm, or alarms that are disabled. */
export class AlarmDisplayBinding {
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ alarmState: MaybeObservable<number | null> } | null>,
  ): void {
    const alarm = AlarmUtils.createAlarm(
      ConvUtil.toNumber(ko.unwrap(ko.unwrap(valueAccessor())?.alarmState)),
    );
    // Despite its name, inAlarm() is true when there is no alarm.
    element.classList.toggle('hidden', alarm.inAlarm());
  }
}
