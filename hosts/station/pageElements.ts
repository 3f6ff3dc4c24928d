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
