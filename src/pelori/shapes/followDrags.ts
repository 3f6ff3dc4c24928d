/** A press that has moved. */
export interface Drag {
  /** What was pressed. */
  target: Element;
  /** Distance from where the press began, in pixels. */
  deltaX: number;
  deltaY: number;
}

interface DragListener {
  onDragStart?(drag: Drag): void;
  onDrag?(drag: Drag): void;
  onDragEnd?(drag: Drag): void;
}

/** A finger is never quite still while it taps. */
const MIN_DISTANCE_PX = 10;

/** Reports drags that begin on an element, wherever they lead. Gives the function that ends this. */
export function followDrags(element: HTMLElement, listener: DragListener): () => void {
  let endDrag = () => {};
  const onPointerDown = (down: PointerEvent) => {
    if (!down.isPrimary || down.button !== 0) return;
    endDrag();
    const drag = { target: down.target as Element, deltaX: 0, deltaY: 0 };
    const press = new AbortController();
    let isDragging = false;
    endDrag = () => {
      if (isDragging && !press.signal.aborted) listener.onDragEnd?.(drag);
      press.abort();
    };
    const onMove = (event: PointerEvent) => {
      if (event.pointerId !== down.pointerId) return;
      drag.deltaX = event.clientX - down.clientX;
      drag.deltaY = event.clientY - down.clientY;
      if (!isDragging) {
        if (Math.hypot(drag.deltaX, drag.deltaY) < MIN_DISTANCE_PX) return;
        isDragging = true;
        listener.onDragStart?.(drag);
      }
      listener.onDrag?.(drag);
    };
    window.addEventListener('pointermove', onMove, press);
    window.addEventListener('pointerup', endDrag, press);
    // Also when the browser begins to scroll by the finger itself.
    window.addEventListener('pointercancel', endDrag, press);
  };
  // The browser's own way of dragging pictures and links would take the pointer away.
  const onNativeDrag = (event: Event) => event.preventDefault();
  element.addEventListener('pointerdown', onPointerDown);
  element.addEventListener('dragstart', onNativeDrag);
  return () => {
    endDrag();
    element.removeEventListener('pointerdown', onPointerDown);
    element.removeEventListener('dragstart', onNativeDrag);
  };
}
