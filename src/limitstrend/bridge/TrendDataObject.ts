import type { RuntimeDataPacket } from '#limitstrend/models/runtimeData.ts';

/*
 * The border between a limits trend and the object that feeds it: in the operator station the station's own, in the
 * equipment displays the application's.
 *
 * 1. The host puts a `TrendDataBinding` on the element, not later than in the task in which that is initialised.
 * 2. The element becomes a `TrendDataReceiver` and, one task later, calls `ResolveDelayedBinding`.
 * 3. The trend data object calls `setTrendData`, then `setPlotData` for every plot as one series. The trend starts.
 * 4. Samples arrive through `dataValue`; the operator's changes go out as requests.
 *
 * On the way dates are OLE automation dates (days since 1899-12-30 00:00 UTC), a bias is UTC minus local time in
 * minutes, truths are 1 and 0, colours have red in the lowest byte and a missing trace id is -1. Flags and kinds are
 * those of `LimitsTrendConstants`.
 */

/** The zoomed part as fractions of the whole window and value range; 0, 1, 0, 1 is not zoomed. */
export type ZoomArguments = [xStart: number, xEnd: number, yStart: number, yEnd: number];

/**
 * What a limits trend asks of the object that feeds it. Nobody reads the results; answers come through the
 * `TrendDataReceiver`, at once or later. A request may stay unanswered: what waits for the answer doesn't happen.
 */
export interface TrendDataObject {
  // Answered with `setTrendData`, upon which the trend asks for the samples that it lacks

  /** Time of the newest sample in the window, its right end; 0 for none. An earlier one pauses the trend. */
  Date: number;
  /** `TrendFlagEnum`. A trend that turns live moves to its newest sample. */
  Flags: number;
  /** A date of -1 is none. */
  ChartRequestCustomTimePeriod(editPosition: number, date: number, bias: number, numSamples: number): unknown;
  /** The period is an index into those that the trend data object offers. */
  ChartRequestChangeTimePeriod(periodId: number, flags: number, date: number, bias: number): unknown;
  /** In milliseconds. */
  ChartRequestChangeSampleInterval(interval: number, flags: number, date: number, bias: number): unknown;

  // Answered through `dataValue`, with the present current values after the history: the trend may have dropped them

  /** Asks for so many samples up to the date, of one plot or, for -1, of all. */
  ChartRequestRuntimeData(traceId: number, numSamples: number, date: number): unknown;

  // Answered with `setPlotData` for the plot

  PlotRequestChangePointName(traceId: number, pointName: string): unknown;
  PlotRequestChangeParamName(traceId: number, paramName: string): unknown;
  PlotRequestChangeColor(traceId: number, color: number): unknown;
  PlotRequestChangeEnabled(traceId: number, enabled: number): unknown;
  /** -1 is the scale that all plots share. */
  PlotRequestChangeRange(traceId: number, low: number, high: number): unknown;

  // Answered with `listQueryReply` of the same kind

  /** `TrendQueryType`; the name is a point's for its parameters and a title for a trend's number. */
  ListQueryForChart(queryType: number, name: string, paramsList: undefined): unknown;

  // Answered with `setTrendData` and the whole series of plots

  ChartRequestServerStateUpdateAndEcho(): unknown;

  // Kept for the trend's configuration, and not answered

  /** `ViewFlagEnum` */
  ViewInfo: number;
  /** `AxisRangeEditingPositionEnum` */
  TimeLocation: number;
  ChartRequestPlotSelected(traceId: number, selected: number): unknown;
  ChartRequestChangePercentMode(percent: number): unknown;
  /** The legend's width and height in percent of the element. */
  ChartRequestSplitterPosition(width: number, height: number): unknown;
  OnZoomLevelChanged(...zoom: ZoomArguments): unknown;
  /** The date is 0 for a live trend. */
  ChartRequestSave(date: number, bias: number, ...zoom: ZoomArguments): unknown;
}

/** The fields of a `TrendDataRecord` in the order in which they cross the border. */
export type TrendDataArguments = [
  trendFlags: number,
  lowTrace: number,
  highTrace: number,
  interval: number,
  numSamples: number,
  /** None before the first sample. */
  firstSampleDate: number | null | undefined,
  periodId: number,
  timeLocation: number,
  currentTrace: number,
  viewFlags: number,
  persistType: number | null | undefined,
  sysDisplayNum: number | null | undefined,
  sysDisplayName: string | null | undefined,
  trendTypeName: string | null | undefined,
  trendType: number,
  /** This list and the next two are host arrays or plain ones. */
  trendTypes: unknown,
  intervals: unknown,
  periods: unknown,
  xZoomStart: number,
  xZoomEnd: number,
  yZoomStart: number,
  yZoomEnd: number,
  securityLevel: number,
  splitterPosX: number | null | undefined,
  splitterPosY: number | null | undefined,
  targetRangePerc: number | null | undefined,
  targetRangeName: string | null | undefined,
];

/** The fields of a `PlotDataRecord` in the order in which they cross the border. */
export type PlotDataArguments = [
  traceId: number,
  traceTypeProt: number,
  traceRef: number | null | undefined,
  traceName: string | null | undefined,
  paramName: string | null | undefined,
  description: string | null | undefined,
  paramUnits: string | null | undefined,
  displayYRangeLow: number | null | undefined,
  displayYRangeHigh: number | null | undefined,
  pointYRangeLow: number | null | undefined,
  pointYRangeHigh: number | null | undefined,
  alarmLimitLow: number | null | undefined,
  alarmLimitHigh: number | null | undefined,
  traceFlags: number,
  color: number | null | undefined,
  enumSet: unknown,
];

/**
 * Samples of several traces at the same times, newest first. The values are those of the first trace, then those of the
 * next; null is a bad value. Alarm words are read for `CurrentValueUpdate` with `ContainsAlarmInformation` only.
 */
export type RuntimeDataArray = readonly [
  /** `RuntimeFlagsEnum` */
  flags: number,
  traceIds: readonly number[],
  lists: readonly [
    /** All dates in milliseconds, then for each its bias in minutes, which is 0 for a date in UTC. */
    datesAndBiases: readonly number[],
    values: readonly unknown[],
    alarms?: readonly number[],
    mostImportantAlarms?: readonly number[],
  ],
];

/** What a limits trend element offers to the object that feeds it, from its initialisation on. */
export interface TrendDataReceiver {
  /** Takes new samples when it is written; the station's own object writes host arrays on every level. */
  dataValue: RuntimeDataArray;
  /** What `dataValue` takes, already decoded. */
  dataValueV2: RuntimeDataPacket;
  setTrendData(...settings: TrendDataArguments): void;
  /** One plot; or the plots of a series one after the other, the first and the last marked as such. */
  setPlotData(...settings: PlotDataArguments): void;
  /**
   * Parameter names are one text separated by "|". Trend titles come as arrays in two packets or more, whose place
   * is a `TrendQueryPacketType`.
   */
  listQueryReply(queryType: number, names: unknown, trendNumber?: number, packetPosition?: number): void;
  localToUTCReply(...reply: unknown[]): void;
}

/** What the host puts on a limits trend element before it is initialised. */
export interface TrendDataBinding {
  Binding: { DataObjects: { Item(index: number): TrendDataObject } };
  /** The element is ready for its settings. */
  ResolveDelayedBinding(): void;
}
