import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './location.html?raw';

export default defineShape({
  templates: { kyvLocationViewTemplate: template },
});
