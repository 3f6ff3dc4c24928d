import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alphaalpharow.html?raw';

export default defineShape({
  templates: { kyvAlphaAlphaRowViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['label', 'value'], 'value'),
});
