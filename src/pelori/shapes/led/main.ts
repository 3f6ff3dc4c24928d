import { AlarmLedValueBinding } from '#pelori/bindings/AlarmLedValueBinding.ts';
import { DisabledAttributeBinding } from '#pelori/bindings/DisabledAttributeBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import { LedElement } from '#primitives/components/led/LedElement.ts';
import template from './led.html?raw';

export default defineShape({
  templates: { kyvLedViewTemplate: template },
  bindings: { kyvAlarmLedValue: AlarmLedValueBinding, kyvDisabledAttribute: DisabledAttributeBinding },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['led', 'almenable']),
  registerElement: () => LedElement.registerwithQuality(),
});
