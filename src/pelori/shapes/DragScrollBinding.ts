import ko from 'knockout';
import { log } from '#pelori/page/log.ts';
import { type Drag, followDrags } from './followDrags.ts';

/** The click that ends a drag comes shortly after it. */
const CLICK_DELAY_MS = 100;

/** Lets a drag on a link scroll the area around it instead of following the link. */
export class DragScrollBinding {
  /** Where the scroll area stood when the drag began; there is one drag at a time. */
  static scrollTop = 0;

  static init(element: HTMLElement): void {
    ko.utils.domNodeDisposal.addDisposeCallback(element, followDrags(element, DragScrollBinding));
  }

  static onDragStart({ target }: Drag): void {
    DragScrollBinding.scrollTop = DragScrollBinding.getScrollArea(target)?.scrollTop ?? 0;
    log.loop`ondragstart | record scrolltop as ${DragScrollBinding.scrollTop}`;
    document.addEventListener('click', DragScrollBinding.onClick, true);
  }

  static onDrag({ target, deltaY }: Drag): void {
    const scrollArea = DragScrollBinding.getScrollArea(target);
    if (scrollArea) scrollArea.scrollTop = DragScrollBinding.scrollTop - deltaY;
  }

  static onDragEnd(): void {
    setTimeout(() => document.removeEventListener('click', DragScrollBinding.onClick, true), CLICK_DELAY_MS);
  }

  static onClick(event: Event): void {
    event.stopImmediatePropagation();
    event.preventDefault();
  }

  static getScrollArea(target: Element): Element | null {
    return target.closest('.scrollArea');
  }
}
