import { defineShape } from '#pelori/shapes/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/viewmodels/MultiPointParamViewModel.ts';
import template from './bannervalue.html?raw';

export default defineShape({
  templates: { kyvBannerValueViewTemplate: template },
  dependencies: ['alphanumeric', 'dualindicator'],
  createViewModel: () => new MultiPointParamViewModel(['bar', 'arrow', 'alpha'], 'arrow'),
});
