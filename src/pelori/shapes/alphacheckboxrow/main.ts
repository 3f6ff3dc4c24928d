/*
 * Defines a row of label and value that needs both alphanumeric and checkbox, with 'value' also
 * passed as the second argument.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alphacheckboxrow.html?raw';

export default defineShape({
  templates: { kyvAlphaCheckboxRowViewTemplate: template },
  dependencies: ['alphanumeric', 'checkbox'],
  createViewModel: () => new MultiPointParamViewModel(['label', 'value'], 'value'),
});
