import { defer, type MonoTypeOperatorFunction, tap } from 'rxjs';
import { KeepAliveIntervalMs } from '#notifications/interfaces/IConstants.ts';

/** Calls back once when a request stays without an answer. It stays open: a late answer still counts. */
export function reportSilence<Value>(
  report: () => void,
  patienceMs = KeepAliveIntervalMs,
): MonoTypeOperatorFunction<Value> {
  return (answers) =>
    defer(() => {
      const timer = setTimeout(report, patienceMs);
      const stop = () => clearTimeout(timer);
      return answers.pipe(tap({ next: stop, error: stop, complete: stop, unsubscribe: stop }));
    });
}
