import ko from 'knockout';

/** Hears an event until the bindings of the element end. */
export function listenWhileBound<Kind extends Event>(
  element: Element,
  name: string,
  listener: (event: Kind) => void,
  capture = false,
): void {
  element.addEventListener(name, listener as EventListener, capture);
  ko.utils.domNodeDisposal.addDisposeCallback(element, () =>
    element.removeEventListener(name, listener as EventListener, capture),
  );
}
