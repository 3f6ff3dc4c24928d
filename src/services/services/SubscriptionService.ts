import { defaultIfEmpty, map, type Observable, switchMap, take, takeUntil, tap, throwError } from 'rxjs';
import type { PointReference } from '#services/entities/PointReference.ts';
import { itemIdOf, Subscription } from '#services/entities/Subscription.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import {
  ItemsFlags,
  type PointParameters,
  SubscribeFunction,
  SubscribeRequest,
  SubscribeResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

export interface PointSubscriptionOptions {
  /** Milliseconds between two updates; 1000 when absent. */
  period?: number | null;
  includeRange?: boolean;
  includeUnits?: boolean;
  includeAlarmState?: boolean;
}

/** Keeps lists of point parameters subscribed at the server. Once disposed, its operations return null. */
export class SubscriptionService extends ServiceBase {
  static readonly defaultUpdatePeriod = 1000;
  static readonly keepAliveTimerPeriod = 20_000;

  private subscriptions: Subscription[] | null = [];
  private readonly stopKeepAlive: () => void;

  constructor(lumeo: MessageBus) {
    super(lumeo);
    this.stopKeepAlive = repeatSteadily(
      () => this.onKeepAliveTimer(),
      SubscriptionService.keepAliveTimerPeriod,
    );
  }

  /** Subscribes at once; the values arrive through the subscription's items. */
  createSubscription(points: PointReference[], options: PointSubscriptionOptions): Subscription | null {
    if (!this.subscriptions) return null;
    const list = this.describeList(points, options);
    log.info`SubscriptionService::createSubscription | Creating subscription | ${list.text}`;
    const subscription = new Subscription(points);
    this.subscriptions.push(subscription);
    this.send({ function: SubscribeFunction.SUBFUNC_SUBSCRIBE, ...list.fields }, true)
      .pipe(takeUntil(subscription.ended))
      .subscribe({
        next: (bytes) => {
          // An update that can't be read must not end the updates after it.
          try {
            subscription.processResponse(this.receive('createSubscription', bytes));
          } catch (error) {
            log.error`SubscriptionService::createSubscription | Unable to read response | Error ${error}`;
          }
        },
        // Nothing more will come, and nobody may take the last values for live ones.
        error: () => {
          subscription.status = SubscriptionStatus.Inactive;
          subscription.named.complete();
        },
      });
    return subscription;
  }

  /** Yields whether the server confirmed. A list without an id is cancelled as soon as it has one. */
  cancelSubscription(subscription: Subscription): Observable<boolean> | null {
    if (!this.subscriptions) return null;
    log.info`SubscriptionService::cancelSubscription | Cancelling subscription | ListId ${subscription.listId}`;
    this.removeSubscription(subscription);
    return subscription.named.pipe(
      take(1),
      switchMap(() => this.send({ function: SubscribeFunction.SUBFUNC_CANCEL, listId: subscription.listId })),
      map((bytes) => {
        const reply = this.receive('cancelSubscription', bytes);
        subscription.processResponse(reply);
        subscription.dispose();
        return reply.status === SubscribeStatus.SUBSTATUS_OK;
      }),
      // Without a list there was nothing to cancel.
      defaultIfEmpty(false),
      tap({ error: () => subscription.dispose() }),
    );
  }

  cancelSubscriptionByListId(listId: string): Observable<boolean> {
    const subscription = this.findSubscription(listId);
    const cancelled = subscription && this.cancelSubscription(subscription);
    if (cancelled) return cancelled;
    return throwError(() => {
      const text = `SubscriptionService::cancelSubscriptionByListId | Subscription listId ${listId} not found`;
      log.error`${text}`;
      return new Error(text);
    });
  }

  /** Yields whether the server confirmed, once for each of its replies. */
  pauseSubscription(subscription: Subscription): Observable<boolean> | null {
    if (!this.subscriptions) return null;
    log.info`SubscriptionService::pauseSubscription | Pausing subscription | ListId ${subscription.listId}`;
    return this.change('pauseSubscription', SubscribeFunction.SUBFUNC_PAUSE, subscription);
  }

