import type { SafeArray } from '#core/interop/StationHost.ts';
import { type Any, Capsule } from '#services/wire/generated/Lumeo.js';
import { safeArray, safeArrayItems } from './SafeArrayDouble.ts';

export interface RelayedRequest {
  topic: string;
  payload: Any | null;
  reqno: number;
}

/**
 * The station's relay to the server. Whoever stands behind it gives every reply. Each library of a page has a receiver of
 * its own, and all of them hear every reply.
 */
export class RelayDouble {
  /** What a page has sent, unless somebody takes it at once. */
  readonly requests: RelayedRequest[] = [];
  /** The lowest index of the safe arrays that carry the replies. */
  lowestIndex = 0;

  private lastNumber = 0;
  private readonly receivers: ((message: SafeArray) => void)[] = [];

  constructor(
    private readonly onRequest = (request: RelayedRequest): void => void this.requests.push(request),
  ) {}

  readonly registerRecv = (receive: (message: SafeArray) => void): void => {
    this.receivers.push(receive);
  };

  readonly send = (message: SafeArray): number => {
    const { topic, payload } = Capsule.decode(Uint8Array.from(safeArrayItems(message) as number[]));
    const reqno = ++this.lastNumber;
    this.onRequest({ topic, payload, reqno });
    return reqno;
  };

  /** Answers a request, the latest one if none is named. */
  reply(payload: Any, reqno = this.lastNumber): void {
    this.deliver(Capsule.encode({ reqno: String(reqno), payload }));
  }

  /** Hands the page any bytes. */
  deliver(bytes: Uint8Array): void {
    for (const receive of this.receivers) receive(safeArray([...bytes], this.lowestIndex));
  }
}
