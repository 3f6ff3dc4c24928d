import type { PointParamViewModel } from './PointParamViewModel.ts';
import { PrimitivesAttributeBinding } from './PrimitivesAttributeBinding.ts';
import { type ParameterAccessor, readMember, shownParameter } from './shownParameter.ts';

/** Shows the most important alarm of a point. */
export class AlarmIconBinding {
  static getProperties({ source }: PointParamViewModel) {
    return { alarmState: readMember(source, 'mostImportantAlarm'), quality: readMember(source, 'quality') };
  }

  static update(element: Element, valueAccessor: ParameterAccessor<PointParamViewModel>): void {
    const parameter = shownParameter(valueAccessor);
    PrimitivesAttributeBinding.update(element, () => AlarmIconBinding.getProperties(parameter));
  }
}
