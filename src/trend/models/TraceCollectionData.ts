import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { ScaleMode } from './ScaleMode.ts';
import { DATA_MARGIN, hasSpan, isComplete, isSameRange, TraceAxisData } from './TraceAxisData.ts';
import { TraceCollectionBase, type TraceCollectionContext } from './TraceCollectionBase.ts';
import type { TraceData } from './TraceData.ts';
import type { ChartDataRows, TrendRange } from './TrendChart.ts';
import type { TrendLogger } from './TrendLogger.ts';

type TraceIds = readonly number[] | null;

/** The traces of one trend and their vertical scales. */
export class TraceCollectionData extends TraceCollectionBase implements IPersistConfiguration {
  /** The axis that all traces share unless each has its own. */
  readonly singleYAxisInfo: TraceAxisData;

  constructor(logger: TrendLogger) {
    super(logger);
    this.singleYAxisInfo = new TraceAxisData(this, logger);
    this.singleYAxisInfo.setSourceRangeFunc(() => this.combineVisible((axis) => axis.getSourceRange()));
    this.singleYAxisInfo.setVisibleDataRangeFunc(() =>
      this.combineVisible((axis) => axis.getVisibleDataRange()),
    );
  }

  override initialize(dataModel: TraceCollectionContext): void {
    super.initialize(dataModel);
    // Traces on an automatic scale go on following their data after a pan.
    dataModel.traceCanvas.addSignalListener(['panned', 'zoomed'], () =>
      this.clearValueWindow(this.getAutoScaledTraceIds()),
    );
  }

  /**
   * Gives the listed visible traces, or all of them, this range. In percent it is of each trace's own source
   * range. Two bounds that are not numbers only end the automatic scale.
   */
  setYAxisScale(min: number | null, max: number | null, traceIds?: TraceIds): void {
    let changed = false;
    if (this.multiScale) {
      for (const trace of this.traces()) {
        if (trace.visible && isListed(trace, traceIds)) {
          const axis = trace.yAxisInfo;
          const low = this.unitsInPercentage ? axis.convertValueFromPercentage(min) : min;
          const high = this.unitsInPercentage ? axis.convertValueFromPercentage(max) : max;
          const moved = this.setScaleOf(trace, low, high);
          changed ||= moved;
        }
      }
    } else {
      changed = this.singleYAxisInfo.setYAxisScale(min, max);
    }
    if (changed) this.showScales();
  }

  /** A stacked trace stays in its strip. */
  override setScaleOf({ id, yAxisInfo: axis }: TraceData, min: number | null, max: number | null): boolean {
    return axis.stackedScale
      ? axis.setUnstackedScale(min, max, this.visibleIds.length, this.getVisibleTraceIdx(id))
      : axis.setYAxisScale(min, max);
  }

  getYAxisSingleScale(): TrendRange {
    return this.singleYAxisInfo.getCurrentVisibleRange();
  }

  /** The trace's position among the visible ones, -1 for others. */
  getVisibleTraceIdx(traceId: number | null | undefined): number {
    return this.visibleIds.indexOf(traceId ?? -1);
  }

  scaleToDataRange(traceIds?: TraceIds): void {
    this.scaleEachValidTrace((axis) => axis.scaleToDataRange(), traceIds);
    this.showScales();
  }

  /** Brings the data on view back into the scales that nobody has chosen. */
  widenToData(): void {
    let changed = false;
    this.scaleEachValidTrace((axis) => {
      if (axis.widenToData()) changed = true;
    });
    if (changed) this.showScales();
  }

  scaleToSourceRange(traceIds?: TraceIds): void {
    const stacked = this.isStacked;
    this.scaleEachValidTrace((axis, id) => {
      const source = axis.getSourceRange();
      if (!hasSpan(source)) return;
      if (stacked) {
        axis.setUnstackedScale(...source, this.visibleIds.length, this.getVisibleTraceIdx(id));
      } else {
        axis.scaleToSourceRange();
      }
    }, traceIds);
    this.showScales();
  }

  /** From now on the scales follow the data. */
  autoScale(traceIds?: TraceIds): void {
    const stacked = this.isStacked;
    if (!stacked) {
      // A chart that already scales by itself wouldn't draw again without a new range.
      this.scaleToDataRange(traceIds);
    }
    this.scaleEachValidTrace((axis, id) => {
      axis.scaleMode = ScaleMode.Auto;
      if (stacked) {
        const position = this.getVisibleTraceIdx(id);
        axis.setUnstackedScale(...axis.getVisibleDataRange(), this.visibleIds.length, position, false);
      }
    }, traceIds);
    this.pushAxisOptions();
  }

