import { defineShape } from '#pelori/elements/defineShape.ts';
import { LinkBinding } from './LinkBinding.ts';
import template from './link.html?raw';

export default defineShape({
  templates: { kyvLinkViewTemplate: template },
  bindings: { kyvLink: LinkBinding },
});
