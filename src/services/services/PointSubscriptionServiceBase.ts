import { defaultIfEmpty, isEmpty, map, type Observable, switchMap, takeUntil, tap } from 'rxjs';
import { PointSubscription } from '#services/entities/PointSubscription.ts';
import type { SubscriptionReply } from '#services/entities/SubscriptionStatus.ts';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import { SubscribeFunction, SubscribeStatus } from '#services/wire/generated/PointData.js';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { outliveCaller } from './outliveCaller.ts';
import { ServiceBase } from './ServiceBase.ts';

/** Base of the services that keep values of points subscribed at the server, with a sign of life in each period. */
export abstract class PointSubscriptionServiceBase<
  Reply extends SubscriptionReply,
  Kept extends PointSubscription<Reply, unknown>,
  Details,
> extends ServiceBase {
  /** In the order in which they were created; null once the service is disposed. */
  protected subscriptions: Set<Kept> | null = new Set();
  private readonly stopKeepAlive: () => void;

  /** @param keepAlivePeriod milliseconds */
  constructor(
    private readonly serviceName: string,
    lumeo: MessageBus,
    keepAlivePeriod: number,
  ) {
    super(lumeo);
    this.stopKeepAlive = repeatSteadily(() => {
      for (const subscription of this.subscriptions ?? []) this.keepAliveSubscription(subscription);
    }, keepAlivePeriod);
  }

  abstract cancelSubscription(subscription: Kept): Observable<boolean> | null;
  abstract keepAliveSubscription(subscription: Kept): void;
  /** @param details what is to be subscribed; only a new or changed subscription has any */
  protected abstract request(
    subscribeFunction: SubscribeFunction,
    id: string,
    multiResponse: boolean,
    details?: Details,
  ): Observable<Uint8Array>;
  protected abstract receive(operation: string, bytes: Uint8Array): Reply;

  /** Cancels what the server has named; the rest it drops by itself, without a sign of life. */
  override dispose(): void {
    this.stopKeepAlive();
    for (const subscription of this.subscriptions ?? []) {
      if (subscription.id === PointSubscription.emptyId) continue;
      ignoreFailure(this.cancelSubscription(subscription));
      subscription.dispose();
    }
    this.subscriptions = null;
  }

  /** Subscribes at once. */
  protected open(subscription: Kept, details: Details): void {
    this.subscriptions?.add(subscription);
    const receive = (bytes: Uint8Array) => {
      // An update that can't be read must not end the updates after it.
      try {
        subscription.processResponse(this.receive('createSubscription', bytes));
      } catch (error) {
        log.error`${this.serviceName}::createSubscription | Unable to read response | Error ${error}`;
      }
    };
    const lose = () => subscription.lose();
    // What the server never names it doesn't keep.
    subscription.named.pipe(isEmpty()).subscribe((isNameless) => {
      if (isNameless) this.subscriptions?.delete(subscription);
    });
    const replies = this.request(SubscribeFunction.SUBFUNC_SUBSCRIBE, subscription.id, true, details);
    ignoreFailure(
      replies.pipe(tap({ next: receive, error: lose, complete: lose }), takeUntil(subscription.ended)),
    );
  }

  /**
   * Yields whether the server confirmed. What it hasn't named yet is cancelled as soon as it has, and what it never will
   * name was nothing to cancel.
   */
  protected cancel(subscription: Kept): Observable<boolean> {
    this.subscriptions?.delete(subscription);
    const end = () => this.end(subscription);
    return subscription.named.pipe(
      switchMap(() => this.change('cancelSubscription', SubscribeFunction.SUBFUNC_CANCEL, subscription)),
      defaultIfEmpty(false),
      tap({ next: end, error: end }),
      outliveCaller,
    );
  }

  /** The server has answered the cancel, or can't. */
  protected end(subscription: Kept): void {
    subscription.dispose();
  }

  /** Yields whether the server confirmed, once for each of its replies. */
  protected change(
    operation: string,
    subscribeFunction: SubscribeFunction,
    subscription: Kept,
    multiResponse = false,
  ): Observable<boolean> {
    const { id } = subscription;
    return this.request(subscribeFunction, id, multiResponse).pipe(
      map((bytes) => {
        const reply = this.receive(operation, bytes);
        // What was asked before the subscription had its id was answered about none; it must not take the id away.
        if (subscription.id === id) subscription.processResponse(reply);
        return reply.status === SubscribeStatus.SUBSTATUS_OK;
      }),
    );
  }
}
