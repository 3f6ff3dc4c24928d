/*
 * Turns the state of a limits trend into property writes and method calls on a host object, and
 * reports whether each got through. A request method converts its arguments to the host's terms,
 * such as variant times, minutes of time zone offset and 0 or 1 for booleans, then hands them to
 * `call` or `write`. Those two trace the request and pass it to `attempt`, which looks up the
 * target and catches what goes wrong. Flags and zoom are read from the data model at the moment of
 * the request, so the model must be changed before the matching request is fired.
 */
import { ColorUtils } from '#core/utils/ColorUtils.ts';
import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { TrendFlagEnum, ViewFlagEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { LimitsTrendAutoScaleMode } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { describeFailure } from './describeFailure.ts';
import type { TrendDataObject } from './TrendDataObject.ts';

/**
 * Maps each key to itself if its member is a function and to `never` otherwise; indexing with all
 * keys then leaves a union of the method names. The `never[]` parameters let a function with any
 * parameter list match.
 */
type Method = {
  [Name in keyof TrendDataObject]: TrendDataObject[Name] extends (...args: never[]) => unknown ? Name : never;
}[keyof TrendDataObject];
/**
 * `write` assigns a number through this union, so a non-method member that can't hold a number
 * would stop that assignment from compiling.
 */
type Property = Exclude<keyof TrendDataObject, Method>;

/** The zoomed part as fractions of the whole time window and value range. */
export interface ZoomFractions {
  xStartPerc: number;
  xEndPerc: number;
  yStartPerc: number;
  yEndPerc: number;
}

/**
 * An auto scale mode without an entry here adds no flag, because `getTrendFlags` falls back to 0
 * for it.
 */
const AUTO_SCALE_FLAGS: Readonly<Record<number, number>> = {
  [LimitsTrendAutoScaleMode.All]: TrendFlagEnum.ScaleToVisibleData,
  [LimitsTrendAutoScaleMode.Stacked]: TrendFlagEnum.ScaleStacked,
  [LimitsTrendAutoScaleMode.TargetRange]: TrendFlagEnum.ScaleToTargetRange,
};

/**
 * What a limits trend can ask of its trend data object, in that object's words. Each request returns whether it got
 * through; a failure is logged. Dates are in milliseconds.
 */
export class TrendDataObjectRequests {
  /**
   * Reads the constructor's `logger` parameter property, which therefore has to be assigned before
   * this initializer runs.
   */
  private readonly log = trendLog(this.logger);

  constructor(
    private readonly dataModel: LimitsTrendDataModel,
    private readonly findTrendDataObject: () => TrendDataObject | null,
    private readonly logger: LimitsTrendLogger,
  ) {}

  /**
   * A missing date is written as 0, which `toTrendDataRecord` also reads as no date when it comes
   * the other way.
   */
  fireRightDateTimeChanged(date: number | null): boolean {
    return this.write('firstSampleDateTime', 'Date', toOleDate(date));
  }

  fireTrendFlagsChanged(): boolean {
    return this.write('fireTrendFlagsChanged', 'Flags', this.getTrendFlags());
  }

  fireViewFlagsChanged(): boolean {
    return this.write('fireViewFlagsChanged', 'ViewInfo', this.getViewFlags());
  }

  fireTimePickerPositionChanged(position: number): boolean {
    return this.write('fireTimePickerPositionChanged', 'TimeLocation', position);
  }

  /**
   * The host takes 1 for selected and 0 for not selected; the log keeps the boolean.
   */
  fireSelectedTraceChanged(traceId: number, selected: boolean): boolean {
    const details = ` CurrentTraceId: ${traceId}, selected: ${selected}`;
    const args: [number, number] = [traceId, toServerBoolean(selected)];
    return this.call('fireSelectedTraceChanged', 'ChartRequestPlotSelected', args, details);
  }

  fireZoomLevelChanged(): boolean {
    return this.call('fireZoomLevelChanged', 'OnZoomLevelChanged', zoomArguments(this.getZoomPerc()));
  }

  fireSplitterPositionChanged(width: number, height: number): boolean {
    return this.call('fireSplitterPositionChanged', 'ChartRequestSplitterPosition', [width, height]);
  }

  fireUnitsModeChanged(): boolean {
    const percent = toServerBoolean(this.dataModel.unitsInPercentage);
    return this.call('fireUnitsModeChanged', 'ChartRequestChangePercentMode', [percent]);
  }

  fireRequestCustomTimePeriod(position: number, date: number | null, numSamples: number): boolean {
    // Here a missing date goes out as -1, unlike the other requests, which send 0 for it. The bias
    // beside it is still 0.
    const oleDate = date == null ? -1 : toOleDate(date);
    return this.call('fireRequestCustomTimePeriod', 'ChartRequestCustomTimePeriod', [
      position,
      oleDate,
      biasOf(date),
      numSamples,
    ]);
  }

  fireRequestChangeTimePeriod(periodId: number, date: number | null, trendFlags?: number): boolean {
    // Only a missing argument falls back to the model's flags. An explicit 0 is sent as 0, since
    // `??` doesn't replace it.
    const flags = trendFlags ?? this.getTrendFlags();
    return this.call('fireRequestChangeTimePeriod', 'ChartRequestChangeTimePeriod', [
      periodId,
      flags,
      toOleDate(date),
      biasOf(date),
    ]);
  }

  fireRequestChangeSampleInterval(interval: number, date: number | null, trendFlags?: number): boolean {
    const flags = trendFlags ?? this.getTrendFlags();
    // The flags are resolved first so that the log names the same value that is sent, whether it
    // came from the caller or from the model.
    const flagText = this.logger.flagsToString(flags, TrendFlagEnum);
    return this.call(
      'fireRequestChangeSampleInterval',
      'ChartRequestChangeSampleInterval',
      [interval, flags, toOleDate(date), biasOf(date)],
      ` sampleInterval=${interval}, flags=${flagText}, firstSampleDateTime=${dateText(date)}`,
    );
  }

  /** Asks for the history of one plot, or of all without a trace id. */
  fireRequestRuntimeData(traceId: number | null, date: number | null, numSamples: number): boolean {
    // A missing trace id becomes -1, because 0 is a valid id and has to stay distinguishable; `??`
    // keeps it. A null id with 180 samples and no date is sent as -1, 180, 0.
    return this.call(
      'fireRequestRuntimeData',
      'ChartRequestRuntimeData',
      [traceId ?? -1, numSamples, toOleDate(date)],
      ` traceId: ${traceId}, rightDate: ${dateText(date)}, numSamples: ${numSamples}`,
    );
  }

  firePlotRequestChangePointName(traceId: number, pointName: string | null): boolean {
    const details = ` traceId: ${traceId}, pointName: ${pointName}`;
    // A null name is sent as an empty text, while the log still shows null.
    const args: [number, string] = [traceId, pointName ?? ''];
    return this.call('firePlotRequestChangePointName', 'PlotRequestChangePointName', args, details);
  }

  firePlotRequestChangeParamName(traceId: number, paramName: string | null): boolean {
    const details = ` traceId: ${traceId}, paramName: ${paramName}`;
    const args: [number, string] = [traceId, paramName ?? ''];
    return this.call('firePlotRequestChangeParamName', 'PlotRequestChangeParamName', args, details);
  }

  firePlotRequestChangeColor(traceId: number, color: string): boolean {
    const operation = 'firePlotRequestChangeColor';
    let bgr: number;
    // The conversion has its own `try` because it runs before `call` and so outside the protection
    // of `attempt`. If it fails, the host isn't touched and the caller gets false, as with other
    // failed requests.
    try {
      bgr = ColorUtils.stringToBgrNum(color);
    } catch (error) {
      this.log.error`LimitsTrendDataObjectHelper::${operation} .. ${error}`;
      return false;
    }
    // The hexadecimal text isn't padded: a colour number of 255 is logged as 0xff.
    const details = ` traceId: ${traceId}, color: ${color}(0x${bgr.toString(16)})`;
    return this.call(operation, 'PlotRequestChangeColor', [traceId, bgr], details);
  }

  firePlotRequestChangeEnabled(traceId: number, enabled: boolean): boolean {
    const details = ` traceId: ${traceId}, enabled: ${enabled}`;
    const args: [number, number] = [traceId, toServerBoolean(enabled)];
    return this.call('firePlotRequestChangeEnabled', 'PlotRequestChangeEnabled', args, details);
  }

  /** Tells the range of a plot's scale or, without a trace id, of the one that all plots share. */
  firePlotRequestChangeRange(traceId: number | null, [low, high]: [number, number]): boolean {
    const details = ` traceId: ${traceId}, range: ${low},${high}`;
    const args: [number, number, number] = [traceId ?? -1, low, high];
    return this.call('firePlotRequestChangeRange', 'PlotRequestChangeRange', args, details);
  }

  /** The trace id is only for the log. */
  fireTrendListQuery(traceId: number | null, queryType: number, name: string | null): boolean {
    const details = ` traceId: ${traceId}, queryType: ${queryType}, name: ${name}`;
    // The tuple has three entries, so the host method receives three arguments, the last being
    // undefined, and not just two.
    const args: [number, string, undefined] = [queryType, name ?? '', undefined];
    return this.call('fireTrendListQuery', 'ListQueryForChart', args, details);
  }

  fireRequestSave(date: number | null): boolean {
    // The order is fixed by the host method: date, bias, then the four zoom fractions from x start
    // to y end.
    return this.call('fireRequestSave', 'ChartRequestSave', [
      toOleDate(date),
      biasOf(date),
      ...zoomArguments(this.getZoomPerc()),
    ]);
  }

  fireRequestServerStateUpdateAndEcho(): boolean {
    return this.call('fireRequestServerStateUpdateAndEcho', 'ChartRequestServerStateUpdateAndEcho', []);
  }

  /** `TrendFlagEnum` */
  getTrendFlags(): number {
    const {
      limitsTrendTimeData: timeData,
      limitsTrendTraces: traces,
      unitsInPercentage,
      multiScale,
    } = this.dataModel;
    // Each condition contributes its flag or 0, and the parts are joined bit by bit. The auto
    // scale mode adds at most one table entry. This value also serves as the default for the
    // period and interval requests.
    const flags =
      (timeData.realtime ? TrendFlagEnum.Realtime : 0) |
      (timeData.areSamplesAveraged() ? TrendFlagEnum.Average : 0) |
      (unitsInPercentage ? TrendFlagEnum.Percent : 0) |
      (multiScale ? TrendFlagEnum.Multirange : 0) |
      (traces.anyTraceSelected ? TrendFlagEnum.CurrentPlotSelected : 0) |
      (AUTO_SCALE_FLAGS[traces.autoScaleByDefault] ?? 0);
    const text = this.logger.flagsToString(flags, TrendFlagEnum);
    this.warn(`getTrendFlags .. returning ${text}`);
    return flags;
  }

  /** `ViewFlagEnum` */
  getViewFlags(): number {
    const { visible, dockPosition } = this.dataModel.limitsLegend;
    const isLeft = dockPosition === TrendConstants.LegendPosition.left;
    // One flag of each pair is set, so hidden and bottom are stated outright and not implied by a
    // missing bit. A dock position other than left counts as bottom.
    const flags =
      (visible ? ViewFlagEnum.LegendVisible : ViewFlagEnum.LegendHidden) |
      (isLeft ? ViewFlagEnum.LegendPositionLeft : ViewFlagEnum.LegendPositionBottom);
    this.warn(`getViewFlags .. returning 0x${flags.toString(16)}`);
    return flags;
  }

  getZoomPerc(): ZoomFractions {
    const { limitsTrendTraces: traces, limitsTrendTimeData: timeData, trazel, multiScale } = this.dataModel;
    // With several scales, the first visible trace stands for all of them. If no trace is visible
    // there is no axis, and the y part below is reported as not zoomed.
    const axis = multiScale ? traces.firstVisible?.yAxisInfo : traces.singleYAxisInfo;
    // An axis that isn't zoomed gives exactly 0 and 1 without a calculation, so rounding can't
    // make an untouched window look zoomed.
    const [xStartPerc, xEndPerc] = trazel?.isZoomed('x')
      ? fractionsOf(timeData.zoomedDateWindow, timeData.dateWindow)
      : [0, 1];
    const [yStartPerc, yEndPerc] =
      axis && trazel?.isZoomed('y')
        ? fractionsOf(axis.getCurrentVisibleRange(), axis.getDefaultVisibleRange())
        : [0, 1];
    const fractions = { xStartPerc, xEndPerc, yStartPerc, yEndPerc };
    this.warn(`getZoomPerc .. returning ${JSON.stringify(fractions)}`);
    return fractions;
  }

  /**
   * `Name` ties the arguments to the parameters of the chosen member, so a wrong count or type
   * fails to compile at the request. The cast further down drops that link only for the spread
   * call.
   */
  private call<Name extends Method>(
    operation: string,
    member: Name,
    args: Parameters<TrendDataObject[Name]>,
    details = '',
  ): boolean {
    // Logged before the attempt, so the trace is there even if the call fails. The details follow
    // the full stop directly, which is why callers begin them with a space.
    this.warn(`${operation} .. calling ${member}.${details}`);
    return this.attempt(`${operation} .. failed to call ${member} method`, (target) => {
      // A host object's method must be called on the object itself.
      (target as unknown as Record<Name, (...args: unknown[]) => unknown>)[member](...args);
    });
  }

  private write(operation: string, property: Property, value: number): boolean {
    this.warn(`${operation} .. writing to ${property} property.`);
    return this.attempt(`${operation} .. failed to write to ${property} property`, (target) => {
      target[property] = value;
    });
  }

  /**
   * The one place where requests meet the host. The target is looked up anew for each request and
   * not kept, so a target that appears later is found by the next one. What the host's method
   * returns is dropped: true means only that nothing was thrown.
   */
  private attempt(failure: string, request: (target: TrendDataObject) => void): boolean {
    try {
      const trendDataObject = this.findTrendDataObject();
      // Thrown inside the `try`, so a missing target is logged and answered with false in the same
      // way as a failing call.
      if (!trendDataObject) throw new Error('There is no trend data object');
      request(trendDataObject);
      return true;
    } catch (error) {
      this.log
        .error`LimitsTrendDataObjectHelper::${failure} on the trend data object. Error=${describeFailure(error)}`;
      return false;
    }
  }

  private warn(text: string): void {
    // Ordinary traces go out at warn level too; a request that failed is recognised by its error
    // entry.
    this.log.warn`LimitsTrendDataObjectHelper::${text}`;
  }
}

function toOleDate(date: number | null): number {
  // The check is for null and undefined, so the time 0, the start of 1970, is still converted as a
  // real date.
  return date == null ? 0 : DateTimeUtils.jsTimeToVariantTime(date);
}

/** UTC minus local time at the date, in minutes. */
function biasOf(date: number | null): number {
  // Taken at the date itself and not at the present, so daylight saving time counts as it was
  // then. One hour ahead of UTC gives -60, two hours ahead -120.
  return date == null ? 0 : new Date(date).getTimezoneOffset();
}

function dateText(date: number | null): string {
  return date == null ? 'none' : new Date(date).toISOString();
}

function toServerBoolean(value: boolean): number {
  return value ? 1 : 0;
}

function zoomArguments(zoom: ZoomFractions): [number, number, number, number] {
  return [zoom.xStartPerc, zoom.xEndPerc, zoom.yStartPerc, zoom.yEndPerc];
}

/** An end that can't be told counts as not zoomed. */
function fractionsOf(zoomed: TrendRange, [low, high]: TrendRange): [number, number] {
  // With a whole range of 0 to 400, a zoomed range of 100 to 300 gives 0.25 and 0.75. A range that
  // runs downwards works as well: from 400 to 0, an end at 300 gives -100 / -400 = 0.25. Equal
  // ends would divide by zero and count as not zoomed. The result isn't clamped, so an end outside
  // the whole range falls outside 0 to 1.
  const fraction = (end: number | null, unzoomed: number) =>
    end == null || low == null || high == null || low === high ? unzoomed : (end - low) / (high - low);
  return [fraction(zoomed[0], 0), fraction(zoomed[1], 1)];
}
