import { type Drag, followDrags } from './followDrags.ts';

/** An element's left top corner, in pixels of the element in which it is positioned. */
export interface Corner {
  left: number;
  top: number;
}

export type DragPhase = 'start' | 'move' | 'stop';

export interface DragTracking {
  /** Where the corner may go. */
  bounds(): { left: number; top: number; right: number; bottom: number };
  /** Finds what inside the element it can be dragged by; everything by default. */
  handle?: string;
  /** Moves the element; a drag that begins comes with its corner as it was. */
  onDrag(phase: DragPhase, corner: Corner): void;
}

/** Tells where the operator drags a positioned element. */
export function trackDrag(element: HTMLElement, { bounds, handle, onDrag }: DragTracking): void {
  let origin: Corner = { left: 0, top: 0 };
  let corner = origin;
  element.style.touchAction = 'none';
  followDrags(element, {
    accepts: ({ target }: Drag) => !handle || target.closest(handle) !== null,
    onDragStart() {
      const style = getComputedStyle(element);
      origin = { left: Number.parseFloat(style.left), top: Number.parseFloat(style.top) };
      onDrag('start', origin);
    },
    onDrag({ deltaX, deltaY }: Drag) {
      const { left, top, right, bottom } = bounds();
      const scale = scaleOf(element.offsetParent);
      corner = {
        left: Math.min(Math.max(origin.left + deltaX * scale, left), right),
        top: Math.min(Math.max(origin.top + deltaY * scale, top), bottom),
      };
      onDrag('move', corner);
    },
    onDragEnd: () => onDrag('stop', corner),
  });
}

/** The page's pixels in one of the screen's, which differ where a part of the page is shown enlarged. */
function scaleOf(parent: Element | null): number {
  const width = parent?.getBoundingClientRect().width;
  return width && parent instanceof HTMLElement ? parent.offsetWidth / width : 1;
}
