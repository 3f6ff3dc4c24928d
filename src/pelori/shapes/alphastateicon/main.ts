import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './alphastateicon.html?raw';

export default defineShape({
  templates: { kyvAlphaStateIconViewTemplate: template },
  dependencies: ['alphanumeric', 'stateicon'],
  createViewModel: () => new MultiPointParamViewModel(['alpha', 'stateicon']),
});
