/*
 * Joins an alarm count template, its own icon binding and a view model over three named counts
 * into one shape, which depends on the alarmicon shape.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import { AlarmCountIconBinding } from './AlarmCountIconBinding.ts';
import template from './alarmcount.html?raw';

export default defineShape({
  templates: { kyvAlarmCountViewTemplate: template },
  bindings: { kyvAlarmCountIcon: AlarmCountIconBinding },
  dependencies: ['alarmicon'],
  createViewModel: () => new MultiPointParamViewModel(['urgentCount', 'highCount', 'lowCount']),
});
