import { map, type Observable } from 'rxjs';
import { log } from '#services/utils/log.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { GenericSubscriptionServiceBase } from './GenericSubscriptionServiceBase.ts';
import type { MessageBus } from './MessageBus.ts';
import { sendRequest } from './sendRequest.ts';

/** The functions of a subscribe request; each service's own enumeration numbers them alike. */
const CANCEL = 1;
const KEEPALIVE = 2;

/** Base of the station's services that have one subscription and requests with one reply. */
export abstract class StationServiceBase<
  Update extends { requestId: string },
> extends GenericSubscriptionServiceBase<Update> {
  static readonly keepAliveTimerPeriod = 10_000;
  /** Once it is set, every operation sends and returns nothing. */
  protected disposed = false;

  constructor(
    private readonly name: string,
    private readonly serverInterface: string,
    lumeo: MessageBus,
  ) {
    super(name, lumeo, StationServiceBase.keepAliveTimerPeriod);
  }

  /** The cancel requests leave before the flag is set. */
  override dispose(): void {
    super.dispose();
    this.disposed = true;
  }

  /** A request with the topic of the service's subscription. */
  protected abstract sendSubscription(fields: { function: 1 | 2; requestId: string }): Observable<Any>;
  /** What a keep-alive's reply says; whether that request succeeded is another matter. */
  protected abstract isAlive(payload: Any): boolean;

  protected extractRequestId(update: Update): string {
    return update.requestId;
  }

  protected sendCancelSubscriptionRequest(requestId: string): Observable<Any> | null {
    if (this.disposed) return null;
    log.info`${this.name}::sendCancelSubscriptionRequest | Cancelling subscription | RequestId ${requestId}`;
    return this.sendSubscription({ function: CANCEL, requestId });
  }

  protected sendKeepAliveSubscriptionRequest(requestId: string): Observable<boolean> | null {
    if (this.disposed) return null;
    log.info`${this.name}::sendKeepAliveSubscriptionRequest | Keeping alive subscription | RequestId ${requestId}`;
    return this.sendSubscription({ function: KEEPALIVE, requestId }).pipe(
      map((payload) => this.isAlive(payload)),
    );
  }

  protected request<Request, Reply>(
    method: string,
    type: MessageType<Request>,
    fields: Fields<Request>,
    decode: (bytes: Uint8Array) => Reply,
  ): Observable<Reply> | null {
    if (this.disposed) return null;
    log.info`${this.name}::${method}`;
    return sendRequest(this.lumeo, `${this.serverInterface}::${method}::${method}Request`, type, fields).pipe(
      map((reply) => decode(reply.value)),
    );
  }
}
