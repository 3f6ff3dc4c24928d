/*
 * Sets a template over three named parameters, 'alpha', 'led' and 'almenable', and depends on
 * alphanumeric and led.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alphaled.html?raw';

export default defineShape({
  templates: { kyvAlphaLedViewTemplate: template },
  dependencies: ['alphanumeric', 'led'],
  createViewModel: () => new MultiPointParamViewModel(['alpha', 'led', 'almenable']),
});
