import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import { MessageBinding } from './MessageBinding.ts';
import template from './statemessage.html?raw';

export default defineShape({
  templates: { kyvStateMessageViewTemplate: template },
  bindings: { kyvMessageBinding: MessageBinding },
  dependencies: ['alphanumeric', 'stateicon'],
  createViewModel: () =>
    new MultiPointParamViewModel(['stateicon', 'title', 'line1', 'line2', 'messagestate']),
});
