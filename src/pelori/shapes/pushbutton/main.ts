import { defineShape } from '#pelori/elements/defineShape.ts';
import { PushButtonBinding } from './PushButtonBinding.ts';
import template from './pushbutton.html?raw';

export default defineShape({
  templates: { kyvPushButtonViewTemplate: template },
  bindings: { kyvPushButton: PushButtonBinding },
});
