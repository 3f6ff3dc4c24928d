import { defaultIfEmpty, map, type Observable, switchMap, take, takeUntil, tap } from 'rxjs';
import { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import { log } from '#services/utils/log.ts';
import { repeatSteadily } from '#services/utils/repeatSteadily.ts';
import {
  HistorySampleMode,
  type PointHistoryRequest,
  SubscribeFunction,
  SubscribeHistoryRequest,
  SubscribeHistoryResponse,
  SubscribeStatus,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { ServiceBase } from './ServiceBase.ts';
import { sendRequest } from './sendRequest.ts';

export interface HistorySubscriptionOptions {
  /** Milliseconds between two samples. */
  sampleInterval: number;
  /** A snapshot when absent. */
  sampleMode?: HistorySampleMode | null;
  /** Seconds since 1970; the server's choice when absent or 0. */
  endDate?: number | null;
  /** The server's choice when absent or 0. */
  numSamples?: number | null;
}

/** Keeps point histories subscribed at the server. */
export class PointHistorySubscriptionService extends ServiceBase {
  static readonly keepAliveTimerPeriod = 30_000;

  private subscriptions: PointHistorySubscription[] | null = [];
  private readonly stopKeepAlive: () => void;

  constructor(lumeo: MessageBus) {
    super(lumeo);
    this.stopKeepAlive = repeatSteadily(() => {
      for (const subscription of this.answeredSubscriptions()) this.keepAliveSubscription(subscription);
    }, PointHistorySubscriptionService.keepAliveTimerPeriod);
  }

  /** Subscribes at once; the samples arrive through the subscription. */
  createSubscription(
    points: PointReference[],
    options: HistorySubscriptionOptions,
  ): PointHistorySubscription {
    log.info`PointHistorySubscriptionService::createSubscription | Creating subscription`;
    const subscription = new PointHistorySubscription();
    this.subscriptions?.push(subscription);
    this.send(SubscribeFunction.SUBFUNC_SUBSCRIBE, subscription, true, {
      pointParams: points.map(({ pointName, parameterName }) => ({ pointName, parameterName })),
      interval: options.sampleInterval,
      sampleMode: options.sampleMode ?? HistorySampleMode.SAMPLE_MODE_SNAPSHOT,
      endDatetime: options.endDate || null,
      sampleSize: options.numSamples || null,
    })
      .pipe(takeUntil(subscription.ended))
      .subscribe({
        next: (bytes) => {
          // An update that can't be read must not end the updates after it.
          try {
            subscription.processResponse(this.receive('createSubscription', bytes));
          } catch (error) {
            log.error`PointHistorySubscriptionService::createSubscription | Unable to read response | Error ${error}`;
          }
        },
        // Nothing more will come, and nobody may take the last samples for live ones.
        error: () => {
          subscription.status = SubscriptionStatus.Inactive;
          subscription.named.complete();
        },
      });
    return subscription;
  }

  /** Yields whether the server confirmed. A subscription without an id is cancelled as soon as it has one. */
  cancelSubscription(subscription: PointHistorySubscription): Observable<boolean> {
    log.info`PointHistorySubscriptionService::cancelSubscription | Cancelling subscription | SubscribeId ${subscription.subscribeId}`;
    return subscription.named.pipe(
      take(1),
      switchMap(() => this.change('cancelSubscription', SubscribeFunction.SUBFUNC_CANCEL, subscription)),
      // Without a subscription there was nothing to cancel.
      defaultIfEmpty(false),
      tap(() => {
        const index = this.subscriptions?.indexOf(subscription) ?? -1;
        if (index >= 0) this.subscriptions?.splice(index, 1);
        subscription.ended.next();
      }),
    );
  }

  /** Yields whether the server confirmed. */
  pauseSubscription(subscription: PointHistorySubscription): Observable<boolean> {
    log.info`PointHistorySubscriptionService::pauseSubscription | Pausing subscription | SubscribeId ${subscription.subscribeId}`;
    return this.change('pauseSubscription', SubscribeFunction.SUBFUNC_PAUSE, subscription);
  }

  /** Yields whether the server confirmed. */
  resumeSubscription(subscription: PointHistorySubscription): Observable<boolean> {
    log.info`PointHistorySubscriptionService::resumeSubscription | Resuming subscription | SubscribeId ${subscription.subscribeId}`;
    return this.change('resumeSubscription', SubscribeFunction.SUBFUNC_RESUME, subscription);
  }

  keepAliveSubscription(subscription: PointHistorySubscription): void {
    log.info`PointHistorySubscriptionService::keepAliveSubscription | Keeping alive subscription | SubscribeId ${subscription.subscribeId}`;
    ignoreFailure(this.change('keepAliveSubscription', SubscribeFunction.SUBFUNC_KEEPALIVE, subscription));
  }

  override dispose(): void {
    this.stopKeepAlive();
    for (const subscription of this.answeredSubscriptions()) {
      ignoreFailure(this.send(SubscribeFunction.SUBFUNC_CANCEL, subscription));
      subscription.dispose();
    }
    this.subscriptions = null;
  }

  private answeredSubscriptions(): PointHistorySubscription[] {
    return (this.subscriptions ?? []).filter(
      ({ subscribeId }) => subscribeId !== PointHistorySubscription.emptySubscribeId,
    );
  }

  /** Yields whether the server confirmed. */
  private change(
    operation: string,
    subscribeFunction: SubscribeFunction,
    subscription: PointHistorySubscription,
  ): Observable<boolean> {
    const { subscribeId } = subscription;
    return this.send(subscribeFunction, subscription).pipe(
      map((bytes) => {
        const reply = this.receive(operation, bytes);
        // What was asked before the subscription had its id was answered about none; it must not take the id away.
        if (subscription.subscribeId === subscribeId) subscription.processResponse(reply);
        return reply.status === SubscribeStatus.SUBSTATUS_OK;
      }),
    );
  }

  private send(
    subscribeFunction: SubscribeFunction,
    { subscribeId }: PointHistorySubscription,
    multiResponse = false,
    historyRequest: Fields<PointHistoryRequest> = {},
  ): Observable<Uint8Array> {
    return sendRequest(
      this.lumeo,
      'PointData::SubscribeHistory::SubscribeHistoryRequest',
      SubscribeHistoryRequest,
      { function: subscribeFunction, historyRequest, subscribeId },
      multiResponse,
    ).pipe(map((reply) => reply.value));
  }

  private receive(operation: string, bytes: Uint8Array): SubscribeHistoryResponse {
    const reply = SubscribeHistoryResponse.decode(bytes);
    log.debug`PointHistorySubscriptionService::${operation} | Received response | Status ${reply.status}`;
    return reply;
  }
}
