import { defineShape } from '#pelori/elements/defineShape.ts';
import { ComboboxElement } from '#primitives/components/combobox/ComboboxElement.ts';
import { ComboboxBinding, ComboboxStyleBinding } from './ComboboxBinding.ts';
import template from './combobox.html?raw';

export default defineShape({
  templates: { kyvComboboxViewTemplate: template },
  bindings: { kyvComboboxStyle: ComboboxStyleBinding, kyvCombobox: ComboboxBinding },
  registerElement: () => ComboboxElement.registerwithQuality(),
});
