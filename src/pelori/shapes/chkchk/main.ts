import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import { ShownWhileBinding } from '#pelori/elements/ShownWhileBinding.ts';
import template from './chkchk.html?raw';

export default defineShape({
  templates: { kyvCheckboxCheckboxViewTemplate: template },
  bindings: { kyvShownWhile: ShownWhileBinding },
  dependencies: ['checkbox'],
  createViewModel: () => new MultiPointParamViewModel(['linka', 'linkb', 'linkaimpl', 'linkbimpl']),
});
