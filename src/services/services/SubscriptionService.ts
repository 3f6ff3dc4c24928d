import { map, type Observable, takeUntil, throwError } from 'rxjs';
import type { PointReference } from '#services/entities/PointReference.ts';
import { itemIdOf, Subscription } from '#services/entities/Subscription.ts';
import { log } from '#services/utils/log.ts';
import {
  ItemsFlags,
  type PointParameters,
  SubscribeFunction,
  SubscribeRequest,
  SubscribeResponse,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import type { MessageBus } from './MessageBus.ts';
import { PointSubscriptionServiceBase } from './PointSubscriptionServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

export interface PointSubscriptionOptions {
  /** Milliseconds between two updates; 1000 when absent. */
  period?: number | null;
  includeRange?: boolean;
  includeUnits?: boolean;
  includeAlarmState?: boolean;
}

/** Keeps lists of point parameters subscribed at the server. Once disposed, its operations return null. */
export class SubscriptionService extends PointSubscriptionServiceBase<
  SubscribeResponse,
  Subscription,
  Fields<SubscribeRequest>
> {
  static readonly defaultUpdatePeriod = 1000;
  static readonly keepAliveTimerPeriod = 20_000;

  constructor(lumeo: MessageBus) {
    super('SubscriptionService', lumeo, SubscriptionService.keepAliveTimerPeriod);
  }

  /** Subscribes at once; the values arrive through the subscription's items. */
  createSubscription(points: PointReference[], options: PointSubscriptionOptions): Subscription | null {
    if (!this.subscriptions) return null;
    const list = this.describeList(points, options);
    log.info`SubscriptionService::createSubscription | Creating subscription | ${list.text}`;
    const subscription = new Subscription(points);
    this.open(subscription, list.fields);
    return subscription;
  }

  /** Yields whether the server confirmed. */
  cancelSubscription(subscription: Subscription): Observable<boolean> | null {
    if (!this.subscriptions) return null;
    log.info`SubscriptionService::cancelSubscription | Cancelling subscription | ListId ${subscription.listId}`;
    return this.cancel(subscription);
  }

  cancelSubscriptionByListId(listId: string): Observable<boolean> {
    const subscription = this.findSubscription(listId);
    const cancelled = subscription && this.cancelSubscription(subscription);
    if (cancelled) return cancelled;
    return throwError(() => {
      const text = `SubscriptionService::cancelSubscriptionByListId | Subscription listId ${listId} not found`;
      log.error`${text}`;
      return text;
    });
  }

  /** Yields whether the server confirmed, once for each of its replies. */
  pauseSubscription(subscription: Subscription): Observable<boolean> | null {
    if (!this.subscriptions) return null;
    log.info`SubscriptionService::pauseSubscription | Pausing subscription | ListId ${subscription.listId}`;
    return this.change('pauseSubscription', SubscribeFunction.SUBFUNC_PAUSE, subscription, true).pipe(
      takeUntil(subscription.ended),
    );
  }

  /** Yields whether the server confirmed, once for each of its replies. */
  resumeSubscription(subscription: Subscription): Observable<boolean> | null {
    if (!this.subscriptions) return null;
    log.info`SubscriptionService::resumeSubscription | Resuming subscription | ListId ${subscription.listId}`;
    return this.change('resumeSubscription', SubscribeFunction.SUBFUNC_RESUME, subscription, true).pipe(
      takeUntil(subscription.ended),
    );
  }

  /** Gives a list other parameters: its items start over at once, and new values follow through them. */
  modifySubscription(
    listId: string,
    points: PointReference[],
    options: PointSubscriptionOptions,
  ): Observable<SubscribeResponse> | null {
    if (!this.subscriptions) return null;
    const list = this.describeList(points, options);
    this.findSubscription(listId)?.updateItems(points);
    log.info`SubscriptionService::modifySubscription | Modifying subscription | ListId ${listId} | ${list.text}`;
    return this.request(SubscribeFunction.SUBFUNC_MODIFY, listId, false, list.fields).pipe(
      map((bytes) => this.receive('modifySubscription', bytes)),
    );
  }

  keepAliveSubscription(subscription: Subscription): void {
    const { listId } = subscription;
    log.info`SubscriptionService::onKeepAliveTimer | Keeping alive subscription | ListId ${listId}`;
    this.change('onKeepAliveTimer', SubscribeFunction.SUBFUNC_KEEPALIVE, subscription).subscribe({
      next: () =>
        log.info`SubscriptionService::onKeepAliveTimer | Kept alive subscription | ListId ${listId}`,
      error: (error) =>
        log.error`SubscriptionService::onKeepAliveTimer | Error occured while keeping alive subscription | ListId ${listId} | Error ${error}`,
    });
  }

  protected request(
    subscribeFunction: SubscribeFunction,
    listId: string,
    multiResponse: boolean,
    list?: Fields<SubscribeRequest>,
  ): Observable<Uint8Array> {
    return sendRequest(
      this.lumeo,
      'PointData::SubscribePointData::SubscribeRequest',
      SubscribeRequest,
      { function: subscribeFunction, listId, ...list },
      multiResponse,
    ).pipe(map((reply) => reply.value));
  }

  protected receive(operation: string, bytes: Uint8Array): SubscribeResponse {
    const reply = SubscribeResponse.read(bytes);
    log.debug`SubscriptionService::${operation} | Received response | ListId ${reply.listId} | ItemValues ${reply.itemValues.length} | Function ${reply.function} | Status ${reply.status}`;
    return reply;
  }

  /**
   * The list with this id, which a display may hold as a number. Lists that wait for their first answer share the id 0,
   * which names none of them.
   */
  private findSubscription(listId: string): Subscription | undefined {
    const id = String(listId);
    if (id === Subscription.emptyListId) return undefined;
    return [...(this.subscriptions ?? [])].find((subscription) => subscription.listId === id);
  }

  private describeList(points: PointReference[], options: PointSubscriptionOptions) {
    const fields = {
      listPeriod: options.period ?? SubscriptionService.defaultUpdatePeriod,
      listFlags: ItemsFlags.ITEMFLAG_UNDEFINED,
      items: this.processPointParameters(points, options),
    };
    const text = `ListPeriod ${fields.listPeriod} | ListFlags ${fields.listFlags} | Items ${points.length}`;
    return { fields, text };
  }

  private processPointParameters(
    points: PointReference[],
    { includeRange, includeUnits, includeAlarmState }: PointSubscriptionOptions,
  ): PointParameters[] {
    const itemFlags =
      (includeRange ? ItemsFlags.ITEMFLAG_INC_RANGE : 0) |
      (includeUnits ? ItemsFlags.ITEMFLAG_INC_UNITS : 0) |
      (includeAlarmState ? ItemsFlags.ITEMFLAG_INC_ALARMSTATE : 0);
    return points.map((point) => ({
      pointName: point.pointName,
      parameterName: point.parameterName,
      itemId: itemIdOf(point),
      itemFlags,
    }));
  }
}
