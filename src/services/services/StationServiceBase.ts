import { map, type Observable } from 'rxjs';
import { Log } from '#services/utils/LoggerUtils.ts';
import type { Fields, MessageType } from '#services/wire/MessageType.ts';
import { GenericSubscriptionServiceBase } from './GenericSubscriptionServiceBase.ts';
import type { MessageBus } from './MessageBus.ts';
import { sendRequest } from './sendRequest.ts';

/** Base of the station's services that have one subscription and requests with one reply. */
export abstract class StationServiceBase<Update> extends GenericSubscriptionServiceBase<Update> {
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

  protected request<Request, Reply>(
    method: string,
    type: MessageType<Request>,
    fields: Fields<Request>,
    decode: (bytes: Uint8Array) => Reply,
  ): Observable<Reply> | null {
    if (this.disposed) return null;
    Log.info(`${this.name}::${method}`);
    return sendRequest(this.lumeo, `${this.serverInterface}::${method}::${method}Request`, type, fields).pipe(
      map((reply) => decode(reply.value)),
    );
  }
}
