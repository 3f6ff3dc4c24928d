import type { Subscriber } from 'rxjs';

/** Work that a timer does for one page: what fails there ends that page's stream, not the server. */
export function failStream<Arguments extends unknown[]>(
  subscriber: Subscriber<unknown>,
  work: (...args: Arguments) => void,
): (...args: Arguments) => void {
  return (...args) => {
    try {
      work(...args);
    } catch (error) {
      subscriber.error(error);
    }
  };
}
