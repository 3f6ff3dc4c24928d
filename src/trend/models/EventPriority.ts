/**
 * Ranks events from 1, the most pressing, to 4, the least.
 */
export const EventPriority = { Critical: 1, Urgent: 2, High: 3, Low: 4 } as const;
export type EventPriority = (typeof EventPriority)[keyof typeof EventPriority];
