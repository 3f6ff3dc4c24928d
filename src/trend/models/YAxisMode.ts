/** The numbers are stored with a configuration. */
export const YAxisMode = {
  /** One value axis for each trace. */
  Multi: 0,
  /** One value axis for all. */
  Single: 1,
  /** One value axis for each trace, and a horizontal band of the plot. */
  Stacked: 2,
} as const;
export type YAxisMode = (typeof YAxisMode)[keyof typeof YAxisMode];
