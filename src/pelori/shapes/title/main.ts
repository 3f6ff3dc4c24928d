import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './title.html?raw';

export default defineShape({
  templates: { kyvTitleViewTemplate: template },
});
