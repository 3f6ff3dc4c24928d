import { AlarmDisplayBinding } from '#pelori/bindings/AlarmDisplayBinding.ts';
import { AlarmIconBinding } from '#pelori/bindings/AlarmIconBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './alarmdescription.html?raw';

export default defineShape({
  templates: { kyvAlarmDescriptionViewTemplate: template },
  bindings: { kyvAlarmIcon: AlarmIconBinding, alarmDisplay: AlarmDisplayBinding },
  dependencies: ['alphanumeric', 'alarmicon'],
});
