import { NEVER, type Observable, startWith } from 'rxjs';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { ProcessedPointValue } from '#services/entities/ProcessedPointValue.ts';
import { Subscription } from '#services/entities/Subscription.ts';
import { SubscriptionStatus } from '#services/entities/SubscriptionStatus.ts';
import type { PointSubscriptionOptions } from '#services/services/SubscriptionService.ts';

/** What is read of a list of live point values. */
export type PointValueList = Pick<
  Subscription,
  'listId' | 'status' | 'items' | 'itemsObservable' | 'itemsObserver'
>;

/**
 * The mobile app has no live values for the notification list. This stands in their place: every list stays empty and
 * inactive, and every change to one succeeds.
 */
export class EquipmentPluginSubscriptionService {
  createSubscription(_pointParams: PointReference[], _options: PointSubscriptionOptions): PointValueList {
    return {
      listId: Subscription.emptyListId,
      status: SubscriptionStatus.Inactive,
      items: [],
      itemsObservable: onceAndOpen<ProcessedPointValue[]>([]),
      itemsObserver: null,
    };
  }

  cancelSubscriptionByListId(_subscriptionListId: string): Observable<boolean> {
    return onceAndOpen(true);
  }

  cancelSubscription(_subscription: PointValueList): Observable<boolean> {
    return onceAndOpen(true);
  }

  pauseSubscription(_subscription: PointValueList): Observable<boolean> {
    return onceAndOpen(true);
  }

  resumeSubscription(_subscription: PointValueList): Observable<boolean> {
    return onceAndOpen(true);
  }

  modifySubscription(
    _listId: string,
    _pointParams: PointReference[],
    _options: PointSubscriptionOptions,
  ): Observable<boolean> {
    return onceAndOpen(true);
  }
}

/** Gives each subscriber the value at once and never ends. */
function onceAndOpen<Value>(value: Value): Observable<Value> {
  return NEVER.pipe(startWith(value));
}
