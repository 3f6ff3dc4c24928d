/*
 * Defines a shape for two alarm descriptions, with a view model over both names and a small
 * binding that puts a class on an element whose count is 0.
 */
import ko, { type MaybeObservable } from 'knockout';
import { AlarmDisplayBinding } from '#pelori/elements/AlarmDisplayBinding.ts';
import { AlarmIconBinding } from '#pelori/elements/AlarmIconBinding.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alarmdualdescription.html?raw';

/** Marks a count of 0, which some shapes leave out. */
export class ZeroValueStyleBinding {
  /**
   * Both the options and the value may be observables, while `source` is read as it is. Missing
   * options, source or value take the class away.
   */
  static update(
    element: Element,
    valueAccessor: () => MaybeObservable<{ source?: { value?: MaybeObservable<unknown> } }>,
  ): void {
    // The comparison is strict: the number 0 sets the class, but '0', null and false do not.
    element.classList.toggle('zeroValue', ko.unwrap(ko.unwrap(valueAccessor())?.source?.value) === 0);
  }
}

export default defineShape({
  templates: { kyvAlarmDualDescriptionViewTemplate: template },
  bindings: {
    kyvAlarmIcon: AlarmIconBinding,
    alarmDisplay: AlarmDisplayBinding,
    kyvZeroValueStyle: ZeroValueStyleBinding,
  },
  dependencies: ['alphanumeric', 'alarmicon'],
  createViewModel: () => new MultiPointParamViewModel(['description1', 'description2']),
});
