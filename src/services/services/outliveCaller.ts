import { Observable } from 'rxjs';

/** Lets a request go on when its caller gives up: what the page no longer needs must end at the server, too. */
export function outliveCaller<Reply>(request: Observable<Reply>): Observable<Reply> {
  return new Observable((caller) => {
    request.subscribe({
      next: (reply) => caller.next(reply),
      error: (error) => caller.error(error),
      complete: () => caller.complete(),
    });
  });
}
