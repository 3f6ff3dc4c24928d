/*
 * Shows a parameter beside a state icon, each under its own name in the view model, using
 * alphanumeric and stateicon.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alphastateicon.html?raw';

export default defineShape({
  templates: { kyvAlphaStateIconViewTemplate: template },
  dependencies: ['alphanumeric', 'stateicon'],
  createViewModel: () => new MultiPointParamViewModel(['alpha', 'stateicon']),
});
