import { type MonoTypeOperatorFunction, Observable } from 'rxjs';

/** How long a subscription that was given up may still get its name. One that was lost never gets any. */
const LATE_NAME_MS = 600_000;

/** A subscription that was given up before the server had named it is cancelled once it has a name. */
export function cancelLate<Reply>(
  nameOf: (reply: Reply) => string | undefined,
  cancel: (name: string) => void,
): MonoTypeOperatorFunction<Reply> {
  return (replies) =>
    new Observable((caller) => {
      let name: string | undefined;
      const stream = replies.subscribe({
        next: (reply) => {
          name ??= nameOf(reply);
          if (!caller.closed) return caller.next(reply);
          if (name === undefined) return;
          stream.unsubscribe();
          cancel(name);
        },
        error: (error) => caller.error(error),
        complete: () => caller.complete(),
      });
      return () => {
        if (name !== undefined) stream.unsubscribe();
        else setTimeout(() => stream.unsubscribe(), LATE_NAME_MS);
      };
    });
}
