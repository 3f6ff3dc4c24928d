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
  let release = (_cause: Event) => {};
  const press = (start: MouseEvent | TouchEvent) => {
    const from = placeOf(start);
    // Another finger or button ends what the first one does.
    release(start);
    if (!from) return;
    const isByFinger = !(start instanceof MouseEvent);
    const drag = { target: start.target as Element, isByFinger, clientX: from.clientX, deltaX: 0, deltaY: 0 };
    const end = new AbortController();
    let isDragging = false;
    const unlock = lockFrames();
    drop = () => {
      end.abort();
      unlock();
    };

    release = (cause) => {
      if (end.signal.aborted) return;
      drop();
      if (!isDragging) return;
      swallowClick(cause);
      if (element.isConnected) listener.onDragEnd?.(drag);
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

/** The browser makes a click of the release before it does anything else; what a script clicks is meant. */
function swallowClick(cause: Event): void {
  // Another button, pressed or released, has ended the drag; the main one is still down.
  if (cause instanceof MouseEvent && cause.buttons & 1 && (cause.buttons > 1 || cause.button > 0)) {
    window.addEventListener('mouseup', swallowClick, { capture: true, once: true });
    return;
  }
  const swallow = (event: Event) => {
    if (!event.isTrusted) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('click', swallow, true);
  setTimeout(() => window.removeEventListener('click', swallow, true));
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
