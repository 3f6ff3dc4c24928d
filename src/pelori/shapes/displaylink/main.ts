import { defineShape } from '#pelori/elements/defineShape.ts';
import { DragScrollBinding } from '#pelori/shapes/DragScrollBinding.ts';
import { DisplayLinkBinding } from './DisplayLinkBinding.ts';
import { DisplayLinkViewModel } from './DisplayLinkViewModel.ts';
import template from './displaylink.html?raw';

export default defineShape({
  templates: { kyvDisplayLinkTemplateView: template },
  bindings: { kyvDisplayLink: DisplayLinkBinding, kyvDragScroll: DragScrollBinding },
  createViewModel: () => new DisplayLinkViewModel(),
});