  /** Yields whether the server confirmed, once for each of its replies. */
  resumeSubscription(subscription: Subscription): Observable<boolean> | null {
    if (!this.subscriptions) return null;
    log.info`SubscriptionService::resumeSubscription | Resuming subscription | ListId ${subscription.listId}`;
    return this.change('resumeSubscription', SubscribeFunction.SUBFUNC_RESUME, subscription);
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
    return this.send({ function: SubscribeFunction.SUBFUNC_MODIFY, listId, ...list.fields }).pipe(
      map((bytes) => this.receive('modifySubscription', bytes)),
    );
  }

  keepAliveSubscription(subscription: Subscription): void {
    const { listId } = subscription;
    log.info`SubscriptionService::onKeepAliveTimer | Keeping alive subscription | ListId ${listId}`;
    this.send({ function: SubscribeFunction.SUBFUNC_KEEPALIVE, listId })
      .pipe(map((bytes) => this.receive('onKeepAliveTimer', bytes)))
      .subscribe({
        next: (reply) => {
          this.applyReply(subscription, listId, reply);
          log.info`SubscriptionService::onKeepAliveTimer | Kept alive subscription | ListId ${listId}`;
        },
        error: (error) =>
          log.error`SubscriptionService::onKeepAliveTimer | Error occured while keeping alive subscription | ListId ${listId} | Error ${error}`,
      });
  }

  override dispose(): void {
    this.stopKeepAlive();
    for (const subscription of [...(this.subscriptions ?? [])]) {
      if (subscription.listId === Subscription.emptyListId) continue;
      ignoreFailure(this.cancelSubscription(subscription));
      subscription.dispose();
    }
    this.subscriptions = null;
  }

  private onKeepAliveTimer(): void {
    for (const subscription of [...(this.subscriptions ?? [])]) this.keepAliveSubscription(subscription);
  }

  /** The list with this id; lists that wait for their first answer share the id 0, which names none of them. */
  private findSubscription(listId: string): Subscription | undefined {
    if (listId === Subscription.emptyListId) return undefined;
    return this.subscriptions?.find((subscription) => subscription.listId === listId);
  }

  private removeSubscription(subscription: Subscription): void {
    const index = this.subscriptions?.indexOf(subscription) ?? -1;
    if (index >= 0) this.subscriptions?.splice(index, 1);
  }

  private change(
    operation: string,
    subscribeFunction: SubscribeFunction,
    subscription: Subscription,
  ): Observable<boolean> {
    const { listId } = subscription;
    return this.send({ function: subscribeFunction, listId }, true).pipe(
      map((bytes) => this.receive(operation, bytes)),
      tap((reply) => this.applyReply(subscription, listId, reply)),
      map((reply) => reply.status === SubscribeStatus.SUBSTATUS_OK),
      takeUntil(subscription.ended),
    );
  }

  /** A request that left before the list had its id got an answer about no list; it must not take the id away. */
  private applyReply(subscription: Subscription, requestedId: string, reply: SubscribeResponse): void {
    if (subscription.listId === requestedId) subscription.processResponse(reply);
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

  private send(fields: Fields<SubscribeRequest>, multiResponse = false): Observable<Uint8Array> {
    return sendRequest(
      this.lumeo,
      'PointData::SubscribePointData::SubscribeRequest',
      SubscribeRequest,
      fields,
      multiResponse,
    ).pipe(map((reply) => reply.value));
  }

  private receive(operation: string, bytes: Uint8Array): SubscribeResponse {
    const reply = SubscribeResponse.read(bytes);
    log.debug`SubscriptionService::${operation} | Received response | ListId ${reply.listId} | ItemValues ${reply.itemValues.length} | Function ${reply.function} | Status ${reply.status}`;
    return reply;
  }
}
