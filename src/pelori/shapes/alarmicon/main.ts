/*
 * Pairs the alarm icon template with its binding, and hands over the registration of the custom
 * element as a function to be called later.
 */
import { AlarmIconBinding } from '#pelori/elements/AlarmIconBinding.ts';
import { defineShape } from '#pelori/elements/defineShape.ts';
import { AlarmIconElement } from '#primitives/components/alarmicon/AlarmIconElement.ts';
import template from './alarmicon.html?raw';

export default defineShape({
  templates: { kyvAlarmIconViewTemplate: template },
  bindings: { kyvAlarmIcon: AlarmIconBinding },
  registerElement: () => AlarmIconElement.register(),
});
