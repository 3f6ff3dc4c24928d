import { defineShape } from '#pelori/elements/defineShape.ts';
import { DragScrollBinding } from '#pelori/shapes/DragScrollBinding.ts';
import { DisplayGroupLinkViewModel } from './DisplayGroupLinkViewModel.ts';
import { DisplayLinksBinding } from './DisplayLinksBinding.ts';
import template from './displaygrouplink.html?raw';

export default defineShape({
  templates: { kyvDisplayGroupLinkTemplateView: template },
  bindings: { kyvDisplayLinks: DisplayLinksBinding, kyvDragScroll: DragScrollBinding },
  createViewModel: () => new DisplayGroupLinkViewModel(),
});
