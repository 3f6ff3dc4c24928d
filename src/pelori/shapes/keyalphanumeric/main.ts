import { defineShape } from '#pelori/elements/defineShape.ts';
import template from './keyalphanumeric.html?raw';

export default defineShape({
  templates: { kyvKeyAlphanumericViewTemplate: template },
  dependencies: ['alphanumeric'],
});
