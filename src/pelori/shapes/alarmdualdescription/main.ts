import { AlarmDisplayBinding } from '#pelori/bindings/AlarmDisplayBinding.ts';
import { AlarmIconBinding } from '#pelori/bindings/AlarmIconBinding.ts';
import { ZeroValueStyleBinding } from '#pelori/bindings/ZeroValueStyleBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alarmdualdescription.html?raw';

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