  /** Listeners hear of an automatic scale only when the whole trend has one. */
  override notifyScaleModeChanged(scaleMode: ScaleMode, id?: number): void {
    const auto = scaleMode === ScaleMode.Auto && this.areAllTracesInAutoScale;
    this.fireScaleModeChanged(auto ? ScaleMode.Auto : ScaleMode.Custom, id);
  }

  get areAllTracesInAutoScale(): boolean {
    return this.scalesInUse().every(({ scaleMode }) => scaleMode === ScaleMode.Auto);
  }

  get areAllTracesInSourceRange(): boolean {
    return this.scalesInUse().every(({ scaleIsSourceRange }) => scaleIsSourceRange);
  }

  /** Visits hidden traces too. The shared axis has no id and counts whatever the list says. */
  scaleEachValidTrace(callback: (axis: TraceAxisData, traceId?: number) => void, traceIds?: TraceIds): void {
    if (typeof callback !== 'function') throw new TypeError('callback must be a function');
    if (!this.multiScale) {
      callback(this.singleYAxisInfo);
      return;
    }
    for (const trace of this.traces()) {
      if (isListed(trace, traceIds)) callback(trace.yAxisInfo, trace.id);
    }
  }

  autoScaleToSourceRangeStacked(): void {
    this.scaleToStrips((axis) => axis.getSourceRange());
  }

  autoScaleToVisibleDataRangeStacked(): void {
    this.scaleToStrips((axis) => axis.getVisibleDataRange());
  }

  /** Gives each visible trace a strip of the plot, the first one the top strip. */
  stackScales(): void {
    if (!this.multiScale) return;
    const traces = this.sortedVisibleTraces();
    let changed = false;
    for (const [position, { yAxisInfo: axis }] of traces.entries()) {
      const [low, high] = axis.getUnstackedScale();
      axis.stackedScale = true;
      const moved = axis.setUnstackedScale(low, high, this.visibleIds.length, position, false);
      changed ||= moved;
    }
    if (changed) this.showScales();
  }

  unstackScales(): void {
    let changed = false;
    // A trace that was hidden in the meantime comes back with its own scale too.
    for (const { yAxisInfo: axis } of this.traces()) {
      if (axis.stackedScale) {
        const [low, high] = axis.getUnstackedScale();
        axis.stackedScale = false;
        const moved = axis.setYAxisScale(low, high, false);
        changed ||= moved;
      }
    }
    if (changed) this.showScales();
  }

  getAutoScaledTraceIds(): number[] {
    return this.traces()
      .filter(({ yAxisInfo }) => yAxisInfo.scaleMode === ScaleMode.Auto)
      .map(({ id }) => id);
  }

  /**
   * Takes the ranges that are not set yet from the first rows with values. A trace's range doesn't follow later
   * rows; the shared one grows with the traces that join.
   */
  updateRangesFromData(rows: ChartDataRows): void {
    const sharedRange = this.singleYAxisInfo.getDefaultVisibleRange();
    const isSharedDue = !isComplete(sharedRange);
    let overall: TrendRange = [...sharedRange];
    let hasChanged = false;
    let column = 0;
    for (const trace of this.traces()) {
      const axis = trace.yAxisInfo;
      const ownColumn = trace.trazelsTrace() ? ++column : null;
      const isDue = !isComplete(axis.getDefaultVisibleRange());
      if (!isDue && !isSharedDue) continue;
      const extent: TrendRange = [...axis.getDefaultVisibleRange()];
      if (ownColumn != null) widenByColumn(extent, rows, ownColumn);
      overall = union(overall, extent);
      if (isDue && this.completeRange(axis, extent)) hasChanged = true;
    }
    if (this.growSharedRange(overall)) hasChanged = true;
    if (!hasChanged) return;
    this.log.debug`TraceCollectionData::updateRangesFromData .. updated ranges from data.`;
    // When the number of traces has changed, the chart gets the axes' options with the rows.
    if (this._dataModel?.dataTraceCountMatchsTrazelsTraceCount(Math.max(0, (rows[0]?.length ?? 0) - 1))) {
      this.pushAxisOptions(true);
    }
  }

  /** Sets the ends that a trace's range lacks, by the extent of its data. Returns whether it did. */
  private completeRange(axis: TraceAxisData, extent: TrendRange): boolean {
    if (!isComplete(extent)) return false;
    const [low, high] = this.withDataMargin(extent);
    const [setLow, setHigh] = axis.getDefaultVisibleRange();
    axis.extendToData(setLow == null ? low : null, setHigh == null ? high : null);
    return true;
  }

