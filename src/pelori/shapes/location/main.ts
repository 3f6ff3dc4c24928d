import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './location.html?raw';

export default defineShape({
  templates: { kyvLocationViewTemplate: template },
});
