/*
 * Brings together the template, the value binding, the style binding and the custom element of the
 * alphanumeric shape, which many of the other shapes name as a dependency.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { AlphanumericElement } from '#primitives/components/alphanumeric/AlphanumericElement.ts';
import { AlphanumericBinding } from './AlphanumericBinding.ts';
import { AlphanumericStyleBinding } from './AlphanumericStyleBinding.ts';
import template from './alphanumeric.html?raw';

export default defineShape({
  templates: { kyvAlphanumericViewTemplate: template },
  bindings: { kyvAlphanumericStyle: AlphanumericStyleBinding, kyvAlphanumeric: AlphanumericBinding },
  registerElement: () => AlphanumericElement.registerwithQuality(),
});
