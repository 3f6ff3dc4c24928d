/*
 * The numbers and texts that a limits trend shares with the trend data object feeding it. Applications that play
 * the trend data object take them as one object: `import * as LimitsTrendConstants`.
 */

/**
 * Makes numbers with names an enumeration that also turns a value back into its name, as displays expect of it:
 * `TraceTypeEnum[1]` is "Aim". Listing it gives each name once.
 */
function enumeration<const Members extends Readonly<Record<string, number>>>(members: Members): Members {
  const result = { ...members };
  for (const [name, value] of Object.entries(members)) {
    if (!(value in result)) Object.defineProperty(result, value, { value: name });
  }
  return result;
}

export const TrendTypeEnum = enumeration({
  Unknown: 0,
  SingleBar: 1,
  DualBar: 2,
  TripleBar: 3,
  MultiPlotLine: 4,
  XYPlot: 5,
  Numeric: 6,
  MultirangeLine: 7,
  OtherController1: 8,
  OtherController2: 9,
  Events: 10,
  Comparison: 11,
  LimitTrend: 12,
  Spare1: 13,
  Spare2: 14,
  Spare3: 15,
});
export type TrendTypeEnum = (typeof TrendTypeEnum)[keyof typeof TrendTypeEnum];

/** Where the host keeps the trend's configuration. From `InRangeOnly` on, the station session remembers it too. */
export const TrendPersistTypeEnum = enumeration({
  InTrendTable: 1,
  InGroupTable: 2,
  InCrtTable: 3,
  InRangeOnly: 4,
  InUserTrend: 5,
  InTrendParam: 6,
});
export type TrendPersistTypeEnum = (typeof TrendPersistTypeEnum)[keyof typeof TrendPersistTypeEnum];

export const TrendFlagEnum = enumeration({
  /** Scales and values are in percent of each point's range. */
  Percent: 1,
  /** Samples are averages over the sample interval, not snapshots. */
  Average: 2,
  /** The window follows the newest sample. */
  Realtime: 4,
  /** Every value plot has a scale of its own. */
  Multirange: 8,
  Demand: 16,
  NoEcho: 32,
  Persist: 64,
  Valid: 128,
  ScaleToTargetRange: 256,
  UseAssociatedTrend: 512,
  CurrentPlotSelected: 1024,
  ScaleToVisibleData: 2048,
  ScaleStacked: 4096,
});
export type TrendFlagEnum = (typeof TrendFlagEnum)[keyof typeof TrendFlagEnum];

/** A plot's type word: the trace type in bits 0 to 3 and, for aim and limit lines, the limit type in bits 4 to 7. */
export const TraceTypeProtocolEnum = enumeration({
  Value: 0,
  Aim: 1,
  LimitLow: 2,
  LimitHigh: 3,
  TraceTypeMask: 15,
  TargetLimit: 0,
  StandardLimit: 16,
  AdvancedLimit: 32,
  LimitTypeMask: 240,
  LimitTypeShift: 4,
});
export type TraceTypeProtocolEnum = (typeof TraceTypeProtocolEnum)[keyof typeof TraceTypeProtocolEnum];

export const TraceTypeEnum = enumeration({ Value: 0, Aim: 1, LimitLow: 2, LimitHigh: 3 });
export type TraceTypeEnum = (typeof TraceTypeEnum)[keyof typeof TraceTypeEnum];

export const LimitTypeEnum = enumeration({ Target: 0, Standard: 1, Advanced: 2 });
export type LimitTypeEnum = (typeof LimitTypeEnum)[keyof typeof LimitTypeEnum];

/** The limits shown besides the target range; `Advanced` shows the standard ones too. */
export const ViewLimitsEnum = enumeration({ Standard: 0, Advanced: 1 });
export type ViewLimitsEnum = (typeof ViewLimitsEnum)[keyof typeof ViewLimitsEnum];

/** The plots that arrive together are a series; its first and its last are marked, an only one as both. */
export const TraceFlagEnum = enumeration({
  Enabled: 1,
  Enum: 2,
  LastTrace: 4,
  FirstTrace: 8,
  NoEcho: 32,
  Persist: 64,
  /** The plot exists; one that arrives without this is removed. */
  Valid: 128,
  PointAndParamReadOnly: 256,
});
export type TraceFlagEnum = (typeof TraceFlagEnum)[keyof typeof TraceFlagEnum];

export const ViewFlagEnum = enumeration({
  LineChart: 0,
  BarChart: 1,
  ChartTypeMask: 1,
  LegendVisible: 0,
  LegendHidden: 2,
  LegendVisibilityMask: 2,
  LegendPositionBottom: 0,
  LegendPositionLeft: 16,
  LegendPositionMask: 16,
  TrendWithFullLegend: 0,
  TrendWithNumericHistory: 256,
  TrendWithEvents: 512,
  TrendWithMiniLegend: 768,
  TrendTypeMask: 768,
});
export type ViewFlagEnum = (typeof ViewFlagEnum)[keyof typeof ViewFlagEnum];

