import { ServerDataProvider } from './ServerDataProvider.ts';

/**
 * When an update that is read now has come at the latest, in ms since 1970. A computer that has slept reads an old one only
 * when it wakes, and may then hear the server again without getting another.
 */
export function arrivalTime(): number {
  const now = Date.now();
  const { lastHeardTime = now } = ServerDataProvider.corvaneServices?.() ?? {};
  return Math.min(now, lastHeardTime);
}
