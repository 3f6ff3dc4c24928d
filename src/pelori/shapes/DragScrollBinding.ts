import ko from 'knockout';
import { type Drag, followDrags } from '#core/utils/followDrags.ts';
import { log } from '#pelori/page/log.ts';

/** How far a finger moves while it taps; a touch panel may tell of it as a mouse. */
export const TAP_REACH_PX = 10;

/** Lets the mouse scroll the area around a link by dragging the link. The browser itself scrolls under a finger. */
export class DragScrollBinding {
  /** Where the scroll area stood when the drag began; there is one drag at a time. */
  static scrollTop = 0;

  static init(element: HTMLElement): void {
    ko.utils.domNodeDisposal.addDisposeCallback(
      element,
      followDrags(element, DragScrollBinding, TAP_REACH_PX),
    );
  }

  static accepts({ isByFinger }: Drag): boolean {
    return !isByFinger;
  }

  static onDragStart({ target }: Drag): void {
    DragScrollBinding.scrollTop = DragScrollBinding.getScrollArea(target)?.scrollTop ?? 0;
    log.loop`ondragstart | record scrolltop as ${DragScrollBinding.scrollTop}`;
  }

  static onDrag({ target, deltaY }: Drag): void {
    const scrollArea = DragScrollBinding.getScrollArea(target);
    if (scrollArea) scrollArea.scrollTop = DragScrollBinding.scrollTop - deltaY;
  }

  static getScrollArea(target: Element): Element | null {
    return target.closest('.scrollArea');
  }
}
