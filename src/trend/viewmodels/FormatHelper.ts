/*
 * Writes numbers and times as localised text and places the ticks that carry them. For a value
 * axis, yAxisTicker gets step and digits from getTicksSpacing, and labelTicks makes the ticks
 * agree on rounding and exponent before each is written. For a time axis, a granularity is picked
 * first and then rules both the calendar times and the wording of their labels. Ranges, configured
 * digits and percentage mode are read from the data model at each call, so a change there counts
 * from the next text on.
 */
import type { Chart } from '#chart/Chart.ts';
import type { AxisOptionLookup, ChartTick } from '#chart/ChartOptions.ts';
import { numericTicker } from '#chart/numericTicker.ts';
import { Granularity, pickGranularity } from '#chart/timeGranularities.ts';
import { calendarTimes } from '#chart/timeTicker.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { escapeMarkup } from '#core/utils/escapeMarkup.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import type { AxisFormatter } from '#trend/models/AxisFormatter.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { formatNumber } from './formatNumber.ts';
import { isTranslated } from './isTranslated.ts';
import { digitsOfTicks, spaceTicks, type TickSpacing, ticksBetween } from './tickSpacing.ts';

type Absent = null | undefined;
type TraceId = number | Absent;

/** Turns the trend's numbers and times into the operator's texts and chooses the ticks of the axes. */
export class FormatHelper implements AxisFormatter {
  /** What shows in place of a number, until the station gives its own words. */
  private readonly texts = { NaN: 'NaN', notApplicable: 'N/A', unknownValue: '?' };

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {
    // The strings arrive later, so texts formatted before then use the defaults. The object is
    // changed in place, and a key without a usable translation keeps its default.
    void _localisation.getLocalisedStrings().then((strings) => {
      for (const key of Object.keys(this.texts) as (keyof typeof this.texts)[]) {
        const text = strings.getStringOrError(key);
        if (isTranslated(text)) this.texts[key] = text;
      }
    });
  }

  // Numbers

  getDigitsAfterDecimal(traceId?: TraceId): number {
    const { traces } = this._dataModel;
    // A configured 0 is kept; only an unset value or an unknown trace falls back to the default of
    // all traces.
    return traces.trace(traceId)?.digitsAfterDecimal ?? traces.defaultDigitsAfterDecimal;
  }

  /** As many digits as the span needs, unless more than two are configured. */
  getDigitsAfterDecimalForYAxis(min?: number | Absent, max?: number | Absent, traceId?: TraceId): number {
    const { traces } = this._dataModel;
    const configured = this.getDigitsAfterDecimal(traceId);
    // Up to two configured digits are ignored from here on, and the span decides alone.
    if (configured > 2) return configured;
    const [visibleMin, visibleMax] =
      traces.trace(traceId)?.yAxisInfo.getCurrentVisibleRange() ?? traces.getYAxisSingleScale();
    const low = min ?? visibleMin;
    const high = max ?? visibleMax;
    // A range that is not known counts as a span of 0 and so gets two digits. Otherwise 0 to 20
    // gets none, 0 to 5 gets one and 0 to 0.8 gets two; a span of exactly 10 still has one. The
    // absolute value lets reversed ranges count alike.
    const span = low == null || high == null ? 0 : Math.abs(high - low);
    if (span > 10) return 0;
    return span > 1 ? 1 : 2;
  }

  numberValueFormatter(x: number, digitsAfterDecimal: number | null, options: AxisOptionLookup): string {
    return formatNumber(x, digitsAfterDecimal, this._localisation.getDecimalSeparator(), options);
  }

  localiseNumber(num: number | string): string {
    // Only the decimal point is exchanged, and no grouping is added: with a comma as separator,
    // 1234.5 becomes 1234,5.
    return String(num).replace('.', this._localisation.getDecimalSeparator());
  }

  wrapValue(text: string): string {
    // The text goes in as it is, so a caller with anything but a formatted number has to escape it
    // first, as yHairlineStringValueFormatter does.
    return `<b>${text}</b>`;
  }

  yAxisLabelFormatter(
    value: number | Absent,
    traceId: TraceId,
    options?: AxisOptionLookup | null,
    digits?: number | null,
  ): string {
    return (
      this.textInPlaceOf(value) ??
      this.formatValue(
        value as number,
        traceId,
        digits ?? this.getDigitsAfterDecimalForYAxis(null, null, traceId),
        options,
      )
    );
  }

