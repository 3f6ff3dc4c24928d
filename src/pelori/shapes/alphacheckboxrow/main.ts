import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alphacheckboxrow.html?raw';

export default defineShape({
  templates: { kyvAlphaCheckboxRowViewTemplate: template },
  dependencies: ['alphanumeric', 'checkbox'],
  createViewModel: () => new MultiPointParamViewModel(['label', 'value'], 'value'),
});
