import { PeloriFunctionalLogger } from './PeloriFunctionalLogger.ts';

const QUIET_MS = 3_600_000;

/** When each place was last heard of, in ms since 1970. */
const heardOf = new Map<string, number>();

/**
 * Logs what fails in a part of the page that goes on without it. The same place may fail for every row and update, so it
 * is logged once an hour.
 */
export function logFault(error: unknown, place: string): void {
  const now = Date.now();
  const last = heardOf.get(place);
  if (last != null && Math.abs(now - last) < QUIET_MS) return;
  heardOf.set(place, now);
  PeloriFunctionalLogger.exception(error, place);
}

/** Runs what must not take its caller along, and tells whether it has succeeded. */
export function attempt(place: string, action: () => void): boolean {
  try {
    action();
    return true;
  } catch (error) {
    logFault(error, place);
    return false;
  }
}
