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

/** A press that moves no further is a click. */
const CLICK_DISTANCE = 3;

/**
 * Tells where the operator drags a positioned element with the mouse or a finger. The station's browser reports pointer
 * events but never delivers them, so it listens to those of mouse and touch.
 */
export function trackDrag(element: HTMLElement, { bounds, handle, onDrag }: DragTracking): void {
  const press = (start: MouseEvent | TouchEvent) => {
    const target = start.target as Element;
    const from = pointOf(start);
    if (!from || (handle && !target.closest(handle))) return;

    const style = getComputedStyle(element);
    const origin: Corner = { left: Number.parseFloat(style.left), top: Number.parseFloat(style.top) };
    const drag = new AbortController();
    let corner: Corner | null = null;

    const release = () => {
      drag.abort();
      if (corner && element.isConnected) onDrag('stop', corner);
    };
    const move = (event: MouseEvent | TouchEvent) => {
      const to = pointOf(event);
      // The button was released outside the window, or the element is gone.
      if (!to || !element.isConnected) return release();
      const [x, y] = [to.clientX - from.clientX, to.clientY - from.clientY];
      if (!corner) {
        if (Math.max(Math.abs(x), Math.abs(y)) <= CLICK_DISTANCE) return;
        onDrag('start', origin);
      }
      const { left, top, right, bottom } = bounds();
      const scale = scaleOf(element.offsetParent);
      corner = {
        left: Math.min(Math.max(origin.left + x * scale, left), right),
        top: Math.min(Math.max(origin.top + y * scale, top), bottom),
      };
      onDrag('move', corner);
    };

    const { signal } = drag;
    if (start instanceof MouseEvent) {
      document.addEventListener('mousemove', move, { signal });
      document.addEventListener('mouseup', release, { signal });
    } else {
      // A finger's events go to where it came down.
      start.target?.addEventListener('touchmove', move as EventListener, { signal, passive: true });
      for (const end of ['touchend', 'touchcancel']) start.target?.addEventListener(end, release, { signal });
    }
  };
  element.style.touchAction = 'none';
  element.addEventListener('mousedown', press);
  element.addEventListener('touchstart', press, { passive: true });
}

/** Null unless the main button is held or one finger is down on the element. */
function pointOf(event: MouseEvent | TouchEvent): { clientX: number; clientY: number } | null {
  if (event instanceof MouseEvent) return event.buttons === 1 ? event : null;
  return event.targetTouches.length === 1 ? (event.targetTouches[0] ?? null) : null;
}

/** The page's pixels in one of the screen's, which differ where a part of the page is shown enlarged. */
function scaleOf(parent: Element | null): number {
  const width = parent?.getBoundingClientRect().width;
  return width && parent instanceof HTMLElement ? parent.offsetWidth / width : 1;
}
