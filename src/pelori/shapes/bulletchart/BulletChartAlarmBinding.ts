/*
 * Compares a value with its limits and sets three independent classes, so an element can carry
 * several at once.
 */
import ko, { type MaybeObservable } from 'knockout';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

type Parameter = MaybeObservable<number | string | boolean | null>;

interface BulletChartAlarm {
  value?: Parameter;
  lowerLimit?: Parameter;
  upperLimit?: Parameter;
  alarm?: Parameter;
}

/** Marks a bullet chart's value that has reached a limit or is in alarm. */
export class BulletChartAlarmBinding {
  static update({ classList }: Element, valueAccessor: () => MaybeObservable<BulletChartAlarm | null>): void {
    // Null options count as empty, which takes all three classes away.
    const params = ko.unwrap(valueAccessor()) ?? {};
    const read = (parameter: Parameter | undefined) => ConvUtil.toNumber(ko.unwrap(parameter), null);
    const [value, lower, upper] = [params.value, params.lowerLimit, params.upperLimit].map(read);
    // Null compares like 0.
    classList.toggle('high', value != null && upper != null && value >= upper);
    // Reaching the limit is enough: 5 with a lower limit of 5 is low. If both limits are 5, it is
    // high as well.
    classList.toggle('low', value != null && lower != null && value <= lower);
    classList.toggle('alarm', ConvUtil.isSet(ko.unwrap(params.alarm)));
  }
}
