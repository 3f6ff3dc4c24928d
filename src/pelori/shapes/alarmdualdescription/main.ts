import { AlarmDisplayBinding } from '#pelori/elements/AlarmDisplayBinding.ts';
import { AlarmIconBinding } from '#pelori/elements/AlarmIconBinding.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alarmdualdescription.html?raw';
import { ZeroValueStyleBinding } from './ZeroValueStyleBinding.ts';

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
