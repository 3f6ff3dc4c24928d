import { AlarmCountIconBinding } from '#pelori/bindings/AlarmCountIconBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alarmcount.html?raw';

export default defineShape({
  templates: { kyvAlarmCountViewTemplate: template },
  bindings: { kyvAlarmCountIcon: AlarmCountIconBinding },
  dependencies: ['alarmicon'],
  createViewModel: () => new MultiPointParamViewModel(['urgentCount', 'highCount', 'lowCount']),
});
