import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './image.html?raw';

export default defineShape({
  templates: { kyvImageViewTemplate: template },
});
