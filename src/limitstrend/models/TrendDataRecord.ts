/**
 * The trend's settings as the trend data object delivers them. Empty texts are null; words of flags and numbers of
 * enumerations are as `LimitsTrendConstants` names them.
 */
export interface TrendDataRecord {
  /** `TrendFlagEnum` */
  trendFlags: number;
  /** The scale that all plots share unless the trend is `Multirange`. */
  lowTrace: number;
  highTrace: number;
  /** Between two samples, in milliseconds. */
  interval: number;
  /** How many samples the whole window has. */
  numSamples: number;
  /** Time of the newest sample, which is the right end of the window: whole seconds, in milliseconds since 1970. */
  firstSampleDate: number;
  /** Index into `periods`; 0 is the custom period of `interval` × (`numSamples` − 1). */
  periodId: number;
  /** `AxisRangeEditingPositionEnum` */
  timeLocation: number;
  /** Id of the selected plot, if `CurrentPlotSelected` is set. */
  currentTrace: number;
  /** `ViewFlagEnum` */
  viewFlags: number;
  /** `TrendPersistTypeEnum`; a host that keeps no configuration leaves it out. */
  persistType: number | null | undefined;
  sysDisplayNum: number | null | undefined;
  sysDisplayName: string | null;
  trendTypeName: string | null;
  /** `TrendTypeEnum` */
  trendType: number;
  trendTypes: readonly unknown[] | null;
  /** First the intervals in milliseconds, then for each of them 1 if it averages. */
  intervals: readonly unknown[] | null;
  /** First the labels, then for each of them its length in seconds; entry 0 is the custom period. */
  periods: readonly unknown[] | null;
  /** The zoomed part as fractions of the whole window and value range; 0, 1, 0, 1 is not zoomed. */
  xZoomStart: number;
  xZoomEnd: number;
  yZoomStart: number;
  yZoomEnd: number;
  /** The lowest operator security level that may save the trend's configuration. */
  securityLevel: number;
  /** Width of a legend at the left and height of one at the bottom, in percent of the element; 0 or none: as it is. */
  splitterPosX: number | null | undefined;
  splitterPosY: number | null | undefined;
  targetRangePerc: number | null | undefined;
  targetRangeName: string | null;
}
