import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './bannerdescription.html?raw';

export default defineShape({
  templates: { kyvBannerDescriptionViewTemplate: template },
  dependencies: ['alphanumeric'],
  createViewModel: () => new MultiPointParamViewModel(['title', 'description']),
});
