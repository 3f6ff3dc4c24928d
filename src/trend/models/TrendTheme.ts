/**
 * Names the theme numbers, as constants and as a type.
 */
export const TrendTheme = { Default: 0, Dark: 1 } as const;
export type TrendTheme = (typeof TrendTheme)[keyof typeof TrendTheme];