  /** Widens the shared axis where data lie outside it, zoomed or not. Returns whether it did. */
  private growSharedRange(extent: TrendRange): boolean {
    if (!isComplete(extent)) return false;
    const shared = this.singleYAxisInfo;
    const [low, high] = this.withDataMargin(extent);
    const grow = ([setLow, setHigh]: TrendRange, set: (min: number | null, max: number | null) => void) => {
      const min = setLow == null || extent[0] < setLow ? low : null;
      const max = setHigh == null || extent[1] > setHigh ? high : null;
      if (min == null && max == null) return false;
      set(min, max);
      return true;
    };
    const hasGrown = grow(shared.getDefaultVisibleRange(), (min, max) => shared.extendToData(min, max));
    return (
      grow(shared.getCurrentVisibleRange(), (min, max) => shared.setCurrentVisibleRange(min, max)) || hasGrown
    );
  }

  /** What a pan or zoom left on an axis hides a new range, so it goes first; but zoomed values stay. */
  clearValueWindow(traceIds?: TraceIds): void {
    if (!this.isZoomed('y')) this.dropValueWindow(traceIds);
  }

  loadConfiguration(_config: unknown): void {}

  saveConfiguration(): Record<string, unknown> {
    const traces: Record<string, unknown>[] = [];
    for (const trace of this.traces()) {
      if (trace.shouldPersist()) traces[trace.id] = trace.saveConfiguration();
    }
    const unzoomed = this.singleYAxisInfo.getDefaultVisibleRange();
    const current = this.singleYAxisInfo.getCurrentVisibleRange();
    return {
      traces,
      singleScaleMode: this.singleYAxisInfo.scaleMode,
      yAxisScale: [...unzoomed],
      ...(isSameRange(current, unzoomed) ? null : { singleYAxisScaleZoomed: [...current] }),
    };
  }

  get persistName(): string {
    return 'TraceCollection';
  }

  private get multiScale(): boolean {
    return this._dataModel?.multiScale ?? false;
  }

  private get isStacked(): boolean {
    return this._dataModel?.axes.isStackedYAxis ?? false;
  }

  private scalesInUse(): TraceAxisData[] {
    return this.multiScale ? this.traces().map(({ yAxisInfo }) => yAxisInfo) : [this.singleYAxisInfo];
  }

  private sortedVisibleTraces(): TraceData[] {
    return this.sortedExistingTraces().filter(({ visible }) => visible);
  }

  private combineVisible(rangeOf: (axis: TraceAxisData) => TrendRange): TrendRange {
    return this.traces()
      .filter(({ visible }) => visible)
      .map(({ yAxisInfo }) => rangeOf(yAxisInfo))
      .reduce(union, [null, null]);
  }

  private scaleToStrips(rangeOf: (axis: TraceAxisData) => TrendRange): void {
    if (!this.multiScale) return;
    let changed = false;
    let position = 0;
    for (const { yAxisInfo: axis } of this.sortedVisibleTraces()) {
      const strip = axis.expandStackedScale(rangeOf(axis), this.visibleIds.length, position);
      if (strip) {
        position++;
        const moved = axis.setYAxisScale(...strip);
        changed ||= moved;
        axis.leaveScaleToData();
      }
    }
    if (changed) this.showScales();
  }

  private withDataMargin(range: [number, number]): [number, number] {
    const [low, high] = this.singleYAxisInfo.padRangeIfFlat(range) as [number, number];
    const margin = range[0] === range[1] ? 0 : DATA_MARGIN * (high - low);
    return [low - margin, high + margin];
  }

  /** Draws the traces on the scales that they were just given; what is zoomed stays so. */
  protected showScales(): void {
    this.clearValueWindow();
    this.pushAxisOptions();
  }
}

function isListed(trace: TraceData, traceIds: TraceIds | undefined): boolean {
  return !traceIds?.length || traceIds.includes(trace.id);
}

function union(a: TrendRange, b: TrendRange): TrendRange {
  return [
    a[0] == null || (b[0] != null && b[0] < a[0]) ? b[0] : a[0],
    a[1] == null || (b[1] != null && b[1] > a[1]) ? b[1] : a[1],
  ];
}

function widenByColumn(range: TrendRange, rows: ChartDataRows, column: number): void {
  let [low, high] = range;
  for (const row of rows) {
    const value = row[column];
    if (value != null && !Number.isNaN(value)) {
      low = low == null || value < low ? value : low;
      high = high == null || value > high ? value : high;
    }
  }
  range[0] = low;
  range[1] = high;
}
