import { PageLinkBinding } from '#pelori/bindings/PageLinkBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import template from './url.html?raw';

export default defineShape({
  templates: { kyvUrlViewTemplate: template },
  bindings: { kyvPageLink: PageLinkBinding },
});
