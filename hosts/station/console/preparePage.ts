import type { StationHost } from '#core/interop/StationHost.ts';
import { addStationPageElements, attachStation } from '#hosts/station/pageElements.ts';
import { addListTree } from './ListTree.ts';
import type { Station } from './Station.ts';
import { addShapeProxies } from './shapeProxies.ts';

const POINTER_EVENTS = [
  ...['over', 'enter', 'down', 'move', 'rawupdate', 'up', 'cancel', 'out', 'leave'].map(
    (name) => `pointer${name}`,
  ),
  'gotpointercapture',
  'lostpointercapture',
];

/** Makes a page that begins to load one of the station's, before its own scripts run. */
export function preparePage(page: Window, external: StationHost, station: Station): void {
  const { document } = page;
  Object.defineProperty(page, 'external', { value: external, configurable: true });
  // The station's browser reports pointer events and never delivers them.
  for (const type of POINTER_EVENTS) {
    page.addEventListener(type, (event) => event.stopImmediatePropagation(), true);
  }
  document.addEventListener('readystatechange', () => {
    if (document.readyState === 'interactive') addElements(document, station);
  });
}

/** The station's own elements. A page of display links has declared most of them. */
function addElements(document: Document, station: Station): void {
  const declared = document.getElementById('Page');
  if (declared) attachStation(declared);
  else {
    addStationPageElements(document);
    document.body.append(Object.assign(document.createElement('div'), { id: 'StnEvtReflector' }));
  }
  addShapeProxies(document, station);
  const place = document.querySelector<HTMLElement>('.listTree');
  if (place) addListTree(place, station.server);
}
