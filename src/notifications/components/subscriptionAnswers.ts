import { type MonoTypeOperatorFunction, Observable, take } from 'rxjs';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
import { type NotifSubscribeResponse, SubscribeStatusType } from '#services/wire/generated/Notification.js';

/** The mobile app leaves out what is empty. */
export function wholeAnswer(answer: Partial<NotifSubscribeResponse>): NotifSubscribeResponse {
  return {
    status: null,
    subscriptionId: '',
    notifications: [],
    fieldNames: [],
    notifCounts: [],
    view: null,
    ...answer,
  };
}

export function isAccepted({ status }: NotifSubscribeResponse): boolean {
  return !status || status.status === SubscribeStatusType.NOTIFSUBSTATUS_OK;
}

/** The id that an answer gives its subscription, if any. */
export function subscriptionIdOf({ subscriptionId }: NotifSubscribeResponse): string | undefined {
  return subscriptionId && subscriptionId !== '0' ? subscriptionId : undefined;
}

/** A subscription that was given up before the server had named it is cancelled once it has. */
export function cancelLate(
  service: NotificationOperations,
): MonoTypeOperatorFunction<NotifSubscribeResponse> {
  return (answers) =>
    new Observable((subscriber) => {
      let isNamed = false;
      const stream = answers.subscribe({
        next: (answer) => {
          const id = subscriptionIdOf(answer);
          isNamed ||= id !== undefined;
          if (!subscriber.closed) subscriber.next(answer);
          else if (id !== undefined) {
            stream.unsubscribe();
            ignoreFailure(service.deleteNotifSubscription(id).pipe(take(1)));
          }
        },
        error: (error) => subscriber.error(error),
        complete: () => subscriber.complete(),
      });
      return () => {
        if (isNamed) stream.unsubscribe();
      };
    });
}
