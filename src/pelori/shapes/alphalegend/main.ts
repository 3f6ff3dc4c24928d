/*
 * Offers a template that depends on alphanumeric and led, without bindings of its own.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './alphalegend.html?raw';

export default defineShape({
  templates: { kyvAlphaLegendViewTemplate: template },
  dependencies: ['alphanumeric', 'led'],
});
