import type { Observable } from 'rxjs';
import type { Any } from '#services/wire/generated/Lumeo.js';

/**
 * The one road of every service to its server. A real bus sends when the stream is subscribed, once for each
 * subscription; the simulated plant answers inside the call, so a caller sets all its state before it calls.
 */
export interface MessageBus {
  /**
   * @param topic service, method and request type, joined by "::"
   * @param multiResponse whether the server goes on answering the same request
   */
  send(topic: string, payload: Any, multiResponse: boolean): Observable<Any>;
}
