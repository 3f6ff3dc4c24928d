/*
 * Turns the positional arguments with which a host hands over trend and plot settings into named
 * records. The field lists give each position its name, so their order is the contract: moving an
 * entry silently puts values under wrong names. `nameFields` pairs names and values, and the two
 * exported functions then replace the fields that need converting.
 */
import { ColorUtils } from '#core/utils/ColorUtils.ts';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { SECOND_IN_MILLISEC } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { PlotDataRecord } from '#limitstrend/models/PlotDataRecord.ts';
import { SafeArrayUtils } from '#limitstrend/models/SafeArrayUtils.ts';
import type { TrendDataRecord } from '#limitstrend/models/TrendDataRecord.ts';
import type { PlotDataArguments, TrendDataArguments } from './TrendDataObject.ts';

/** The settings of a trend in the order in which `setTrendData` takes them. */
export const TREND_DATA_FIELDS = [
  'trendFlags',
  'lowTrace',
  'highTrace',
  'interval',
  'numSamples',
  'firstSampleDate',
  'periodId',
  'timeLocation',
  'currentTrace',
  'viewFlags',
  'persistType',
  'sysDisplayNum',
  'sysDisplayName',
  'trendTypeName',
  'trendType',
  'trendTypes',
  'intervals',
  'periods',
  'xZoomStart',
  'xZoomEnd',
  'yZoomStart',
  'yZoomEnd',
  'securityLevel',
  'splitterPosX',
  'splitterPosY',
  'targetRangePerc',
  'targetRangeName',
] as const satisfies readonly (keyof TrendDataRecord)[];

/** The settings of a plot in the order in which `setPlotData` takes them. */
export const PLOT_DATA_FIELDS = [
  'traceId',
  'traceTypeProt',
  'traceRef',
  'traceName',
  'paramName',
  'description',
  'paramUnits',
  'displayYRangeLow',
  'displayYRangeHigh',
  'pointYRangeLow',
  'pointYRangeHigh',
  'alarmLimitLow',
  'alarmLimitHigh',
  'traceFlags',
  'color',
  'enumSet',
] as const satisfies readonly (keyof PlotDataRecord)[];

/**
 * Expects the arguments in the order of `TREND_DATA_FIELDS`.
 */
export function toTrendDataRecord(args: TrendDataArguments): TrendDataRecord {
  const fields = nameFields<TrendDataRecord>(TREND_DATA_FIELDS, args);
  // A trend data object without a date sends 0 or none.
  const time = DateTimeUtils.variantTimeToJsTime(fields.firstSampleDate || Number.NaN);
  // The raw fields are spread first so that the converted ones below replace them. The date is cut
  // down to a whole second: 1999 ms becomes 1000 ms.
  return {
    ...fields,
    firstSampleDate: Math.floor(time / SECOND_IN_MILLISEC) * SECOND_IN_MILLISEC,
    sysDisplayName: trim(fields.sysDisplayName),
    trendTypeName: trim(fields.trendTypeName),
    trendTypes: SafeArrayUtils.safeArrayToJsArray(fields.trendTypes),
    intervals: SafeArrayUtils.safeArrayToJsArray(fields.intervals),
    periods: SafeArrayUtils.safeArrayToJsArray(fields.periods),
    targetRangeName: trim(fields.targetRangeName),
  };
}

export function toPlotDataRecord(args: PlotDataArguments): PlotDataRecord {
  const fields = nameFields<PlotDataRecord>(PLOT_DATA_FIELDS, args);
  // The spread has to come first here, too, or the untrimmed texts and the numeric colour would
  // win.
  return {
    ...fields,
    traceName: trim(fields.traceName),
    paramName: trim(fields.paramName),
    description: trim(fields.description),
    paramUnits: trim(fields.paramUnits),
    color: ColorUtils.bgrNumToRgbString(fields.color),
  };
}

/** Texts, lists, dates and colours are still as the trend data object gives them. */
function nameFields<Data>(names: readonly (keyof Data)[], values: readonly unknown[]): Data {
  // Values beyond the last name are dropped, and a name without a value gets undefined. The cast
  // hides both from the compiler.
  return Object.fromEntries(names.map((name, index) => [name, values[index]])) as Data;
}

function trim(text: string | null | undefined): string | null {
  // An empty text becomes null, but one of blanks alone becomes an empty text, because the check
  // comes before the trimming.
  return text ? text.trim() : null;
}
