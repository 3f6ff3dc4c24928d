import { DisplayLinkBinding } from '#pelori/bindings/DisplayLinkBinding.ts';
import { DragScrollBinding } from '#pelori/bindings/DragScrollBinding.ts';
import { defineShape } from '#pelori/shapes/defineShape.ts';
import { DisplayLinkViewModel } from '#pelori/viewmodels/DisplayLinkViewModel.ts';
import template from './displaylink.html?raw';

export default defineShape({
  templates: { kyvDisplayLinkTemplateView: template },
  bindings: { kyvDisplayLink: DisplayLinkBinding, kyvDragScroll: DragScrollBinding },
  createViewModel: () => new DisplayLinkViewModel(),
});
