import type { Observable, Subscription } from 'rxjs';

/** Sends a request whose outcome nobody needs; without a handler its failure would become an error of the page. */
export function ignoreFailure(request: Observable<unknown> | null | undefined): Subscription | undefined {
  return request?.subscribe({ error: () => {} });
}
