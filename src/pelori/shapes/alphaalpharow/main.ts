/*
 * Defines a row of label and value on top of alphanumeric, with 'value' also passed as the view
 * model's second argument.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alphaalpharow.html?raw';

export default defineShape({
  templates: { kyvAlphaAlphaRowViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['label', 'value'], 'value'),
});
