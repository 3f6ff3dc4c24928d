import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { ScaleMode } from './ScaleMode.ts';
import type { ChartAxis, TrendRange } from './TrendChart.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

type Bound = number | null | undefined;

/** A trace or, for the axis that all traces share, their collection, which has no id. */
export interface TraceAxisOwner {
  readonly id?: number;
  isZoomed(axis?: ChartAxis): boolean;
  isZooming(): boolean;
  fireScaleChanged(min: Bound, max: Bound): void;
  notifyScaleModeChanged(scaleMode: ScaleMode): void;
  /** Makes the chart forget the view that a zoom or a pan gave the axis. */
  dropValueWindow(): void;
}

/** Part of a range's span that stays free above and below a trace in its strip. */
const STACK_MARGIN = 0.05;
const FLAT_RANGE_PAD = 0.5;
/** Part of the span that stays free above and below the data. */
export const DATA_MARGIN = 0.01;
/** Part of the span that a widened scale leaves free ahead of the data, so that a steady climb seldom moves it. */
const ROOM_AHEAD = 0.25;
/** What comes back from a trend data object that reckons in percent is rounded, by less than this part of the span. */
const ROUNDING = 1e-6;

/**
 * The vertical scale of one trace. Ranges are handed out as stored: they follow later changes, and callers
 * only read them. Percentages are of the source range.
 */
export class TraceAxisData implements IPersistConfiguration {
  private readonly log = trendLog(this.logger);
  /** The full range of the measured quantity. */
  private sourceRange: TrendRange = [null, null];
  private sourceRangeFunc: (() => TrendRange) | null = null;
  /** The scale to which a zoom reset returns. */
  private defaultVisibleRange: TrendRange = [null, null];
  private currentVisibleRange: TrendRange = [null, null];
  /** The extent of the samples on view. */
  private visibleDataRange: TrendRange = [null, null];
  private visibleDataRangeFunc: (() => TrendRange) | null = null;
  /** While stacked, the trace's own scale without the room for the other strips. */
  private unstackedRange: TrendRange = [null, null];
  private mode: ScaleMode = ScaleMode.Custom;
  /** The last scale that came from the data. While the axis is on it, nobody has chosen another. */
  private foundScale: TrendRange = [null, null];
  /** Whether the scale leaves room for the strips of the other traces. */
  stackedScale = false;

  constructor(
    private readonly owner: TraceAxisOwner,
    private readonly logger: TrendLogger,
  ) {}

  get traceId(): number | undefined {
    return this.owner.id;
  }

  getSourceRange(): TrendRange {
    return isComplete(this.sourceRange) ? this.sourceRange : (this.sourceRangeFunc?.() ?? [null, null]);
  }

  setSourceRange(min: Bound, max: Bound): void {
    if (setEnds(this.sourceRange, min, max)) {
      this.logScaleChange('setSourceRange', min, max);
      // A set scale may now equal the source range, or no longer.
      if (this.mode === ScaleMode.Custom) this.owner.notifyScaleModeChanged(this.mode);
    }
  }

  /** Answers for the source range while that is not set. */
  setSourceRangeFunc(func: (() => TrendRange) | null): void {
    this.sourceRangeFunc = func;
  }

  getDefaultVisibleRange(): TrendRange {
    return this.defaultVisibleRange;
  }

  setDefaultVisibleRange(min: Bound, max: Bound): void {
    if (setEnds(this.defaultVisibleRange, numberOrNull(min), numberOrNull(max))) {
      this.logScaleChange('setDefaultVisibleRange', min, max);
    }
  }

  getDefaultVisibleRangeInPerc(): TrendRange {
    return this.convertRangeToPercentage(this.getDefaultVisibleRange());
  }

  getCurrentVisibleRange(): TrendRange {
    return isComplete(this.currentVisibleRange) ? this.currentVisibleRange : this.defaultVisibleRange;
  }

  setCurrentVisibleRange(min: Bound, max: Bound): boolean {
    const changed = setEnds(this.currentVisibleRange, numberOrNull(min), numberOrNull(max));
    if (changed) this.logScaleChange('setCurrentVisibleRange', min, max);
    return changed;
  }

  getCurrentVisibleRangeInPerc(): TrendRange {
    return this.convertRangeToPercentage(this.getCurrentVisibleRange());
  }

  getVisibleDataRange(): TrendRange {
    return isComplete(this.visibleDataRange)
      ? this.visibleDataRange
      : (this.visibleDataRangeFunc?.() ?? [null, null]);
  }

