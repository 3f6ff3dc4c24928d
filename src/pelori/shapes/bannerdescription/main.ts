/*
 * Defines a banner of title and description, two named parameters in one template that depends on
 * the alphanumeric shape.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './bannerdescription.html?raw';

export default defineShape({
  templates: { kyvBannerDescriptionViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['title', 'description']),
});
