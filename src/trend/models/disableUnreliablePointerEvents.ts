import { hostEnvironment } from '#core/interop/StationHost.ts';

const PLAIN_BROWSER = 1;

/**
 * The browser inside the station's hosts reports pointer events that it never delivers. Without their
 * constructors, libraries that test for them fall back on mouse and touch events. Run it before those load.
 */
export function disableUnreliablePointerEvents(): void {
  const environment = hostEnvironment();
  if (environment != null && environment !== PLAIN_BROWSER) {
    Object.assign(globalThis, { PointerEvent: null, MSPointerEvent: null });
  }
}
