import { SubscribeFunction, SubscribeStatus } from '#services/wire/generated/PointData.js';

/** Whether the server keeps a list of live values; 0 stays the absence of live data. */
export const SubscriptionStatus = { Inactive: 0, Active: 1, Paused: 2 } as const;
export type SubscriptionStatus = (typeof SubscriptionStatus)[keyof typeof SubscriptionStatus];

/** What every reply says about its subscription. */
export interface SubscriptionReply {
  function: SubscribeFunction;
  status: SubscribeStatus;
}

/** The status that a reply leaves a subscription in; most replies leave it as it was. */
export function statusAfterReply(current: SubscriptionStatus, reply: SubscriptionReply): SubscriptionStatus {
  if (reply.status !== SubscribeStatus.SUBSTATUS_OK) {
    return reply.function === SubscribeFunction.SUBFUNC_KEEPALIVE ? SubscriptionStatus.Inactive : current;
  }
  switch (reply.function) {
    case SubscribeFunction.SUBFUNC_SUBSCRIBE:
    case SubscribeFunction.SUBFUNC_RESUME:
      return SubscriptionStatus.Active;
    case SubscribeFunction.SUBFUNC_PAUSE:
      return SubscriptionStatus.Paused;
    case SubscribeFunction.SUBFUNC_CANCEL:
      return SubscriptionStatus.Inactive;
    default:
      return current;
  }
}
