/*
 * Ties the checkbox template to its binding and supplies a function that registers the custom
 * element with quality.
 */
import { defineShape } from '#pelori/elements/defineShape.ts';
import { CheckboxElement } from '#primitives/components/checkbox/CheckboxElement.ts';
import { CheckboxBinding } from './CheckboxBinding.ts';
import template from './checkbox.html?raw';

export default defineShape({
  templates: { kyvCheckboxViewTemplate: template },
  bindings: { kyvCheckbox: CheckboxBinding },
  registerElement: () => CheckboxElement.registerwithQuality(),
});
