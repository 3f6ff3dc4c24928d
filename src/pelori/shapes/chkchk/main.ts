import { ShownWhileBinding } from '#pelori/bindings/ShownWhileBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './chkchk.html?raw';

export default defineShape({
  templates: { kyvCheckboxCheckboxViewTemplate: template },
  bindings: { kyvShownWhile: ShownWhileBinding },
  dependencies: ['checkbox'],
  createViewModel: () => new MultiPointParamViewModel(['linka', 'linkb', 'linkaimpl', 'linkbimpl']),
});
