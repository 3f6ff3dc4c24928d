/**
 * Sorts a finished touch into tap, press or neither of them.
 */
export const TouchInteractionKind = { Tap: 0, Press: 1, Other: 2 } as const;
export type TouchInteractionKind = (typeof TouchInteractionKind)[keyof typeof TouchInteractionKind];