  setVisibleDataRange(min: Bound, max: Bound): void {
    if (setEnds(this.visibleDataRange, min, max)) this.logScaleChange('setVisibleDataRange', min, max);
  }

  /** Answers for the visible data range while that is not set. */
  setVisibleDataRangeFunc(func: (() => TrendRange) | null): void {
    this.visibleDataRangeFunc = func;
  }

  convertValueToPercentage(value: number | null, range?: TrendRange | null): number | null {
    if (value == null || Number.isNaN(value)) return value;
    const base = range ?? this.getSourceRange();
    if (!isComplete(base)) return this.warnOfMissingSourceRange('convertValueToPercentage');
    const [low, high] = base;
    return low === high ? null : (100 * (value - low)) / (high - low);
  }

  convertValueFromPercentage(valueInPerc: number | null, range?: TrendRange | null): number | null {
    if (valueInPerc == null || Number.isNaN(valueInPerc)) return valueInPerc;
    const base = range && isComplete(range) ? range : this.getSourceRange();
    if (!isComplete(base)) return this.warnOfMissingSourceRange('convertValueFromPercentage');
    const [low, high] = base;
    return low === high ? null : (valueInPerc / 100) * (high - low) + low;
  }

  convertSpanFromPercentage(spanInPerc: number | null): number | null {
    if (spanInPerc == null || Number.isNaN(spanInPerc)) return spanInPerc;
    if (!isComplete(this.sourceRange)) return this.warnOfMissingSourceRange('convertSpanFromPercentage');
    const [low, high] = this.sourceRange;
    return (spanInPerc / 100) * (high - low);
  }

  getYAxisScale(): TrendRange {
    return this.getCurrentVisibleRange();
  }

  /** Null leaves the range to the chart. */
  getYAxisScaleForTrazels(): TrendRange | null {
    return this.mode === ScaleMode.Auto && !this.stackedScale ? null : this.getYAxisScale();
  }

  /** Takes the range that the chart computed; that doesn't end an automatic scale. */
  setYAxisScaleFromTrazels(min: Bound, max: Bound): void {
    if (!this.isCleared()) this.setYAxisScale(min, max, false);
  }

  /** Two bounds that are not numbers only end the automatic scale. Returns whether anything changed. */
  setYAxisScale(min: Bound, max: Bound, userChange = true): boolean {
    const moved = this.setCurrentVisibleRange(min, max);
    // The first scale of a new quantity is the one to return to, also from a zoom that was there before it.
    const isFirst = !isComplete(this.defaultVisibleRange);
    // What the chart computes in the middle of a zoom is no scale to return to; what a user sets by then is.
    const isOfZoom = this.owner.isZoomed('y') || (this.owner.isZooming() && !userChange);
    if (moved && (isFirst || !isOfZoom)) {
      this.setDefaultVisibleRange(min, max);
    }
    const changed = moved || (Number.isNaN(min) && Number.isNaN(max));
    if (changed) {
      if (userChange) this.scaleMode = ScaleMode.Custom;
      this.owner.fireScaleChanged(min, max);
    }
    return changed;
  }

  /**
   * Stacked traces have a strip of the plot each, the first visible one at the top. They get there by their scales alone: a
   * scale always spans the whole plot, so it is stretched until the trace's range, with some margin, fills its strip. Three
   * traces with a range of 0 to 100, here without the margin:
   *
   *                     first    second   third
   *     top of the plot   100      200      300
   *                      ████
   *                        0       100      200
   *                               ████
   *                     -100         0      100
   *                                        ████
   *     its bottom      -200      -100        0
   */
  expandStackedScale(
    range: TrendRange | null | undefined,
    visibleTraceCount: number,
    orderedVisibleTraceIdx: number,
  ): TrendRange | null {
    if (!range || !isComplete(range) || !isStrip(visibleTraceCount, orderedVisibleTraceIdx)) return null;
    const [low, high] = this.padRangeIfFlat(range) as [number, number];
    const margin = STACK_MARGIN * (high - low);
    const strip: TrendRange = [low - margin, high + margin];
    return [
      this.convertValueFromPercentage(100 - (visibleTraceCount - orderedVisibleTraceIdx) * 100, strip),
      this.convertValueFromPercentage(100 + orderedVisibleTraceIdx * 100, strip),
    ];
  }