  /** Both ends of a value axis. Where the usual digits may not tell them apart, they have one more than that takes. */
  yAxisRangeFormatter(range: TrendRange, traceId: TraceId): [low: string, high: string] {
    const options = this.axisOptions(traceId);
    // A null end becomes NaN for the arithmetic alone. The texts are made from the range itself,
    // where null still reads as not applicable.
    const [low, high] = range.map((end) => end ?? Number.NaN) as [number, number];
    const largest = Math.max(Math.abs(low), Math.abs(high));
    const digitsOf = (step: number) => digitsOfTicks(step, largest, options('maxNumberWidth') ?? 0);
    const span = Math.abs(high - low);
    // A tenth of the span is the test for whether the usual digits suffice, and a hundredth sets
    // the digits if they do not. For 100 to 100.01 these steps are 0.001 and 0.0001.
    const areUsual = digitsOf(span / 10) <= this.getDigitsAfterDecimalForYAxis(null, null, traceId);
    const texts = areUsual
      ? range.map((end) => this.yAxisLabelFormatter(end, traceId, options))
      : this.labelTicks(range, digitsOf(span / 100), traceId, options);
    return texts as [string, string];
  }

  /** Markup in which only the value stands out. */
  yHairlineLabelFormatter(
    value: number | Absent,
    label: string | Absent,
    description: string | Absent,
    units: string | Absent,
    traceId: TraceId,
    options?: AxisOptionLookup | null,
    digits?: number | null,
  ): string {
    const standIn = this.textInPlaceOf(value);
    if (standIn !== null) return standIn;
    const number = this.formatValue(
      value as number,
      traceId,
      digits ?? this.getDigitsAfterDecimal(traceId),
      options,
    );
    // Units follow the value, and the names come after a dash that is written only if there is
    // one. A value of 5 in bar with label TI-1 and description Inlet reads 5 bar – TI-1 Inlet.
    // Units and names are escaped because the result is used as markup.
    let markup = this.wrapValue(number);
    if (units) markup += ` ${escapeMarkup(units)}`;
    if (label || description) markup += ' –';
    if (label) markup += ` ${escapeMarkup(label)}`;
    if (description && description !== label) markup += ` ${escapeMarkup(description)}`;
    return markup;
  }

  /** Markup of a state's name. */
  yHairlineStringValueFormatter(text: string): string {
    return this.wrapValue(escapeMarkup(text));
  }

  yLegendFormatter(
    value: number | Absent,
    traceId: TraceId,
    options?: AxisOptionLookup | null,
    digits?: number | null,
  ): string {
    return (
      this.textInPlaceOf(value) ??
      this.formatValue(value as number, traceId, digits ?? this.getDigitsAfterDecimal(traceId), options)
    );
  }

  /** Null for a number. */
  private textInPlaceOf(value: number | Absent): string | null {
    // Absent and NaN are told apart: the first is not applicable, the second is unknown or not a
    // number, as the model's switch says. Infinite values pass as numbers.
    if (value == null) return this.texts.notApplicable;
    if (!Number.isNaN(value)) return null;
    return this._dataModel.showUnknownForNaN ? this.texts.unknownValue : this.texts.NaN;
  }

  private formatValue(
    value: number,
    traceId: TraceId,
    digits: number,
    options: AxisOptionLookup | Absent,
  ): string {
    // The chart is asked for the axis options only if the caller brought none; a ticker passes
    // those it was given.
    return this.numberValueFormatter(value, digits, options ?? this.axisOptions(traceId));
  }

  private axisOptions(traceId: TraceId): AxisOptionLookup {
    const { traces } = this._dataModel;
    return chartOf(this._dataModel).axisOptions(traces.getYAxesName(traces.getYAxesIdx(traceId)));
  }

  // Times

  xAxisLabelFormatter(date: number | Absent, granularity: number): string {
    return date == null ? '' : this.dateAxisLabelFormatter(date, granularity);
  }

  /** Names the day at midnight, the time of day otherwise. */
  dateAxisLabelFormatter(date: number, granularity: number): string {
    const localisation = this._localisation;
    // The granularities are ordered from fine to coarse, so the coarsest has to be tested first; a
    // decade would otherwise be caught by the test for months.
    if (granularity >= Granularity.Decadal) return localisation.getLocalisedYearString(date);
    if (granularity >= Granularity.Monthly) return localisation.getLocalisedMonthYearString(date);
    // setHours returns the changed timestamp, which equals the date only at local midnight. An
    // hourly axis thus reads 22:10, then 6 May, then the hours of the new day.
    const isMidnight = new Date(date).setHours(0, 0, 0, 0) === date;
    return granularity >= Granularity.Daily || isMidnight
      ? localisation.getLocalisedDayMonthString(date)
      : this.getDateWindowDependentTimeString(date, granularity);
  }

