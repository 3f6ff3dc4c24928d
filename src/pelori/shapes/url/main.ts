import { defineShape } from '#pelori/elements/defineShape.ts';
import { PageLinkBinding } from './PageLinkBinding.ts';
import template from './url.html?raw';

export default defineShape({
  templates: { kyvUrlViewTemplate: template },
  bindings: { kyvPageLink: PageLinkBinding },
});
