/** In milliseconds: before the second step, and between the later ones. */
const HOLD_DELAY = 500;
const STEP_INTERVAL = 100;

/** Steps when a button is pressed, and goes on while the mouse or a finger holds it. A key takes single steps. */
export function repeatWhileHeld(
  button: HTMLElement,
  step: () => void,
  onRelease: () => void = () => {},
): void {
  const press = (start: MouseEvent | TouchEvent) => {
    if (start instanceof MouseEvent && start.button !== 0) return;
    // A finger would press a second time, as a mouse, and a mouse would begin to select text.
    start.preventDefault();
    const hold = new AbortController();
    let timer: ReturnType<typeof setTimeout>;
    const release = () => {
      clearTimeout(timer);
      hold.abort();
      onRelease();
    };
    const goOn = () => {
      if (!button.isConnected) return release();
      step();
      timer = setTimeout(goOn, STEP_INTERVAL);
    };
    timer = setTimeout(goOn, HOLD_DELAY);
    const options = { capture: true, signal: hold.signal };
    for (const type of ['mouseup', 'touchend', 'touchcancel', 'dragstart']) {
      document.addEventListener(type, release, options);
    }
    // Whoever leaves the window releases the button elsewhere.
    window.addEventListener('blur', release, { signal: hold.signal });
    step();
  };
  button.addEventListener('mousedown', press);
  button.addEventListener('touchstart', press, { passive: false });
  button.addEventListener('click', ({ detail }) => {
    if (detail !== 0) return;
    step();
    onRelease();
  });
}
