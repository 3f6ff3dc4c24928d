import { type NotifSubscribeResponse, SubscribeStatusType } from '#services/wire/generated/Notification.js';

export function isAccepted({ status }: NotifSubscribeResponse): boolean {
  return !status || status.status === SubscribeStatusType.NOTIFSUBSTATUS_OK;
}

/** The id that an answer gives its subscription, if any. */
export function subscriptionIdOf({ subscriptionId }: NotifSubscribeResponse): string | undefined {
  return subscriptionId && subscriptionId !== '0' ? subscriptionId : undefined;
}
