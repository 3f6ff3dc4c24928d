import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './title.html?raw';

export default defineShape({
  templates: { kyvTitleViewTemplate: template },
});
