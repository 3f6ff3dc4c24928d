import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './image.html?raw';

export default defineShape({
  templates: { kyvImageViewTemplate: template },
});
