import type { StationPage } from '#core/utils/SorvikUtils.ts';

/** The elements that the station puts into each of its pages, by id. */
export function addStationPageElements(document: Document = globalThis.document): {
  page: StationPage;
  background: HTMLElement;
  popups: HTMLElement;
} {
  const add = (id: string) => {
    const element = document.createElement('div');
    element.id = id;
    return document.body.appendChild(element);
  };
  return { page: attachStation(add('Page')), background: add('Background'), popups: add('NVQPopupBehavior') };
}

/** Lets listeners attach to the station's events of an element, whose names they may write in any letter case. */
export function attachStation(element: HTMLElement): StationPage {
  return Object.assign(element, {
    attachEvent: (name: string, listener: (event: Event) => void) =>
      element.addEventListener(name.toLowerCase(), listener),
    detachEvent: (name: string, listener: (event: Event) => void) =>
      element.removeEventListener(name.toLowerCase(), listener),
    UpdateSelectionContext() {},
  }) as unknown as StationPage;
}

/** Raises one of the station's events on the page. False when the page takes over what the station was about to do. */
export function raiseStationEvent(name: string, detail?: unknown, target: EventTarget = document): boolean {
  return target.dispatchEvent(new CustomEvent(name, { detail, cancelable: true }));
}

/** Raises an event on one of the station's elements, which puts what it has to say into attributes of the event. */
export function raiseStationElementEvent(
  element: EventTarget,
  name: string,
  attributes: Record<string, unknown>,
): void {
  const getAttribute = (attribute: string) => attributes[attribute] ?? null;
  for (const type of new Set([name, name.toLowerCase()])) {
    element.dispatchEvent(
      Object.assign(new CustomEvent(type, { detail: attributes.detail }), { getAttribute }),
    );
  }
}
