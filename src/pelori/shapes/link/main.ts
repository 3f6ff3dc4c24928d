import { LinkBinding } from '#pelori/bindings/LinkBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './link.html?raw';

export default defineShape({
  templates: { kyvLinkViewTemplate: template },
  bindings: { kyvLink: LinkBinding },
});
