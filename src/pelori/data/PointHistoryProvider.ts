/*
 * Hands requests for histories to whichever transport the page uses and logs them on the way. It
 * keeps no state: results reach the caller through the callbacks, and the subscription that
 * creating one delivers is what cancelling takes. The sample modes and value types come from the
 * same transport, so a caller can find out first whether there are histories.
 */
import { log } from '#pelori/page/log.ts';
import type { PointHistorySubscription } from '#services/entities/PointHistorySubscription.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { HistorySubscriptionOptions } from '#services/services/PointHistorySubscriptionService.ts';
import type { HistorySampleMode, PointHistoryResponse } from '#services/wire/generated/PointData.js';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { Completion, ServerDataProxy } from './ServerDataProxy.ts';

/**
 * The proxy may lack its constants. They are taken as present here, and each getter adds
 * `undefined` back for a host without them.
 */
type Constants = NonNullable<ServerDataProxy['constants']>;

/** Histories of point parameters, once or kept current. */
export class PointHistoryProvider {
  // Read when they are needed: the first look at the proxy opens the connection. The mobile host has none.
  static get HistorySampleMode(): Constants['HistorySampleMode'] | undefined {
    return ServerDataProvider.proxy().constants?.HistorySampleMode;
  }

  static get PointValueType(): Constants['PointValueType'] | undefined {
    return ServerDataProvider.proxy().constants?.PointValueType;
  }

  /** Whether the host has histories at all. */
  static get isAvailable(): boolean {
    // Judged by the sample modes alone. Asking is not free of effects, as it can be the first look
    // at the proxy.
    return PointHistoryProvider.HistorySampleMode !== undefined;
  }

  /**
   * @param endDateTime seconds since 1970
   * @param interval milliseconds
   */
  static getPointHistory(
    endDateTime: number,
    numSamples: number,
    interval: number,
    sampleMode: HistorySampleMode,
    points: PointReference[],
    onCompleteCb?: Completion<[history: PointHistoryResponse | null]>,
  ): void {
    log.info`PointHistoryProvider::getPointHistory | end: ${endDateTime} | samples: ${numSamples} | interval: ${interval} | no. params: ${points.length}`;
    // The two times differ in unit: a minute is 60 in `endDateTime` but 60000 in `interval`. The
    // callback has to cope with a null history.
    ServerDataProvider.proxy().getPointHistory(
      endDateTime,
      numSamples,
      interval,
      sampleMode,
      points,
      onCompleteCb,
    );
  }

  /** Completes inside the call. */
  static createPointHistorySubscription(
    points: PointReference[],
    options: HistorySubscriptionOptions,
    onCompleteCb?: Completion<[subscription: PointHistorySubscription]>,
  ): void {
    log.info`PointHistoryProvider::createPointHistorySubscription | no. params: ${points.length} | options: ${options}`;
    // The callback runs before this method returns, so it can't rely on anything the caller sets
    // up after the call. Keep the subscription it receives, as nothing is returned.
    ServerDataProvider.proxy().createPointHistorySubscription(points, options, onCompleteCb);
  }

  static cancelPointHistorySubscription(
    subscription: PointHistorySubscription,
    onCompleteCb?: Completion<[isConfirmed: boolean]>,
  ): void {
    log.info`PointHistoryProvider::cancelPointHistorySubscription | id: ${subscription.subscribeId}`;
    ServerDataProvider.proxy().cancelPointHistorySubscription(subscription, onCompleteCb);
  }
}
