/** Which end of an axis, or its middle, an editor stands for. */
export const RangeType = { Min: 0, Max: 1, Center: 2 } as const;
export type RangeType = (typeof RangeType)[keyof typeof RangeType];
