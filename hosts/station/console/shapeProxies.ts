/*
 * Adds two hidden elements to a page, each of which remembers the latest request bound to it and
 * acts on it when clicked. One opens a popup that polls a parameter's value, the other asks the
 * station for a popup page. A page therefore has to bind first and click afterwards.
 */
import { catchError, exhaustMap, of, take, timeout, timer } from 'rxjs';
import type { ShapeProxy } from '#pelori/elements/ShapeProxyBinding.ts';
import { PointDataService } from '#services/services/PointDataService.ts';
import { Popup } from './Popup.ts';
import type { Station } from './Station.ts';

type Request = Parameters<ShapeProxy['bindTo']>[0];

const READ_INTERVAL_MS = 2000;
const MAX_SILENCE_MS = 10_000;
const NO_VALUE = '---';

/** The station's elements that a page clicks to open the faceplate or the popup of a point. */
export function addShapeProxies(document: Document, station: Station): void {
  addProxy(document, 'shapefaceplateproxy', (request) => openFaceplate(station, request));
  // PopupPageName is read from the element at the click, so the page may set it at any time
  // before.
  addProxy(document, 'shapepopupproxy', ({ point }, { PopupPageName = '' }) =>
    station.openPopup(point, PopupPageName),
  );
}

function addProxy(document: Document, id: string, open: (request: Request, proxy: ShapeProxy) => void): void {
  let request: Request | undefined;
  const proxy: ShapeProxy = Object.assign(document.createElement('div'), {
    id,
    hidden: true,
    accepts: ({ point }: Request) => point !== '',
    bindTo(next: Request, onBound: () => void) {
      request = next;
      // Deferred, so that onBound runs after bindTo has returned, with the request already stored.
      setTimeout(onBound);
    },
  });
  proxy.addEventListener('click', () => request && open(request, proxy));
  document.body.append(proxy);
}

/** The value of a parameter, live; dashes while the server doesn't tell it. */
function openFaceplate({ server }: Station, { point, param }: Request): void {
  const value = Object.assign(document.createElement('output'), { textContent: NO_VALUE });
  const points = new PointDataService(server);
  // The error is caught inside the single read; caught further out, it would end the timer as
  // well. The empty list turns the value back into dashes.
  const read = () =>
    points.readPointData([{ pointName: point, parameterName: param }]).pipe(
      take(1),
      timeout(MAX_SILENCE_MS),
      catchError(() => of([])),
    );
  // exhaustMap drops ticks while a read is pending: if one begun at 0 s stays silent, the ticks at
  // 2, 4, 6 and 8 s are skipped.
  const values = timer(0, READ_INTERVAL_MS)
    .pipe(exhaustMap(read))
    .subscribe(([data]) => value.replaceChildren(String(data?.value ?? NO_VALUE)));
  new Popup(`${point}.${param}`, value, () => values.unsubscribe());
}