  getDateWindowDependentTimeString(date: number, granularity: number): string {
    const localisation = this._localisation;
    // The granularity chooses first, then whether the date falls on a full minute; the window
    // itself is not read here.
    if (granularity < Granularity.Minutely) {
      return localisation.getLocalisedTimeStringWithSecondsWithoutDayPeriodFromDate(date);
    }
    return new Date(date).getSeconds() === 0
      ? localisation.getLocalisedTimeStringWithoutSecondsFromDate(date)
      : localisation.getLocalisedTimeStringFromDate(date);
  }

  /** With the date, unless the whole window lies within one day. */
  xHairlineLabelFormatter(date: number | Absent): string {
    if (date == null) return '';
    const [left, right] = this._dataModel.timeData.visibleDateWindow;
    // The local calendar day counts, not the length: 23:00 to 12:00 is only 13 hours but spans two
    // days, and so does a window from one midnight to the next. An open end also brings the date.
    const isWithinDay =
      left != null && right != null && new Date(left).toDateString() === new Date(right).toDateString();
    return isWithinDay
      ? this._localisation.getLocalisedTimeStringFromDate(date)
      : this._localisation.getLocalisedDateTimeStringFromDate(date);
  }

  xAxisTicker(start: number, end: number, pixels: number, options: AxisOptionLookup): ChartTick[] {
    const granularity = pickGranularity(start, end, pixels, options('pixelsPerLabel') ?? 0);
    // A negative granularity means that none fits, as with a width of 0, and the axis stays
    // without ticks, even at its ends.
    return granularity < 0 ? [] : this.getDateAxis(start, end, granularity, options);
  }

  /** Ticks at both ends of the window and at the calendar's times between them. */
  getDateAxis(start: number, end: number, granularity: number, options: AxisOptionLookup): ChartTick[] {
    // The ends are added separately below, so these times must lie strictly between them. From
    // 10:00 to 11:00 in quarters of an hour, they are 10:15, 10:30 and 10:45.
    const times = calendarTimes(start, end, granularity, options('labelsUTC') ?? false);
    return [
      { v: start, label: this.firstTimeLabel(start, granularity) },
      ...times.map((v) => ({ v, label: this.xAxisLabelFormatter(v, granularity) })),
      { v: end, label: this.lastTimeLabel(end, granularity) },
    ];
  }

  private firstTimeLabel(start: number, granularity: number): string {
    // Below a day, the first tick shows its time even at midnight, unlike the ticks after it,
    // which would name the day.
    if (granularity >= Granularity.Daily) return this.xAxisLabelFormatter(start, granularity);
    return granularity < Granularity.Minutely
      ? this._localisation.getLocalisedTimeStringWithSecondsWithoutDayPeriodFromDate(start)
      : this._localisation.getLocalisedTimeStringFromDate(start);
  }

  private lastTimeLabel(end: number, granularity: number): string {
    // Without the switch, the end is labelled like any tick between, so midnight names the day
    // there.
    if (!this._dataModel.axes.xAxis.showDateAndTimeOnMostRightXAxisLabel) {
      return this.xAxisLabelFormatter(end, granularity);
    }
    const localisation = this._localisation;
    return `${localisation.getLocalisedDateStringFromDate(end)} ${localisation.getLocalisedTimeStringFromDate(end)}`;
  }

  // Ticks of the value axes

