import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import { LedElement } from '#primitives/components/led/LedElement.ts';
import template from './led.html?raw';
import { AlarmLedValueBinding, DisabledAttributeBinding } from './ledBindings.ts';

export default defineShape({
  templates: { kyvLedViewTemplate: template },
  bindings: { kyvAlarmLedValue: AlarmLedValueBinding, kyvDisabledAttribute: DisabledAttributeBinding },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['led', 'almenable']),
  registerElement: () => LedElement.registerwithQuality(),
});
