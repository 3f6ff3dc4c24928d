import { AlphanumericBinding } from '#pelori/bindings/AlphanumericBinding.ts';
import { AlphanumericStyleBinding } from '#pelori/bindings/AlphanumericStyleBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import template from './alphanumeric.html?raw';

export default defineShape({
  templates: { kyvAlphanumericViewTemplate: template },
  bindings: { kyvAlphanumericStyle: AlphanumericStyleBinding, kyvAlphanumeric: AlphanumericBinding },
  registerElement: () => AlphanumericElement.registerwithQuality(),
});
