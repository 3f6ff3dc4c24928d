import type { Observable } from 'rxjs';
import type { PointReference } from '#services/entities/PointReference.ts';
import type { Subscription } from '#services/entities/Subscription.ts';
import type { NotificationServiceBase } from '#services/services/NotificationServiceBase.ts';
import type { PointSubscriptionOptions } from '#services/services/SubscriptionService.ts';

/** Serves notifications, or events, whatever carries its requests. */
export type NotificationOperations = Omit<NotificationServiceBase, 'dispose'>;

export type PointValueList = Pick<Subscription, 'listId' | 'status' | 'itemsObservable'> &
  Partial<Pick<Subscription, 'named'>>;

/** Serves the live values on the cards. A service that is disposed returns null. */
export interface PointValueOperations {
  createSubscription(points: PointReference[], options: PointSubscriptionOptions): PointValueList | null;
  modifySubscription(
    listId: string,
    points: PointReference[],
    options: PointSubscriptionOptions,
  ): Observable<unknown> | null;
  cancelSubscription(list: PointValueList): Observable<boolean> | null;
}
