import ko, { type MaybeObservable } from 'knockout';
import type { PointParamViewModel } from './PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from './PrimitivesAttributeBinding.ts';

/** Shows the most important alarm of a point. */
export class AlarmIconBinding {
  static getProperties({ source }: PointParamViewModel) {
    return { alarmState: source.mostImportantAlarm(), quality: source.quality() };
  }

  static update(element: Element, valueAccessor: () => MaybeObservable<PointParamViewModel>): void {
    const parameter = ko.unwrap(valueAccessor());
    PrimitivesAttributeBinding.update(element, () => AlarmIconBinding.getProperties(parameter));
  }
}
