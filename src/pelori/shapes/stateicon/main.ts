import { StateIconBinding } from '#pelori/bindings/StateIconBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './stateicon.html?raw';

export default defineShape({
  templates: { kyvStateIconTemplate: template },
  bindings: { kyvStateIcon: new StateIconBinding() },
});
