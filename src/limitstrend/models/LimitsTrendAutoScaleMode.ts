/** How the traces are scaled once the first full window of data is there. */
export const LimitsTrendAutoScaleMode = {
  None: 0,
  /** Each to its visible data. */
  All: 1,
  /** Each in a strip of its own. */
  Stacked: 2,
  /** Not supported. */
  TargetRange: 3,
} as const;
export type LimitsTrendAutoScaleMode =
  (typeof LimitsTrendAutoScaleMode)[keyof typeof LimitsTrendAutoScaleMode];
