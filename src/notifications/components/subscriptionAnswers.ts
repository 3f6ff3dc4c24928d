import { type MonoTypeOperatorFunction, Observable, take } from 'rxjs';
import type { NotificationOperations } from '#notifications/interfaces/services.ts';
import { ignoreFailure } from '#services/services/ignoreFailure.ts';
import { type NotifSubscribeResponse, SubscribeStatusType } from '#services/wire/generated/Notification.js';

export function isAccepted({ status }: NotifSubscribeResponse): boolean {
  return !status || status.status === SubscribeStatusType.NOTIFSUBSTATUS_OK;
}

/** The id that an answer gives its subscription, if any. */
export function subscriptionIdOf({ subscriptionId }: NotifSubscribeResponse): string | undefined {
  return subscriptionId && subscriptionId !== '0' ? subscriptionId : undefined;
}

/** How long a subscription that was given up may still get its name. One that was lost never gets any. */
const LATE_NAME_MS = 600_000;

/** A subscription that was given up before the server had answered is cancelled once it has a name. */
export function cancelLate(
  service: NotificationOperations,
): MonoTypeOperatorFunction<NotifSubscribeResponse> {
  return (answers) =>
    new Observable((subscriber) => {
      let isSettled = false;
      const stream = answers.subscribe({
        next: (answer) => {
          const id = subscriptionIdOf(answer);
          isSettled ||= id !== undefined || !isAccepted(answer);
          if (!subscriber.closed) return subscriber.next(answer);
          if (isSettled) stream.unsubscribe();
          if (id !== undefined) ignoreFailure(service.deleteNotifSubscription(id).pipe(take(1)));
        },
        error: (error) => subscriber.error(error),
        complete: () => subscriber.complete(),
      });
      return () => {
        if (isSettled) stream.unsubscribe();
        else setTimeout(() => stream.unsubscribe(), LATE_NAME_MS);
      };
    });
}
