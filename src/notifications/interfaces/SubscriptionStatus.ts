export const SubscriptionStatus = {
  Inactive: 0,
  /** Asked for; the server hasn't given it an id yet, so nothing can be changed about it. */
  Requested: 1,
  Active: 2,
} as const;
export type SubscriptionStatus = (typeof SubscriptionStatus)[keyof typeof SubscriptionStatus];
