import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alphaalpha.html?raw';

export default defineShape({
  templates: { kyvAlphaAlphaViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['primary', 'secondary']),
});
