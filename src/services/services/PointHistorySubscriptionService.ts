import { map, type Observable } from 'rxjs';
import { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import { log } from '#services/utils/log.ts';
import {
  HistorySampleMode,
  type PointHistoryRequest,
  SubscribeFunction,
  SubscribeHistoryRequest,
  SubscribeHistoryResponse,
} from '#services/wire/generated/PointData.js';
import type { Fields } from '#services/wire/MessageType.ts';
import { ignoreFailure } from './ignoreFailure.ts';
import type { MessageBus } from './MessageBus.ts';
import { PointSubscriptionServiceBase } from './PointSubscriptionServiceBase.ts';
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
export class PointHistorySubscriptionService extends PointSubscriptionServiceBase<
  SubscribeHistoryResponse,
  PointHistorySubscription,
  Fields<PointHistoryRequest>
> {
  static readonly keepAliveTimerPeriod = 30_000;

  constructor(lumeo: MessageBus) {
    super('PointHistorySubscriptionService', lumeo, PointHistorySubscriptionService.keepAliveTimerPeriod);
  }

  /** Subscribes at once; the samples arrive through the subscription. */
  createSubscription(
    points: PointReference[],
    options: HistorySubscriptionOptions,
  ): PointHistorySubscription {
    log.info`PointHistorySubscriptionService::createSubscription | Creating subscription`;
    const subscription = new PointHistorySubscription();
    this.open(subscription, {
      pointParams: points.map(({ pointName, parameterName }) => ({ pointName, parameterName })),
      interval: options.sampleInterval,
      sampleMode: options.sampleMode ?? HistorySampleMode.SAMPLE_MODE_SNAPSHOT,
      endDatetime: options.endDate || null,
      sampleSize: options.numSamples || null,
    });
    return subscription;
  }

  /** Yields whether the server confirmed. */
  cancelSubscription(subscription: PointHistorySubscription): Observable<boolean> {
    log.info`PointHistorySubscriptionService::cancelSubscription | Cancelling subscription | SubscribeId ${subscription.subscribeId}`;
    return this.cancel(subscription);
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
    if (subscription.subscribeId === PointHistorySubscription.emptySubscribeId) return;
    log.info`PointHistorySubscriptionService::keepAliveSubscription | Keeping alive subscription | SubscribeId ${subscription.subscribeId}`;
    ignoreFailure(this.change('keepAliveSubscription', SubscribeFunction.SUBFUNC_KEEPALIVE, subscription));
  }

  /** Ends the server's replies alone: the stream of samples stays open. */
  protected override end(subscription: PointHistorySubscription): void {
    subscription.ended.next();
  }

  protected request(
    subscribeFunction: SubscribeFunction,
    subscribeId: string,
    multiResponse: boolean,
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

  protected receive(operation: string, bytes: Uint8Array): SubscribeHistoryResponse {
    const reply = SubscribeHistoryResponse.decode(bytes);
    log.debug`PointHistorySubscriptionService::${operation} | Received response | Status ${reply.status}`;
    return reply;
  }
}
