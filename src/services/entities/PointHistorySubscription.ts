import { Observable, ReplaySubject, Subject, type Subscriber } from 'rxjs';
import type { PointHistoryResponse, SubscribeHistoryResponse } from '#services/wire/generated/PointData.js';
import { SubscriptionStatus, statusAfterReply } from './SubscriptionStatus.ts';

/** Histories of a set of point parameters, which the server goes on extending. */
export class PointHistorySubscription {
  /** The id of a subscription that the server hasn't answered yet. */
  static readonly emptySubscribeId = '0';

  /** A 64-bit number, so a text. */
  subscribeId = PointHistorySubscription.emptySubscribeId;
  status: SubscriptionStatus = SubscriptionStatus.Inactive;
  /** The samples as they come. A new subscriber takes over from the earlier one. Null once disposed. */
  itemsObservable: Observable<PointHistoryResponse> | null;
  itemsObserver: Subscriber<PointHistoryResponse> | null = null;
  /** Emits once the subscription has its id; at once when it has it already. */
  readonly named = new ReplaySubject<void>(1);
  /** Emits when the server's samples are no longer needed. */
  readonly ended = new Subject<void>();

  constructor() {
    this.itemsObservable = new Observable((observer) => {
      this.itemsObserver = observer;
      return () => {
        if (this.itemsObserver === observer) this.itemsObserver = null;
      };
    });
  }

  processResponse(reply: SubscribeHistoryResponse): void {
    this.subscribeId = reply.subscribeId;
    if (this.subscribeId !== PointHistorySubscription.emptySubscribeId) this.named.next();
    this.status = statusAfterReply(this.status, reply);
    if (reply.historyResponse) this.itemsObserver?.next(reply.historyResponse);
  }

  dispose(): void {
    this.itemsObservable = null;
    this.itemsObserver?.complete();
    this.itemsObserver = null;
    this.ended.next();
  }
}