  /** Undoes `expandStackedScale`. */
  shrinkStackedScale(
    range: TrendRange | null | undefined,
    visibleTraceCount: number,
    orderedVisibleTraceIdx: number,
  ): TrendRange | null {
    if (!range || !isComplete(range) || !isStrip(visibleTraceCount, orderedVisibleTraceIdx)) return null;
    const [low, high] = range;
    const stripSpan = (high - low) / visibleTraceCount;
    const stripLow = low + stripSpan * (visibleTraceCount - orderedVisibleTraceIdx - 1);
    const stripHigh = high - stripSpan * orderedVisibleTraceIdx;
    const margin = ((stripHigh - stripLow) / (1 + 2 * STACK_MARGIN)) * STACK_MARGIN;
    return [stripLow + margin, stripHigh - margin];
  }

  getUnstackedScale(): TrendRange {
    if (this.mode === ScaleMode.Auto) return this.padRangeIfFlat(this.getVisibleDataRange());
    // A trace that was stacked before its first data still has the scale that came with them.
    return this.stackedScale && isComplete(this.unstackedRange) ? this.unstackedRange : this.getYAxisScale();
  }

  /** Takes the scale of the whole plot; the trace's own follows from it. */
  setStackedScale(
    min: Bound,
    max: Bound,
    visibleTraceCount: number,
    orderedVisibleTraceIdx: number,
    userChange = true,
  ): boolean {
    if (!this.stackedScale || !this.setYAxisScale(min, max, userChange)) return false;
    const unstacked = this.shrinkStackedScale(
      this.getYAxisScale(),
      visibleTraceCount,
      orderedVisibleTraceIdx,
    );
    this.unstackedRange = unstacked ?? this.unstackedRange;
    return true;
  }

  /** Takes the trace's own scale; that of the whole plot follows from it. */
  setUnstackedScale(
    min: Bound,
    max: Bound,
    visibleTraceCount: number,
    orderedVisibleTraceIdx: number,
    userChange = true,
  ): boolean {
    if (!this.stackedScale) return false;
    if (Number.isNaN(min) && Number.isNaN(max)) return this.setYAxisScale(min, max, userChange);
    setEnds(this.unstackedRange, numberOrNull(min), numberOrNull(max));
    const expanded = this.expandStackedScale(this.unstackedRange, visibleTraceCount, orderedVisibleTraceIdx);
    return expanded != null && this.setYAxisScale(...expanded, userChange);
  }

  scaleToDataRange(): void {
    const range = this.createRangeWithMargin(this.getVisibleDataRange(), this.getSourceRange(), DATA_MARGIN);
    this.setYAxisScale(...this.padRangeIfFlat(range));
    this.leaveScaleToData();
  }

  /** From now on, nobody has chosen the present scale. */
  leaveScaleToData(): void {
    this.foundScale = [...this.defaultVisibleRange];
  }

  /** Sets ends of the unzoomed scale that follow from the data. */
  extendToData(min: Bound, max: Bound): void {
    const { isScaleFound } = this;
    this.setDefaultVisibleRange(min, max);
    if (isScaleFound) this.leaveScaleToData();
  }

  /** Brings the data on view back into a scale that nobody has chosen. Returns whether they had left it. */
  widenToData(): boolean {
    const scale = this.defaultVisibleRange;
    const data = this.getVisibleDataRange();
    if (!isComplete(scale) || !isComplete(data)) return false;
    const [low, high] = scale;
    const [min, max] = data;
    if ((min >= low && max <= high) || !this.isScaleFound) return false;
    const span = Math.max(max, high) - Math.min(min, low);
    const [room, margin] = [ROOM_AHEAD * span, DATA_MARGIN * span];
    // Beyond the point's range few values are to come: there, only as much room again as the data have taken stays free.
    // A range without a span isn't known yet.
    const source = this.getSourceRange();
    const [bottom, top] = isComplete(source) && source[0] < source[1] ? source : [-Infinity, Infinity];
    this.setYAxisScale(
      min < low ? Math.max(min - room, Math.min(bottom, 2 * min - bottom) - margin) : low,
      max > high ? Math.min(max + room, Math.max(top, 2 * max - top) + margin) : high,
    );
    this.leaveScaleToData();
    return true;
  }

  scaleToSourceRange(): void {
    this.setYAxisScale(...this.getSourceRange());
    // It may have been on it before.
    this.foundScale = [null, null];
  }

  get scaleIsSourceRange(): boolean {
    const source = this.getSourceRange();
    const scale =
      this.mode !== ScaleMode.Auto && this.stackedScale ? this.unstackedRange : this.getYAxisScale();
    return isComplete(source) && source[0] === scale[0] && source[1] === scale[1];
  }

