/** The elements that the station puts into each of its pages, by id. */
export function addStationPageElements(): {
  page: HTMLElement;
  background: HTMLElement;
  popups: HTMLElement;
} {
  const add = (id: string) => {
    const element = document.createElement('div');
    element.id = id;
    return document.body.appendChild(element);
  };
  return { page: add('Page'), background: add('Background'), popups: add('NVQPopupBehavior') };
}

/** Raises one of the station's events on the page. */
export function raiseStationEvent(name: string, detail?: unknown, target: EventTarget = document): void {
  target.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Raises an event on one of the station's elements, which puts what it has to say into attributes of the event. */
export function raiseStationElementEvent(
  element: EventTarget,
  name: string,
  attributes: Record<string, unknown>,
): void {
  const getAttribute = (attribute: string) => attributes[attribute] ?? null;
  element.dispatchEvent(Object.assign(new Event(name), { getAttribute }));
}
