/*
 * Combines a template with two alarm bindings into a shape that depends on alphanumeric and
 * alarmicon and passes no view model factory.
 */
import { AlarmDisplayBinding } from '#pelori/elements/AlarmDisplayBinding.ts';
import { AlarmIconBinding } from '#pelori/elements/AlarmIconBinding.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './alarmdescription.html?raw';

export default defineShape({
  templates: { kyvAlarmDescriptionViewTemplate: template },
  bindings: { kyvAlarmIcon: AlarmIconBinding, alarmDisplay: AlarmDisplayBinding },
  dependencies: ['alphanumeric', 'alarmicon'],
});
