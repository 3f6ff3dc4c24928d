import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './alphalegend.html?raw';

export default defineShape({
  templates: { kyvAlphaLegendViewTemplate: template },
  dependencies: ['alphanumeric', 'led'],
});
