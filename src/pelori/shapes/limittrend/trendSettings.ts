import { ColorUtils } from '#core/utils/ColorUtils.ts';
import {
  AxisRangeEditingPositionEnum,
  TraceFlagEnum,
  TraceTypeProtocolEnum,
  TrendFlagEnum,
  TrendTypeEnum,
  ViewFlagEnum,
} from '#limitstrend/models/LimitsTrendConstants.ts';
import type { PlotDataRecord } from '#limitstrend/models/PlotDataRecord.ts';
import type { TrendDataRecord } from '#limitstrend/models/TrendDataRecord.ts';
import type { TrendColumn, TrendDefinition } from '#pelori/data/ViewDefinition.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { ConvUtil } from '#pelori/page/ConvUtil.ts';

/** What the trend is told of its settings; dates are still OLE dates. */
export type TrendConfig = Omit<
  TrendDataRecord,
  | 'firstSampleDate'
  | 'persistType'
  | 'sysDisplayNum'
  | 'sysDisplayName'
  | 'trendTypeName'
  | 'trendTypes'
  | 'splitterPosX'
  | 'splitterPosY'
  | 'targetRangePerc'
  | 'targetRangeName'
> & { firstSampleDate: number | null };

/** What the trend is told of a plot, and the names under which the server gives its values. */
export type PlotConfig = Omit<
  PlotDataRecord,
  'color' | 'enumSet' | 'displayYRangeLow' | 'displayYRangeHigh'
> & {
  displayYRangeLow: number;
  displayYRangeHigh: number;
  /** Red is the lowest byte. */
  color: number;
  pointRaw: string;
  paramRaw: string;
};

/** A plot in the scale mode of the trend. */
export type ToldPlot = Omit<PlotConfig, 'displayYRangeLow' | 'displayYRangeHigh'> &
  Pick<PlotDataRecord, 'displayYRangeLow' | 'displayYRangeHigh'>;

/** The offered times between two samples. */
export const INTERVALS: readonly [milliseconds: number, averages: 0 | 1][] = [
  [5000, 0],
  [60_000, 0],
  [360_000, 1],
  [3_600_000, 1],
  [28_800_000, 1],
  [86_400_000, 1],
  [3_600_000, 0],
  [28_800_000, 0],
  [86_400_000, 0],
];

/** The offered lengths of the time window; the first stands for any other. */
export const PERIODS: readonly [label: string, seconds: number][] = [
  ['Custom', 3600],
  ['1 Minute', 60],
  ['5 Minutes', 300],
  ['20 Minutes', 1200],
  ['1 Hour', 3600],
  ['2 Hours', 7200],
  ['4 Hours', 14_400],
  ['8 Hours', 28_800],
  ['12 Hours', 43_200],
  ['1 Day', 86_400],
  ['2 Days', 172_800],
  ['5 Days', 432_000],
  ['1 Week', 604_800],
  ['2 Weeks', 1_209_600],
  ['4 Weeks', 2_419_200],
  ['3 Months', 7_862_400],
  ['6 Months', 15_724_800],
  ['1 Year', 31_449_600],
];

/** The interval and period are still to be set. */
export function convertTrendDefinitionToLimitsTrendConfig(definition: TrendDefinition): TrendConfig {
  const { Realtime, ScaleToVisibleData, Multirange } = TrendFlagEnum;
  const hasOwnScales = definition.rangeMode?.toLowerCase() === Constants.TREND_RANGE_MODE_INDIVIDUAL;
  const [lowTrace, highTrace] = readScale(definition);
  return {
    trendFlags: Realtime | ScaleToVisibleData | (hasOwnScales ? Multirange : 0),
    lowTrace,
    highTrace,
    interval: 0,
    numSamples: 0,
    firstSampleDate: null,
    periodId: 0,
    timeLocation: AxisRangeEditingPositionEnum.Right,
    currentTrace: 0,
    viewFlags: ViewFlagEnum.LegendVisible | ViewFlagEnum.LegendPositionBottom,
    trendType: TrendTypeEnum.LimitTrend,
    intervals: [...INTERVALS.map(([interval]) => interval), ...INTERVALS.map(([, averages]) => averages)],
    periods: [...PERIODS.map(([label]) => label), ...PERIODS.map(([, seconds]) => seconds)],
    xZoomStart: 0,
    xZoomEnd: 1,
    yZoomStart: 0,
    yZoomEnd: 1,
    securityLevel: 0,
  };
}

export function convertColumnDefinitionToLimitsTrendPlotConfig(
  column: TrendColumn,
  index: number,
  { length }: readonly TrendColumn[],
): PlotConfig {
  const [displayYRangeLow, displayYRangeHigh] = readScale(column);
  return {
    traceId: index,
    traceTypeProt: TraceTypeProtocolEnum.Value,
    traceRef: index,
    traceName: stripServerName(column.point ?? ''),
    paramName: column.param ?? null,
    pointRaw: column.pointRaw,
    paramRaw: column.paramRaw,
    description: column.label ?? null,
    paramUnits: column.units ?? null,
    displayYRangeLow,
    displayYRangeHigh,
    pointYRangeLow: 0,
    pointYRangeHigh: 0,
    alarmLimitLow: 0,
    alarmLimitHigh: 0,
    traceFlags: getTraceFlags(index, length),
    color: ColorUtils.hexStringToBGR(column.color),
  };
}

/** Turns a scale from the plot's units into percent of the point's range, or back; null while that isn't known. */
export function convertScale(
  plot: PlotConfig,
  [low, high]: readonly [low: number, high: number],
  toPercent: boolean,
): [low: number, high: number] | null {
  const bottom = plot.pointYRangeLow ?? Number.NaN;
  const percent = ((plot.pointYRangeHigh ?? Number.NaN) - bottom) / 100;
  if (!(percent > 0)) return null;
  const convert = (end: number) => (toPercent ? (end - bottom) / percent : bottom + end * percent);
  return [convert(low), convert(high)];
}

/** One more than there are intervals: both ends of the period have a sample. */
export function numSamplesFromIntervalAndPeriod(interval: number, period: number): number {
  return Math.round(period / interval) + 1;
}

/** The first and the last plot mark the series. */
function getTraceFlags(index: number, count: number): number {
  const { Valid, Enabled, PointAndParamReadOnly, FirstTrace, LastTrace } = TraceFlagEnum;
  const place = (index === 0 ? FirstTrace : 0) | (index === count - 1 ? LastTrace : 0);
  return Valid | Enabled | PointAndParamReadOnly | place;
}

function stripServerName(point: string): string {
  return point.slice(point.lastIndexOf(':') + 1);
}

/** An end that isn't given is no number; the data decide it. So they do for a scale without a span, which shows nothing. */
function readScale({ lowScale, highScale }: TrendDefinition | TrendColumn): [low: number, high: number] {
  const low = ConvUtil.toNumber(lowScale, Number.NaN);
  const high = ConvUtil.toNumber(highScale, Number.NaN);
  return low === high ? [Number.NaN, Number.NaN] : [low, high];
}
