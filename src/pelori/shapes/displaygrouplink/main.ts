import { DisplayLinksBinding } from '#pelori/bindings/DisplayLinksBinding.ts';
import { DragScrollBinding } from '#pelori/bindings/DragScrollBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { DisplayGroupLinkViewModel } from '#pelori/viewmodels/DisplayGroupLinkViewModel.ts';
import template from './displaygrouplink.html?raw';

export default defineShape({
  templates: { kyvDisplayGroupLinkTemplateView: template },
  bindings: { kyvDisplayLinks: DisplayLinksBinding, kyvDragScroll: DragScrollBinding },
  createViewModel: () => new DisplayGroupLinkViewModel(),
});
