import { Point } from '#core/geometry/Point.ts';
import { Rectangle } from '#core/geometry/Rectangle.ts';
import { SorvikUtils } from './SorvikUtils.ts';

/** Stands for an element's first child; the browser doesn't know this selector. */
const FIRST_CHILD = '>:first';

export interface DraggableOptions {
  /** Finds the handle inside each element; its first child by default. */
  dragSelector?: string;
  /** Whether a press on anything inside the handle starts a drag, not only one on the handle itself. */
  acceptPropagatedEvent?: boolean;
  /** Whether the mouse events of a drag end there. */
  preventDefault?: boolean;
  /** Whether the element's content scrolls with the pointer; otherwise the element itself moves. */
  doScroll?: boolean;
  /** Finds the element that bounds a moved element; by default the window does. */
  dragRegionSelector?: string;
}

/**
 * Lets the operator drag each of the elements by its handle, with the left mouse button. An element that moves has to
 * be positioned from the page's origin.
 * No page of this repository uses it.
 */
export function draggableElement<Elements extends Iterable<HTMLElement | Document>>(
  elements: Elements,
  options: DraggableOptions = {},
): Elements {
  const dragSelector = options.dragSelector || FIRST_CHILD;
  for (const element of elements) {
    const handles =
      dragSelector === FIRST_CHILD
        ? [element.firstElementChild as HTMLElement | null]
        : element.querySelectorAll<HTMLElement>(dragSelector);
    for (const handle of handles) {
      handle?.addEventListener('mousedown', (event) => press(event, element, handle, options));
    }
  }
  return elements;
}

function press(
  start: MouseEvent,
  element: HTMLElement | Document,
  handle: HTMLElement,
  {
    acceptPropagatedEvent = true,
    preventDefault = true,
    doScroll = true,
    dragRegionSelector,
  }: DraggableOptions,
): void {
  const startsDrag = start.button === 0 && (acceptPropagatedEvent || start.target === handle);
  if (!startsDrag || preventDefault) swallow(start);
  if (!startsDrag) return;

  const origin = element instanceof HTMLElement ? documentOffset(element) : new Point();
  const drag = new AbortController();
  let last = start;
  let pointed: HTMLElement | undefined;

  // Outside the window the pointer is on the document, which has no style
  const showCursorOn = (target?: HTMLElement) => {
    pointed?.style?.removeProperty('cursor');
    pointed = target;
    pointed?.style?.setProperty('cursor', 'move');
  };

  const release = (event: MouseEvent) => {
    showCursorOn();
    drag.abort();
    if (preventDefault) swallow(event);
  };

  const move = (event: MouseEvent) => {
    // The button may have been released outside the window
    if (!(event.buttons & 1)) return release(event);
    showCursorOn(event.target as HTMLElement);
    if (doScroll) {
      const scroller = element instanceof Document ? window : element;
      scroller.scrollBy(last.clientX - event.clientX, last.clientY - event.clientY);
    } else if (element instanceof HTMLElement) {
      const target = new Point(
        origin.x + event.clientX - start.clientX,
        origin.y + event.clientY - start.clientY,
      );
      moveWithin(element, handle, target, dragRegionSelector);
    }
    last = event;
    if (preventDefault) swallow(event);
  };

  document.addEventListener('mousemove', move, { signal: drag.signal });
  document.addEventListener('mouseup', release, { signal: drag.signal });
}

/** Moves an element to a document offset, as far as its region allows. Positions inside the page are zoomed. */
function moveWithin(element: HTMLElement, handle: HTMLElement, offset: Point, regionSelector?: string): void {
  const zoom = SorvikUtils.getZoomState().zoomLevel;
  const region = dragRegion(regionSelector, zoom);
  const left = Math.max(offset.x / zoom, region.x);
  const top = Math.max(offset.y / zoom, region.y);
  element.style.left = `${Math.min(left, region.x + region.width - handle.offsetWidth)}px`;
  element.style.top = `${Math.min(top, region.y + region.height - handle.offsetHeight)}px`;
}

function dragRegion(selector: string | undefined, zoom: number): Rectangle {
  const region = selector ? document.querySelector<HTMLElement>(selector) : null;
  if (!region) {
    const { clientWidth, clientHeight } = document.documentElement;
    return new Rectangle(scrollX / zoom, scrollY / zoom, clientWidth / zoom, clientHeight / zoom);
  }
  const { x, y } = documentOffset(region);
  return new Rectangle(x / zoom, y / zoom, region.offsetWidth + 1, region.offsetHeight + 1);
}

function documentOffset(element: HTMLElement): Point {
  const { left, top } = element.getBoundingClientRect();
  return new Point(left + scrollX, top + scrollY);
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
