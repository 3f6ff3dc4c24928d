import ko, { type MaybeObservable } from 'knockout';
import { type Drag, followDrags } from '#core/utils/followDrags.ts';
import { PressGuard } from '#core/utils/PressGuard.ts';
import { TAP_REACH_PX } from '#pelori/shapes/DragScrollBinding.ts';

const SLIDE_MS = 100;
const DELETE_CLASS = 'deleteFavouriteActive';

/** What ends the gesture of each link that can be deleted, and what it has led to. */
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
    for (const strip of stripsBelow(element)) PressGuard.noteChange(strip);
    const isDeletable = ko.unwrap(valueAccessor());
    // The browser would take a finger's sideways movement for its own.
    element.style.touchAction = isDeletable ? 'pan-y' : '';
    if (!isDeletable) return;
    let slide: Animation | undefined;
    const swipe = {
      // Who begins upwards or downwards scrolls, wherever that leads.
      accepts: ({ deltaX, deltaY }: Drag) => Math.abs(deltaX) > Math.abs(deltaY),
      onDrag: (drag: Drag) => DisplayLinkBinding.dragLeft(element, drag),
      onDragEnd: (drag: Drag) => {
        slide = DisplayLinkBinding.dragEnd(element, drag);
      },
    };
    const endDrags = followDrags(element, swipe, TAP_REACH_PX);
    gestures.set(element, () => {
      endDrags();
      if (!slide) return;
      // Another one that ends in the same moment may have changed the row.
      slide.onfinish = null;
      slide.cancel();
    });
  }

  static dragLeft(element: HTMLElement, { deltaX }: Drag): void {
    markDeletion(element, -deltaX > element.offsetWidth / 2);
    element.style.left = `${Math.min(deltaX, 0)}px`;
  }

  static dragEnd(element: HTMLElement, { deltaX, isLetGo }: Drag): Animation {
    const width = element.offsetWidth;
    const isDeleted = isLetGo && -deltaX > width / 2;
    markDeletion(element, false);
    const from = element.style.left || '0px';
    element.style.left = '0px';
    const slide = element.animate([{ left: from }, { left: isDeleted ? `${-width}px` : '0px' }], SLIDE_MS);
    const { $data, $root } = ko.contextFor(element);
    if (isDeleted) slide.onfinish = () => $root.deleteFavourite($data);
    return slide;
  }
}

/** The strip below the link tells that letting go deletes it. */
function markDeletion(element: HTMLElement, isActive: boolean): void {
  for (const strip of stripsBelow(element)) strip.classList.toggle(DELETE_CLASS, isActive);
}

function stripsBelow(element: HTMLElement): Iterable<HTMLElement> {
  return element.parentElement?.querySelectorAll(':scope > .displayLinkDelete') ?? [];
}
