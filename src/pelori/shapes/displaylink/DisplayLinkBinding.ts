import ko, { type MaybeObservable } from 'knockout';
import { type Drag, followDrags } from '#core/utils/followDrags.ts';
import { TAP_REACH_PX } from '#pelori/shapes/DragScrollBinding.ts';

const SLIDE_MS = 100;
const DELETE_CLASS = 'deleteFavouriteActive';

/** What ends the gesture of each link that can be deleted. */
const gestures = new WeakMap<HTMLElement, () => void>();

/** Deletes a display link from the favourites when it is swiped to the left by more than half its width. */
export class DisplayLinkBinding {
  static init(element: HTMLElement): void {
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => gestures.get(element)?.());
  }

  static update(element: HTMLElement, valueAccessor: () => MaybeObservable<boolean>): void {
    gestures.get(element)?.();
    gestures.delete(element);
    // The row may become another link's under the finger.
    element.style.left = '';
    markDeletion(element, false);
    const isDeletable = ko.unwrap(valueAccessor());
    // The browser would take a finger's sideways movement for its own.
    element.style.touchAction = isDeletable ? 'pan-y' : '';
    if (!isDeletable) return;
    const swipe = {
      // Who begins upwards or downwards scrolls, wherever that leads.
      accepts: ({ deltaX, deltaY }: Drag) => Math.abs(deltaX) > Math.abs(deltaY),
      onDrag: (drag: Drag) => DisplayLinkBinding.dragLeft(element, drag),
      onDragEnd: (drag: Drag) => DisplayLinkBinding.dragEnd(element, drag),
    };
    gestures.set(element, followDrags(element, swipe, TAP_REACH_PX));
  }

  static dragLeft(element: HTMLElement, { deltaX }: Drag): void {
    markDeletion(element, -deltaX > element.offsetWidth / 2);
    element.style.left = `${Math.min(deltaX, 0)}px`;
  }

  static dragEnd(element: HTMLElement, { deltaX }: Drag): void {
    const width = element.offsetWidth;
    const isDeleted = -deltaX > width / 2;
    markDeletion(element, false);
    const from = element.style.left || '0px';
    element.style.left = '0px';
    const slide = element.animate([{ left: from }, { left: isDeleted ? `${-width}px` : '0px' }], SLIDE_MS);
    if (!isDeleted) return;
    const { $data, $root } = ko.contextFor(element);
    slide.onfinish = () => $root.deleteFavourite($data);
  }
}

/** The strip below the link tells that letting go deletes it. */
function markDeletion(element: HTMLElement, isActive: boolean): void {
  for (const strip of element.parentElement?.querySelectorAll(':scope > .displayLinkDelete') ?? []) {
    strip.classList.toggle(DELETE_CLASS, isActive);
  }
}
