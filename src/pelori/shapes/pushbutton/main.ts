import { PushButtonBinding } from '#pelori/bindings/PushButtonBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './pushbutton.html?raw';

export default defineShape({
  templates: { kyvPushButtonViewTemplate: template },
  bindings: { kyvPushButton: PushButtonBinding },
});