/** Flags of a packet of samples. */
export const RuntimeFlagsEnum = enumeration({
  IntermediateDataPacket: 0,
  LastDataPacket: 1,
  ResetTraceData: 2,
  ContainsAlarmInformation: 4,
  CurrentValueUpdate: 64,
  RealTimeUpdate: 128,
});
export type RuntimeFlagsEnum = (typeof RuntimeFlagsEnum)[keyof typeof RuntimeFlagsEnum];

/** Where an axis has its range editors; vertical axes have names of their own for the same numbers. */
export const AxisRangeEditingPositionEnum = enumeration({
  Right: 0,
  Top: 0,
  Left: 1,
  Bottom: 1,
  Centre: 2,
  LeftRight: 3,
  TopBottom: 3,
  Hidden: 4,
});
export type AxisRangeEditingPositionEnum =
  (typeof AxisRangeEditingPositionEnum)[keyof typeof AxisRangeEditingPositionEnum];

export const TrendQueryType = enumeration({
  GroupNames: 0,
  TrendNames: 1,
  ParameterNames: 2,
  GroupNumberForName: 58,
  TrendNumberForName: 59,
});
export type TrendQueryType = (typeof TrendQueryType)[keyof typeof TrendQueryType];

/** The place of a packet in a reply that comes in several. */
export const TrendQueryPacketType = enumeration({ First: 0, Middle: 1, Last: 2 });
export type TrendQueryPacketType = (typeof TrendQueryPacketType)[keyof typeof TrendQueryPacketType];

/** What the host's point browser says that it reports. */
export const PointBrowserIdEnum = enumeration({
  TagName: 6318,
  AreaNumber: 6320,
  FullName: 6321,
  PointNumber: 6322,
});
export type PointBrowserIdEnum = (typeof PointBrowserIdEnum)[keyof typeof PointBrowserIdEnum];

export const PriorityEnum = enumeration({ Journal: 0, Low: 1, High: 2, Urgent: 3, Critical: 4 });
export type PriorityEnum = (typeof PriorityEnum)[keyof typeof PriorityEnum];

/** What is kept of each trace, or twice what a longer window shows. */
export const maxDataSamplesInCache = 10000;

/** Colours for a host without the settings named below. */
export const defaultExceedanceColour = '#90E0E0';
export const defaultLowAlarmColour = '#10b7eb';
export const defaultHighAlarmColour = '#F39C12';
export const defaultUrgentAlarmColour = '#EB252A';
export const defaultCriticalAlarmColour = '#ee00ee';

/** Names of host settings. */
export const exceedanceColourTxt = 'LimitExceedanceColour';
export const lowAlarmColourTxt = 'AlarmColour\\Low';
export const highAlarmColourTxt = 'AlarmColour\\High';
export const urgentAlarmColourTxt = 'AlarmColour\\Urgent';
export const criticalAlarmColourTxt = 'AlarmColour\\Critical';

/** The server's year has 52 weeks, and its month is a twelfth of that. */
export const SERVER_MONTH_IN_SEC = 2620800;
export const SERVER_YEAR_IN_SEC = 31449600;

export const SECOND_IN_MILLISEC = 1000;
export const MINUTE_IN_MILLISEC = 60 * SECOND_IN_MILLISEC;
export const HOUR_IN_MILLISEC = 60 * MINUTE_IN_MILLISEC;
export const DAY_IN_MILLISEC = 24 * HOUR_IN_MILLISEC;
export const WEEK_IN_MILLISEC = 7 * DAY_IN_MILLISEC;
export const MONTH_IN_MILLISEC = SERVER_MONTH_IN_SEC * SECOND_IN_MILLISEC;
export const YEAR_IN_MILLISEC = SERVER_YEAR_IN_SEC * SECOND_IN_MILLISEC;

/** Entries of the station's session dictionary, and the keys within them. */
export const SessionDictionaryTrend = 'LimitsTrendSession';
export const SessionDictionaryTrace = 'LimitsTrendTrace';
export const SessionPeriodId = 'PeriodId';
export const SessionInterval = 'Interval';
export const SessionNumSamples = 'NumSamples';
export const SessionRealTime = 'RealTime';
export const SessionAverageSamples = 'AverageSamples';
export const SessionFirstSampleDate = 'FirstSampleDate';
export const SessionCurrentPlotSelected = 'CurrentPlotSelected';
export const SessionCurrentTrace = 'CurrentTrace';
