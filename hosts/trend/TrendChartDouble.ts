/*
 * Lets the trend's models run against a chart that only records. Options arrive through start and
 * updateOptions, and rows, ranges, axis count and value lookups are all worked out from them. The
 * zoomed and panned sets are open to the caller, who fills them to put the chart into a state.
 * createTrend joins models, chart and logger, and recordSignals gathers what a model raises.
 */
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { AxisFormatter } from '#trend/models/AxisFormatter.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { DataModelFactory } from '#trend/models/DataModelFactory.ts';
import type { SignalBase } from '#trend/models/SignalBase.ts';
import type {
  ChartAxis,
  ChartDataRows,
  ChartOptions,
  TrendChart,
  TrendRange,
} from '#trend/models/TrendChart.ts';
import type { TrendEventSource } from '#trend/models/TrendEventSource.ts';
import { LoggerDouble } from './LoggerDouble.ts';

/** A chart that draws nothing, but keeps its options and notes what it is told. */
export class TrendChartDouble implements TrendChart {
  readonly calls: string[] = [];
  options: ChartOptions = {};
  redraws = 0;
  /**
   * Until start sets this, updateOptions drops what it is given without keeping it for later.
   */
  trazelsReady = false;
  readonly zoomed = new Set<ChartAxis>();
  readonly panned = new Set<ChartAxis>();
  yRanges: TrendRange[] = [];
  plotArea = { x: 0, y: 0, w: 0, h: 0 };
  /** Set to hold the completion of a zoom reset back, as an animation does. */
  pendingResets: (() => void)[] | null = null;
  private suspended = false;

  /**
   * The flag has to come first, or the updates would be ignored. Each update holds its redraw
   * back, so any number of them counts as one redraw.
   */
  start(options: readonly ChartOptions[]): void {
    this.trazelsReady = true;
    for (const update of options) this.updateOptions(update, true);
    this.redrawGraph();
  }

  updateOptions(options?: ChartOptions | null, blockRedraw = false): void {
    if (!this.trazelsReady) return;
    // The merge is shallow: a new axes object replaces the former one whole.
    this.options = { ...this.options, ...options };
    if (!blockRedraw) this.redrawGraph();
  }

  suspendRedraws(): void {
    this.suspended = true;
  }

  /**
   * Redraws asked for while suspended are not counted later; at most this single one follows.
   */
  resumeRedraws(redraw = true): void {
    this.suspended = false;
    if (redraw) this.redrawGraph();
  }

  redrawGraph(): void {
    if (!this.suspended) this.redraws++;
  }

  resize(width: number, height: number): void {
    this.calls.push(`resize ${width} ${height}`);
  }

  resetZoom(completion?: (() => void) | null): void {
    // Clears the zoom before the completion runs, so that isZoomed is already false there. Panned
    // axes stay as they are.
    const complete = () => {
      this.zoomed.clear();
      completion?.();
    };
    // With an array set, the zoom remains until the caller runs the stored functions.
    if (this.pendingResets) this.pendingResets.push(complete);
    else complete();
  }

  doZoomByPerc(...fractions: number[]): void {
    this.calls.push(`zoom by ${fractions}`);
  }

  isZoomed(axis?: ChartAxis | null): boolean {
    return axis ? this.zoomed.has(axis) : this.zoomed.size > 0;
  }

  isPanned(axis?: ChartAxis | null): boolean {
    return axis ? this.panned.has(axis) : this.panned.size > 0;
  }

  deleteValueWindow(): void {}

  /** The last value at the time or before it. */
  getClosestValue(traceId: number, time: number): { xval: number | null; yval: number | null } {
    // Trace 7 is looked up as Trace0007. An unknown label gives column -1, which no row has, so
    // yval ends up null.
    const column = (this.options.labels ?? []).indexOf(`Trace${String(traceId).padStart(4, '0')}`);
    // Searching from the end finds the latest value only if the rows are in ascending order of
    // time. Gaps are passed over, so an older row may supply the value.
    const row = this.rows?.findLast((candidate) => (candidate[0] ?? 0) <= time && candidate[column] != null);
    return { xval: time, yval: row?.[column] ?? null };
  }

  findClosestRowByXVal(time: number): number {
    // Of two rows equally near the earlier wins; without rows the result is -1.
    const distances = (this.rows ?? []).map((row) => Math.abs((row[0] ?? 0) - time));
    return distances.indexOf(Math.min(...distances));
  }

  get rows(): ChartDataRows | null {
    return this.options.data ?? null;
  }

  rowTime(row: number): number | null {
    return this.rows?.[row]?.[0] ?? null;
  }

  get yAxisCount(): number {
    // With axes x, y and y2 this gives 2.
    return Object.keys(this.options.axes ?? {}).filter((name) => name.startsWith('y')).length;
  }

  get xRange(): TrendRange {
    const window = this.options.dateWindow;
    return [window?.[0] ?? null, window?.[1] ?? null];
  }
}

/** Writes numbers as they are, at no ticks. */
export const plainFormatter: AxisFormatter = {
  xAxisLabelFormatter: String,
  xAxisTicker: () => [],
  yAxisLabelFormatter: String,
  yAxisTicker: () => [],
};

/** A trend's models on a chart that is not started yet. */
export function createTrend(eventSource: Promise<TrendEventSource> | null = null): {
  model: DataModel;
  chart: TrendChartDouble;
  logger: LoggerDouble;
} {
  const logger = new LoggerDouble();
  const factory = new DataModelFactory(logger, SorvikTsLocalisation.instance, eventSource);
  const model = factory.createDataModels();
  const chart = new TrendChartDouble();
  // The chart is joined but not started, so a caller that needs options to take effect has to call
  // start on it.
  factory.initializeDataModels(model, chart, plainFormatter);
  return { model, chart, logger };
}

/** Collects what a model raises. */
export function recordSignals(model: SignalBase, ...names: string[]): unknown[][] {
  const raised: unknown[][] = [];
  // The returned array is the one the listener fills, so it keeps growing with later signals.
  model.addSignalListener(names, (...args: unknown[]) => raised.push(args));
  return raised;
}
