/**
 * Shows at an element that the operator's action still waits for its answer, until the returned function is called. The
 * element is the one that is being pressed, unless another is given.
 */
export function showBusy(element: Element | null = pressedElement()): () => void {
  element?.setAttribute('aria-busy', 'true');
  return () => element?.removeAttribute('aria-busy');
}

/** Whether the keyboard is what presses right now. */
export function isPressedByKeyboard(): boolean {
  const press = currentEvent();
  // A button's click that no pointer made counts no presses.
  return press instanceof KeyboardEvent || (press instanceof MouseEvent && press.detail === 0);
}

function pressedElement(): Element | null {
  const target = currentEvent()?.target;
  return target instanceof Element ? (target.closest('button, a, [tabindex], [role]') ?? target) : null;
}

/**
 * Between a press and the request that it leads to lie commands and the page's bus, which know of no elements. A list
 * that tells of a press with an event of its own names it there.
 */
function currentEvent(): Event | undefined {
  const event: (Event & { press?: Event }) | undefined = window.event;
  return event?.press ?? event;
}
