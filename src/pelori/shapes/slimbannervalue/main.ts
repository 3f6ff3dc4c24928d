import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './slimbannervalue.html?raw';

export default defineShape({
  templates: { kyvSlimBannerValueViewTemplate: template },
  dependencies: ['alphanumeric'],
});
