import { type MonoTypeOperatorFunction, Observable, takeWhile } from 'rxjs';

/** A subscription gets its id with its first reply: one that was given up before is cancelled when that comes. */
export function cancelLate<Reply>(cancel: (reply: Reply) => void): MonoTypeOperatorFunction<Reply> {
  return (replies) =>
    new Observable((caller) => {
      let isAnswered = false;
      const answers = replies.pipe(takeWhile(() => !caller.closed, true)).subscribe({
        next: (reply) => {
          isAnswered = true;
          if (caller.closed) cancel(reply);
          else caller.next(reply);
        },
        error: (error) => caller.error(error),
        complete: () => caller.complete(),
      });
      return () => {
        if (isAnswered) answers.unsubscribe();
      };
    });
}