  get scaleMode(): ScaleMode {
    return this.mode;
  }

  set scaleMode(scaleMode: ScaleMode) {
    if (scaleMode !== this.mode) {
      this.mode = scaleMode;
      this.owner.notifyScaleModeChanged(scaleMode);
    }
  }

  /** The margin is a fraction of the span or, for a flat range, of the default range's span. */
  createRangeWithMargin(range: TrendRange, defaultRange: TrendRange, marginInPerc: number): TrendRange {
    if (!isComplete(range) || !isComplete(defaultRange) || marginInPerc === 0) return range;
    const margin = (range[1] - range[0] || Math.abs(defaultRange[1] - defaultRange[0])) * marginInPerc;
    return [range[0] - margin, range[1] + margin];
  }

  padRangeIfFlat(range: TrendRange): TrendRange {
    if (!isComplete(range)) return range;
    const pad = range[0] === range[1] ? FLAT_RANGE_PAD : 0;
    return [range[0] - pad, range[1] + pad];
  }

  /** Forgets the quantity on show, so that another one takes nothing over from it. */
  clearRanges(): void {
    this.sourceRange = [null, null];
    this.defaultVisibleRange = [null, null];
    this.currentVisibleRange = [null, null];
    this.visibleDataRange = [null, null];
    this.foundScale = [null, null];
    this.owner.dropValueWindow();
    this.log.debug`${this.logPrefix('clearRanges')} ranges cleared`;
    this.owner.notifyScaleModeChanged(this.mode);
  }

  isCleared(): boolean {
    return [...this.currentVisibleRange, ...this.defaultVisibleRange].every((end) => end == null);
  }

  loadConfiguration(_config: unknown): void {}

  saveConfiguration(): Record<string, unknown> {
    const unzoomed = this.defaultVisibleRange;
    const current = this.getCurrentVisibleRange();
    return {
      yAxisScale: [...unzoomed],
      ...(isSameRange(current, unzoomed) ? null : { yAxisScaleZoomed: [...current] }),
      unstackedScale: [...(this.stackedScale ? this.unstackedRange : unzoomed)],
      scaleMode: this.mode,
    };
  }

  get persistName(): string {
    return 'TraceAxisData';
  }

  /** Whether the unzoomed scale is as the data gave it, or still to come from them. */
  private get isScaleFound(): boolean {
    const { defaultVisibleRange: scale, foundScale: found } = this;
    if (!isComplete(scale)) return true;
    const tolerance = ROUNDING * (scale[1] - scale[0]);
    return isComplete(found) && scale.every((end, index) => Math.abs(end - (found[index] ?? 0)) <= tolerance);
  }

  private convertRangeToPercentage([low, high]: TrendRange): TrendRange {
    return [this.convertValueToPercentage(low), this.convertValueToPercentage(high)];
  }

  private logPrefix(operation: string): string {
    return `TraceAxisData::${operation} .. Trace(${this.traceId ?? 'all'})`;
  }

  private logScaleChange(operation: string, min: Bound, max: Bound): void {
    const bounds = `min=${min ?? null}, max=${max ?? null}`;
    this.log.debug`${this.logPrefix(operation)} scale changed. ${bounds}`;
  }

  private warnOfMissingSourceRange(operation: string): null {
    this.log
      .warn`${this.logPrefix(operation)} does not have source range. Can not convert value to percentage`;
    return null;
  }
}

export function isComplete(range: TrendRange): range is [number, number] {
  return range[0] != null && range[1] != null;
}

/** A point's range without a span isn't known yet, or the point has none. */
export function hasSpan(range: TrendRange): range is [number, number] {
  return isComplete(range) && range[0] !== range[1];
}

export function isSameRange(a: TrendRange, b: TrendRange): boolean {
  return a[0] === b[0] && a[1] === b[1];
}

/** An absent bound leaves its end as it is. Returns whether an end changed. */
function setEnds(range: TrendRange, min: Bound, max: Bound): boolean {
  const low = min ?? range[0];
  const high = max ?? range[1];
  const changed = low !== range[0] || high !== range[1];
  range[0] = low;
  range[1] = high;
  return changed;
}

function numberOrNull(bound: Bound): number | null {
  return bound == null || Number.isNaN(bound) ? null : bound;
}

function isStrip(visibleTraceCount: number, orderedVisibleTraceIdx: number): boolean {
  return visibleTraceCount >= 1 && orderedVisibleTraceIdx >= 0;
}
