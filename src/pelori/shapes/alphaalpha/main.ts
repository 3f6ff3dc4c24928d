/*
 * Lays out a primary and a secondary parameter in one template that depends on the alphanumeric
 * shape.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './alphaalpha.html?raw';

export default defineShape({
  templates: { kyvAlphaAlphaViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['primary', 'secondary']),
});
