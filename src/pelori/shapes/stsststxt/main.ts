import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import { StatusIconElement } from '#primitives/components/statusicon/StatusIconElement.ts';
import { StatusIconBinding } from './StatusIconBinding.ts';
import template from './stsststxt.html?raw';

export default defineShape({
  templates: { kyvStatusStatusTextViewTemplate: template },
  bindings: { kyvStatusIcon: StatusIconBinding },
  createViewModel: () => new MultiPointParamViewModel(['linka', 'linkb', 'aggregate'], 'aggregate'),
  registerElement: () => StatusIconElement.register(),
});
