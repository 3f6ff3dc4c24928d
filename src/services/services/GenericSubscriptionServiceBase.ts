import { map, Observable, type Subscriber, take } from 'rxjs';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import type { Any } from '#services/wire/generated/Lumeo.js';
import { cancelLate } from './cancelLate.ts';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';

interface SubscriptionRecord<Reply> {
  requestId: string;
  subscriber: Subscriber<Reply>;
}

/** Base of services whose subscriptions the server names by a request id, which comes with every reply. */
export abstract class GenericSubscriptionServiceBase<Reply> extends ServiceBase {
  private subscriptions: SubscriptionRecord<Reply>[] | null = [];
  private stopKeepAlive: (() => void) | undefined;

  /** @param keepAlivePeriod milliseconds */
  constructor(
    private readonly serviceName: string,
    lumeo: MessageBus,
    private readonly keepAlivePeriod = 5000,
  ) {
    super(lumeo);
    this.startKeepAliveTimer();
  }

  protected abstract decodeReply(payload: Any): Reply;
  protected abstract extractRequestId(reply: Reply): string;
  /** The request leaves when its stream is subscribed. */
  protected abstract sendCancelSubscriptionRequest(requestId: string): Observable<Any> | null;
  /** Yields whether the server still knows the subscription. */
  protected abstract sendKeepAliveSubscriptionRequest(requestId: string): Observable<boolean> | null;

  /** @param replies the stream of a subscribe request with many replies */
  startSubscription(replies: Observable<Any> | null): Observable<Reply> | null {
    if (!replies) {
      log.error`${this.serviceName}::startSubscription | lumeoObservable is null`;
      return null;
    }
    const updates = replies.pipe(
      map((payload) => this.decodeReply(payload)),
      cancelLate(
        (reply) => this.extractRequestId(reply),
        (requestId) => {
          if (!this.getSubscription(requestId)) ignoreFailure(this.cancelSubscription(requestId));
        },
      ),
    );
    return new Observable((subscriber) => {
      let registered = false;
      return updates.subscribe({
        next: (reply) => {
          const requestId = this.extractRequestId(reply);
          subscriber.next(reply);
          if (!registered) this.registerSubscription(requestId, subscriber);
          registered = true;
        },
        error: (error) => subscriber.error(error),
        complete: () => subscriber.complete(),
      });
    });
  }

  /** Ends the subscription here at once; the server hears of it when the returned stream is subscribed. */
  cancelSubscription(requestId: string): Observable<Any> | null {
    this.removeSubscription(requestId);
    return this.sendCancelSubscriptionRequest(requestId)?.pipe(take(1)) ?? null;
  }

  keepAliveSubscription(requestId: string): void {
    // The request allows many replies; listening for more than the one would keep it on the bus for good.
    this.sendKeepAliveSubscriptionRequest(requestId)
      ?.pipe(take(1))
      .subscribe({
        next: (alive) => this.updateSubscriptionKeepAliveStatus(requestId, alive),
        error: (error) => {
          log.info`${this.serviceName}::keepAliveSubscription | onError reached for request ${requestId}, error: ${error}`;
          this.updateSubscriptionKeepAliveStatus(requestId, false);
        },
      });
  }

  /** A display may hold the id as a number. */
  getSubscription(requestId: string): SubscriptionRecord<Reply> | null {
    return this.subscriptions?.find((record) => String(record.requestId) === String(requestId)) ?? null;
  }

  registerSubscription(requestId: string, subscriber: Subscriber<Reply>): void {
    if (!this.subscriptions || this.getSubscription(requestId)) return;
    this.subscriptions.push({ requestId, subscriber });
    log.info`${this.serviceName}::processSubscribeReply | Added subscription ${requestId}`;
    // A caller may leave its stream; nothing else would end its subscription then.
    subscriber.add(() => {
      if (this.getSubscription(requestId)?.subscriber === subscriber) {
        ignoreFailure(this.cancelSubscription(requestId));
      }
    });
  }

  removeSubscription(requestId: string): void {
    this.takeOut(requestId)?.complete();
  }

  updateSubscriptionKeepAliveStatus(requestId: string, alive: boolean): void {
    const text = `${this.serviceName}::updateSubscriptionKeepAliveStatus | subscription ${requestId} keepalive status`;
    if (alive) {
      log.info`${text}: ok}`;
      return;
    }
    log.error`${text}: failed}`;
    this.takeOut(requestId)?.error('keepalive failed');
    this.cancelSubscription(requestId)?.subscribe({
      next: () => log.info`${text}, cancelSubscription completed}`,
      error: (error) => log.error`${text}, cancelSubscription failed with ${error}}`,
    });
  }

  startKeepAliveTimer(): void {
    if (this.stopKeepAlive) return;
    this.stopKeepAlive = repeatSteadily(() => this.onKeepAliveTimer(), this.keepAlivePeriod);
    log.info`${this.serviceName}::startKeepAliveTimer | Started keep aliver timer`;
  }

  onKeepAliveTimer(): void {
    for (const { requestId } of [...(this.subscriptions ?? [])]) {
      this.keepAliveSubscription(requestId);
      log.info`${this.serviceName}::onKeepAliveTimer | Sent keep alive for subscription ${requestId}`;
    }
  }

  /** Cancels every subscription at the server; the service takes no new ones afterwards. */
  disconnect(): void {
    this.stopKeepAlive?.();
    this.stopKeepAlive = undefined;
    for (const { requestId } of [...(this.subscriptions ?? [])]) {
      const text = `${this.serviceName}::disconnect | subscription ${requestId} cancelSubscription`;
      this.cancelSubscription(requestId)?.subscribe({
        next: () => log.info`${text} completed}`,
        error: (error) => log.error`${text} failed with ${error}}`,
      });
    }
    this.subscriptions = null;
  }

  override dispose(): void {
    this.disconnect();
    super.dispose();
  }

  /** Returns who listened, so that the stream ends when the table no longer knows it. */
  private takeOut(requestId: string): Subscriber<Reply> | undefined {
    const record = this.getSubscription(requestId);
    if (!record) return undefined;
    this.subscriptions?.splice(this.subscriptions.indexOf(record), 1);
    log.info`${this.serviceName}::removeSubscription | Removed subscription ${requestId}`;
    return record.subscriber;
  }
}
