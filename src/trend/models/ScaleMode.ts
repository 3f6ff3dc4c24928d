export const ScaleMode = {
  /** The chart computes the range from the data on view. */
  Auto: 0,
  /** The range was set. */
  Custom: 1,
} as const;
export type ScaleMode = (typeof ScaleMode)[keyof typeof ScaleMode];
