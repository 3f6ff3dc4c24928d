import ko, { type AllBindings, type BindingContext } from 'knockout';
import type { NamedBindingHandler } from './installHandler.ts';

type ClickHandler = (this: unknown, data: unknown, event: Event) => unknown;

interface ClickHandlers {
  single: ClickHandler;
  double: ClickHandler;
}

/** In pixels along either axis; a press that moves further is a drag. */
const CLICK_DISTANCE = 5;
/** In milliseconds, from the first click on. */
const DOUBLE_CLICK_TIME = 200;

/**
 * The built-in click binding, except that a drag which ends over its element is no click. Bound to `{ single, double }`, it
 * tells double clicks from single ones, and the host hears of neither.
 */
export class SorvikClickOvelkoBindingHandler implements NamedBindingHandler {
  readonly name = 'click';
  private readonly bindClick = ko.bindingHandlers.click.init;

  init(
    element: HTMLElement,
    valueAccessor: () => ClickHandler | ClickHandlers | undefined,
    allBindings: AllBindings,
    viewModel: unknown,
    bindingContext: BindingContext,
  ): void {
    const wasDragged = trackPress(element);
    const handleClicks = isPair(valueAccessor())
      ? tellClicksApart(valueAccessor as () => ClickHandlers)
      : null;
    // True leaves the click to the browser.
    const handleClick = (data: unknown, event: Event) => {
      if (wasDragged()) return true;
      if (handleClicks) return handleClicks(data, event);
      const handler = valueAccessor() as ClickHandler | undefined;
      return handler ? handler.call(data, data, event) : true;
    };
    this.bindClick(element, () => handleClick, allBindings, viewModel, bindingContext);
    if (!handleClicks) return;
    element.addEventListener('dblclick', (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
  }
}

function isPair(value: unknown): boolean {
  return typeof value === 'object' && value !== null;
}

/** Tells whether the click under way ends a drag. One from the keyboard has no press and never does. */
function trackPress(element: HTMLElement): () => boolean {
  let isDragged = false;
  element.addEventListener('mousedown', (press) => {
    const drag = new AbortController();
    const { signal } = drag;
    const move = ({ clientX, clientY }: MouseEvent) => {
      const distance = Math.max(Math.abs(clientX - press.clientX), Math.abs(clientY - press.clientY));
      if (distance > CLICK_DISTANCE) isDragged = true;
    };
    const end = () => {
      drag.abort();
      // The click of a release comes first, and needs to know.
      setTimeout(() => {
        isDragged = false;
      });
    };
    isDragged = false;
    document.addEventListener('mousemove', move, { capture: true, signal });
    document.addEventListener(
      'mouseup',
      (release) => {
        move(release);
        end();
      },
      { capture: true, signal },
    );
    // When the browser itself drags selected text, no release comes.
    document.addEventListener(
      'dragstart',
      ({ defaultPrevented }) => {
        if (!defaultPrevented) end();
      },
      { signal },
    );
  });
  return () => isDragged;
}

/** Calls one of the two when the time for a second click is over, with the first one's event. */
function tellClicksApart(handlers: () => ClickHandlers): (data: unknown, event: Event) => void {
  let count = 0;
  return (data, event) => {
    count++;
    if (count > 1) return;
    setTimeout(() => {
      const kind = count > 1 ? 'double' : 'single';
      count = 0;
      handlers()[kind].call(data, data, event);
    }, DOUBLE_CLICK_TIME);
  };
}
