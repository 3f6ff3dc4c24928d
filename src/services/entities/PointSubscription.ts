import { Observable, ReplaySubject, Subject, type Subscriber } from 'rxjs';
import { SubscribeFunction, SubscribeStatus } from '#services/wire/generated/PointData.js';
import { type SubscriptionReply, SubscriptionStatus, statusAfterReply } from './SubscriptionStatus.ts';

/** Values of points that the server goes on sending. Its first reply names the subscription. */
export abstract class PointSubscription<Reply extends SubscriptionReply, Values> {
  /** The id of a subscription that the server hasn't named. */
  static readonly emptyId = '0';

  /** A 64-bit number, so a text. */
  id = PointSubscription.emptyId;
  status: SubscriptionStatus = SubscriptionStatus.Inactive;
  /** What a new subscriber gets at once, if there is such. Null once disposed. */
  items: Values | null = null;
  /** The values as they come. A new subscriber takes over from the earlier one. Null once disposed. */
  itemsObservable: Observable<Values> | null;
  itemsObserver: Subscriber<Values> | null = null;
  /** Emits once the server has named the subscription, also to whoever asks later; ends without when it never will. */
  readonly named = new ReplaySubject<void>(1);
  /** Emits when nobody needs the server's replies any more. */
  readonly ended = new Subject<void>();

  constructor() {
    this.itemsObservable = new Observable((observer) => {
      if (!this.itemsObservable) return observer.complete();
      this.itemsObserver = observer;
      if (this.items) observer.next(this.items);
      return () => {
        if (this.itemsObserver === observer) this.itemsObserver = null;
      };
    });
  }

  protected abstract getId(reply: Reply): string;
  protected abstract takeValues(reply: Reply): void;

  processResponse(reply: Reply): void {
    if (!this.itemsObservable) return;
    // A server's own schema may have shorter ids, which are read as numbers.
    this.id = String(this.getId(reply));
    this.status = statusAfterReply(this.status, reply);
    this.takeValues(reply);
    const isNamed = this.id !== PointSubscription.emptyId;
    if (isNamed) this.named.next();
    if (isNamed || isRefused(reply)) this.named.complete();
  }

  /** The server sends nothing more, and nobody may take the last values for live ones. */
  lose(): void {
    this.status = SubscriptionStatus.Inactive;
    this.named.complete();
  }

  dispose(): void {
    this.items = null;
    this.itemsObservable = null;
    this.itemsObserver?.complete();
    this.itemsObserver = null;
    this.ended.next();
  }
}

function isRefused(reply: SubscriptionReply): boolean {
  return (
    reply.function === SubscribeFunction.SUBFUNC_SUBSCRIBE && reply.status !== SubscribeStatus.SUBSTATUS_OK
  );
}
