import { StatusIconBinding } from '#pelori/bindings/StatusIconBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import { StatusIconElement } from '#primitives/components/statusicon/StatusIconElement.ts';
import template from './stsststxt.html?raw';

export default defineShape({
  templates: { kyvStatusStatusTextViewTemplate: template },
  bindings: { kyvStatusIcon: StatusIconBinding },
  createViewModel: () => new MultiPointParamViewModel(['linka', 'linkb', 'aggregate'], 'aggregate'),
  registerElement: () => StatusIconElement.register(),
});