  /** With `showPercentage`, the ticks stand at round percentages of the trace's source range. */
  getTicksSpacing(
    min: number,
    max: number,
    pixels: number,
    showPercentage: boolean,
    options: AxisOptionLookup,
    trace?: TraceData | null,
  ): TickSpacing & { digitsAfterDecimal: number } {
    // Null unless percentages are shown, which makes all conversions below drop out.
    const axis = showPercentage ? trace?.yAxisInfo : null;
    const low = axis ? (axis.convertValueToPercentage(min) ?? Number.NaN) : min;
    const high = axis ? (axis.convertValueToPercentage(max) ?? Number.NaN) : max;
    const spacing = spaceTicks(
      low,
      high,
      pixels,
      options('pixelsPerLabel') ?? 0,
      options('labelsKMG2') ?? false,
    );
    // With percentages, step and bounds are converted back, because ticks are placed in the
    // trace's units. In a source range of 100 to 300, a step of 50 percent is a span of 100, not
    // the value 200, hence the separate conversion for spans. The digits are still taken from the
    // percentages, since those are what the labels show; they satisfy both the axis and the step,
    // whichever needs more.
    return {
      ...spacing,
      ...(axis && {
        scale: axis.convertSpanFromPercentage(spacing.scale) ?? Number.NaN,
        lowVal: axis.convertValueFromPercentage(spacing.lowVal) ?? Number.NaN,
        highVal: axis.convertValueFromPercentage(spacing.highVal) ?? Number.NaN,
      }),
      digitsAfterDecimal: Math.max(
        this.getDigitsAfterDecimalForYAxis(low, high, trace?.id),
        digitsOfTicks(spacing.scale, Math.max(Math.abs(low), Math.abs(high)), options('maxNumberWidth') ?? 0),
      ),
    };
  }

  /** Ticks at both ends of the range and at round values between them, from the lowest on the screen up. */
  yAxisTicker(
    low: number,
    high: number,
    pixels: number,
    options: AxisOptionLookup,
    chart: unknown,
    traceId?: TraceId,
  ): ChartTick[] {
    const { axes, multiScale, traces, unitsInPercentage } = this._dataModel;
    const trace = traces.trace(traceId);
    const showPercentage = unitsInPercentage && multiScale;
    // Percentages refer to one trace's source range, so this mode cannot do without a trace.
    if (showPercentage && !trace) throw new Error('Can not convert tick values to percentage');
    // A logarithmic axis leaves here, before bands and percentages are considered.
    if (options('logscale')) return numericTicker(low, high, pixels, options, chart as Chart);

    const isBand = axes.isStackedYAxis && trace !== null;
    // The low and high of a stacked trace include its place in the stack. Its ticks stand in its
    // own unstacked range instead, and an end that is missing there falls back to the one passed
    // in.
    const [bandLow, bandHigh] = isBand ? trace.yAxisInfo.getUnstackedScale() : [low, high];
    const first = bandLow ?? low;
    const last = bandHigh ?? high;
    // Stacked traces share the height evenly, so a band has room for fewer labels: 220 pixels and
    // two traces leave 110.
    const spacing = this.getTicksSpacing(
      first,
      last,
      isBand ? pixels / traces.count : pixels,
      showPercentage,
      options,
      trace,
    );

    const values = ticksBetween(first, last, spacing);
    // Only the labels turn into percentages; the values returned as positions stay in the trace's
    // units.
    const shown = values.map((value) =>
      showPercentage ? (trace?.yAxisInfo.convertValueToPercentage(value) ?? null) : value,
    );
    const labels = this.labelTicks(shown, spacing.digitsAfterDecimal, traceId, options);
    return values.map((v, index) => ({ v, label: labels[index] as string }));
  }

  private labelTicks(
    values: readonly (number | null)[],
    digits: number,
    traceId: TraceId,
    options: AxisOptionLookup,
  ): string[] {
    // The values run in one direction, so the two ends give both the span and the largest
    // magnitude. An empty list gives NaN, and nothing is labelled.
    const [first, last] = [values[0] ?? Number.NaN, values.at(-1) ?? Number.NaN];
    const span = Math.abs(first - last);
    // One number with an exponent gives one to all.
    const isLarge = Math.max(Math.abs(first), Math.abs(last)) >= 10 ** (options('maxNumberWidth') ?? 0);
    // A width of 0 makes the formatter use exponents throughout. With a width of 9, an axis from 0
    // to 2e9 passes the limit of 1e9, so 500 million is written 5.0e+8 as well, beside 1.0e+9.
    const ofAxis: AxisOptionLookup = (name) =>
      isLarge && name === 'maxNumberWidth' ? (0 as never) : options(name);
    return values.map((value) => {
      // Where the digits suffice for the axis, a number next to zero is zero and needs no exponent.
      const isRounded = value !== null && span >= 10 ** -digits;
      // With one digit, -0.01 on an axis up to 1.01 becomes 0 and 1.01 becomes 1. If the span is
      // smaller than the last digit, rounding would make different ticks equal, so the value stays
      // as it is.
      const number = isRounded ? Number(value.toFixed(digits)) : value;
      return this.yAxisLabelFormatter(number, traceId, ofAxis, digits);
    });
  }
}
