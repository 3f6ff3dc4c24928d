/** A press that has moved. Places and distances are in the screen's pixels. */
export interface Drag {
  /** What was pressed. */
  readonly target: Element;
  readonly isByFinger: boolean;
  /** Where it is in the window. */
  clientX: number;
  /** How far it is from where it began. */
  deltaX: number;
  deltaY: number;
  /** It has ended because the button or the finger was lifted, not because something came between. */
  isLetGo: boolean;
}

export interface DragListener {
  /** Whether a press that begins to move is one that the listener follows; every one by default. */
  accepts?(drag: Drag): boolean;
  onDragStart?(drag: Drag): void;
  onDrag?(drag: Drag): void;
  /** Doesn't come when the element has gone. */
  onDragEnd?(drag: Drag): void;
}

/**
 * Reports drags of the mouse or of a finger that begin on an element, wherever they lead. The station's browser reports
 * pointer events but never delivers them, so it listens to those of mouse and touch.
 * @param reach how far a press may wander and still be a click
 * @returns what ends it
 */
export function followDrags(element: HTMLElement, listener: DragListener, reach = 3): () => void {
  let drop = () => {};
  const press = (start: MouseEvent | TouchEvent) => {
    const from = placeOf(start);
    if (!from) return;
    const isByFinger = !(start instanceof MouseEvent);
    const drag: Drag = {
      target: start.target as Element,
      isByFinger,
      clientX: from.clientX,
      deltaX: 0,
      deltaY: 0,
      isLetGo: false,
    };
    const end = new AbortController();
    let isDragging = false;
    const unlock = lockFrames();
    drop = () => {
      end.abort();
      unlock();
    };

    const release = ({ type }: Event) => {
      drop();
      drag.isLetGo = type === 'mouseup' || type === 'touchend';
      if (isDragging && element.isConnected) listener.onDragEnd?.(drag);
    };
    const move = (event: MouseEvent | TouchEvent) => {
      const to = placeOf(event);
      // The button was released outside the window, a second finger came down, or the element is gone.
      if (!to || !element.isConnected) return release(event);
      drag.clientX = to.clientX;
      drag.deltaX = to.clientX - from.clientX;
      drag.deltaY = to.clientY - from.clientY;
      if (!isDragging) {
        if (Math.max(Math.abs(drag.deltaX), Math.abs(drag.deltaY)) <= reach) return;
        if (listener.accepts?.(drag) === false) return drop();
        isDragging = true;
        swallowClick();
        listener.onDragStart?.(drag);
      }
      listener.onDrag?.(drag);
    };

    // A finger's events go to where it came down, also once that is gone.
    const source = isByFinger ? drag.target : window;
    const options = { signal: end.signal, capture: true, passive: true };
    source.addEventListener(isByFinger ? 'touchmove' : 'mousemove', move as EventListener, options);
    for (const type of isByFinger ? ['touchend', 'touchcancel'] : ['mouseup']) {
      source.addEventListener(type, release, options);
    }
    // Another finger or button ends it, wherever that comes down: the end of one drag may change what another measures by.
    for (const type of ['mousedown', 'touchstart']) window.addEventListener(type, release, options);
  };
  const listening = new AbortController();
  const { signal } = listening;
  element.addEventListener('mousedown', press, { signal });
  element.addEventListener('touchstart', press, { signal, passive: true });
  // The browser's own way of dragging pictures and links would take the mouse away.
  element.addEventListener('dragstart', (event) => event.preventDefault(), { signal });
  return () => {
    drop();
    listening.abort();
  };
}

/** Null unless the main button is held or one finger is down on the element. */
function placeOf(event: MouseEvent | TouchEvent): { clientX: number; clientY: number } | null {
  if (event instanceof MouseEvent) return event.buttons === 1 ? event : null;
  return event.targetTouches.length === 1 ? (event.targetTouches[0] ?? null) : null;
}

/** Until the next press, a click is what the browser makes of the drag's end; what a key or a script clicks is meant. */
function swallowClick(): void {
  const next = new AbortController();
  const options = { capture: true, signal: next.signal };
  const swallow = (event: MouseEvent) => {
    if (!event.isTrusted || event.detail === 0) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('click', swallow, options);
  window.addEventListener('mousedown', ({ button }) => button === 0 && next.abort(), options);
  window.addEventListener('touchstart', () => next.abort(), { ...options, passive: true });
}

/** The mouse's events would end in a frame that it crosses. */
function lockFrames(): () => void {
  const frames = [...document.querySelectorAll('iframe')];
  const letThrough = (value: string) => {
    for (const { style } of frames) style.pointerEvents = value;
  };
  letThrough('none');
  return () => letThrough('');
}
