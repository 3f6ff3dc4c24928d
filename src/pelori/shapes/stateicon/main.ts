import { defineShape } from '#pelori/elements/defineShape.ts';
import { StateIconBinding } from './StateIconBinding.ts';
import template from './stateicon.html?raw';

export default defineShape({
  templates: { kyvStateIconTemplate: template },
  bindings: { kyvStateIcon: new StateIconBinding() },
});
