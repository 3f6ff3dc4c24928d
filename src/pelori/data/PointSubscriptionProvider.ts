/*
 * Passes the life of a live subscription on to the page's transport, with a log entry for each
 * step. Creating comes first, because its callback delivers the object that pausing, resuming and
 * cancelling take. No list of subscriptions is kept here, so whoever creates one has to hold on to
 * it and cancel it.
 */
import { log } from '#pelori/page/log.ts';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { Subscription } from '#services/entities/Subscription.ts';
import type { PointSubscriptionOptions } from '#services/services/SubscriptionService.ts';
import { ServerDataProvider } from './ServerDataProvider.ts';
import type { Completion } from './ServerDataProxy.ts';

/**
 * Shared by the steps that act on an existing subscription; they report a yes or no, not a new
 * object.
 */
type Confirmation = Completion<[isConfirmed: boolean]>;

/** Live values of point parameters. */
export class PointSubscriptionProvider {
  /** Completes inside the call. */
  static createPointSubscription(
    points: PointReference[],
    options: PointSubscriptionOptions,
    onCompleteCb?: Completion<[subscription: Subscription]>,
  ): void {
    log.info`PointSubscriptionProvider::createPointSubscription | Point parameters count ${points.length}`;
    // The callback has already run when this returns, so it must not depend on later lines of the
    // caller.
    ServerDataProvider.proxy().createPointSubscription(points, options, onCompleteCb);
  }

  static cancelPointSubscription(pointSubscription: Subscription, onCompleteCb?: Confirmation): void {
    log.info`PointSubscriptionProvider::cancelPointSubscription | ListId ${pointSubscription.listId}`;
    ServerDataProvider.proxy().cancelPointSubscription(pointSubscription, onCompleteCb);
  }

  static pausePointSubscription(pointSubscription: Subscription, onCompleteCb?: Confirmation): void {
    log.info`PointSubscriptionProvider::pausePointSubscription | ListId ${pointSubscription.listId}`;
    ServerDataProvider.proxy().pausePointSubscription(pointSubscription, onCompleteCb);
  }

  static resumePointSubscription(pointSubscription: Subscription, onCompleteCb?: Confirmation): void {
    log.info`PointSubscriptionProvider::resumePointSubscription | ListId ${pointSubscription.listId}`;
    ServerDataProvider.proxy().resumePointSubscription(pointSubscription, onCompleteCb);
  }
}
