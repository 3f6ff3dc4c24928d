import { MessageBinding } from '#pelori/bindings/MessageBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './statemessage.html?raw';

export default defineShape({
  templates: { kyvStateMessageViewTemplate: template },
  bindings: { kyvMessageBinding: MessageBinding },
  dependencies: ['alphanumeric', 'stateicon'],
  createViewModel: () =>
    new MultiPointParamViewModel(['stateicon', 'title', 'line1', 'line2', 'messagestate']),
});
