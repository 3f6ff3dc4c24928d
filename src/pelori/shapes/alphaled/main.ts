import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alphaled.html?raw';

export default defineShape({
  templates: { kyvAlphaLedViewTemplate: template },
  dependencies: ['alphanumeric', 'led'],
  createViewModel: () => new MultiPointParamViewModel(['alpha', 'led', 'almenable']),
});
