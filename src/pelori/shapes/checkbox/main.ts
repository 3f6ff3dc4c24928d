import { CheckboxBinding } from '#pelori/bindings/CheckboxBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { CheckboxElement } from '#primitives/components/checkbox/CheckboxElement.ts';
import template from './checkbox.html?raw';

export default defineShape({
  templates: { kyvCheckboxViewTemplate: template },
  bindings: { kyvCheckbox: CheckboxBinding },
  registerElement: () => CheckboxElement.registerwithQuality(),
});
