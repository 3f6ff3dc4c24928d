import { ComboboxBinding } from '#pelori/bindings/ComboboxBinding.ts';
import { ComboboxStyleBinding } from '#pelori/bindings/ComboboxStyleBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';
import template from './combobox.html?raw';

export default defineShape({
  templates: { kyvComboboxViewTemplate: template },
  bindings: { kyvComboboxStyle: ComboboxStyleBinding, kyvCombobox: ComboboxBinding },
  registerElement: () => ComboboxElement.registerwithQuality(),
});
