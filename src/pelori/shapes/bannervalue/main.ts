/*
 * Defines a banner over 'bar', 'arrow' and 'alpha', with 'arrow' also passed as the view model's
 * second argument, using alphanumeric and dualindicator.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { MultiPointParamViewModel } from '#pelori/elements/MultiPointParamViewModel.ts';
import template from './bannervalue.html?raw';

export default defineShape({
  templates: { kyvBannerValueViewTemplate: template },
  dependencies: ['alphanumeric', 'dualindicator'],
  createViewModel: () => new MultiPointParamViewModel(['bar', 'arrow', 'alpha'], 'arrow'),
});
