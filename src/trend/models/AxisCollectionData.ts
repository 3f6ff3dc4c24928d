import type { AxisOptions } from '#chart/ChartOptions.ts';
import { AxisData } from './AxisData.ts';
import { AxisDataX } from './AxisDataX.ts';
import { AxisDataY } from './AxisDataY.ts';
import type { AxisFormatter } from './AxisFormatter.ts';
import type { DataModel } from './DataModel.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';
import type { TraceData } from './TraceData.ts';
import type { ChartOptions } from './TrendChart.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { YAxisMode } from './YAxisMode.ts';

/**
 * The time axis, the value axis and the axis of the event lane, and how the traces share the value axis.
 * Raises `backgroundColor`, `axisMode` and `yAxisLocked` with the new value.
 */
export class AxisCollectionData extends SignalBase implements IPersistConfiguration {
  readonly xAxis = new AxisDataX(this);
  readonly yAxis = new AxisDataY(this);
  readonly eventAxis = new AxisData(this);
  /** The mode that was last asked for; the traces are drawn in it once the zoom has been reset. */
  requestedYAxisMode: YAxisMode = YAxisMode.Multi;

  private _dataModel: DataModel | null = null;
  private _formatter!: AxisFormatter;
  private _backgroundColor: string | null = null;
  private _yAxisMode: YAxisMode = YAxisMode.Multi;

  constructor(protected readonly _logger: TrendLogger) {
    super();
    this.xAxis.pixelsPerTickLabel = 100;
    this.eventAxis.visible = false;
  }

  initialize(dataModel: DataModel, formatter: AxisFormatter): void {
    this._dataModel = dataModel;
    this._formatter = formatter;
    const { traces, traceCanvas } = dataModel;
    // Whoever announces these draws the chart afterwards.
    const updateOptions = () => this.chart?.updateOptions(this.trazelOptions, true);
    const restack = () => {
      if (this.isStackedYAxis) traces.stackScales();
    };
    dataModel.addSignalListener('unitsInPercentage', updateOptions);
    traces.addSignalListener(['added', 'removed', 'traces', 'updated', 'scaleMode'], updateOptions);
    traceCanvas.addSignalListener(['panned', 'zoomed'], restack);
    traces.addSignalListener('visible', restack);
  }

  scaleToCustomRange(min: number | null, max: number | null, traceIds?: readonly number[] | null): void {
    this.model.traces.setYAxisScale(min, max, traceIds);
  }

  scaleToSourceRange(traceIds?: readonly number[] | null): void {
    this.model.traces.scaleToSourceRange(traceIds);
  }

  get dataModel(): DataModel | null {
    return this._dataModel;
  }

  get backgroundColor(): string | null {
    return this._backgroundColor;
  }

  /** Replaces the colours of the single axes. */
  set backgroundColor(color: string | null) {
    if (color === this._backgroundColor) return;
    this._backgroundColor = color;
    for (const axis of [this.xAxis, this.yAxis, this.eventAxis]) axis.backgroundColor = color;
    this.signalChanged('backgroundColor', color);
  }

  fireYAxisLocked(locked: boolean): void {
    this.signalChanged('yAxisLocked', locked);
    this.chart?.updateOptions(this.trazelOptions);
  }

  get yAxisMode(): YAxisMode {
    return this._yAxisMode;
  }

  /** Takes effect once the zoom is reset, which may be animated; the last of several requests holds. */
  set yAxisMode(mode: YAxisMode) {
    if (mode === this.requestedYAxisMode) return;
    this.requestedYAxisMode = mode;
    if (!this._dataModel) {
      // A display's script may set up a trend that has no chart yet.
      this._yAxisMode = mode;
      return;
    }
    // The units first: the scales that come with the mode are told in them.
    if (mode === YAxisMode.Single) this.model.unitsInPercentage = false;
    this.model.traceCanvas.resetZoom(() => this.applyYAxisMode(mode));
  }

  get isStackedYAxis(): boolean {
    return this._yAxisMode === YAxisMode.Stacked;
  }

  loadConfiguration(): void {}

  saveConfiguration(): object {
    return {
      yAxis: this.yAxis.saveConfiguration(),
      xAxis: this.xAxis.saveConfiguration(),
      eventAxis: this.eventAxis.saveConfiguration(),
      yAxisMode: this._yAxisMode,
    };
  }

  get persistName(): string {
    return 'AxisCollection';
  }

  /** The chart's options of the trace's value axis or, without a trace, of the one that all share. */
  getTrazelsYAxisOptions(trace: TraceData | null): AxisOptions {
    const { traces } = this.model;
    const traceId = trace?.id ?? null;
    const axisInfo = trace?.yAxisInfo ?? traces.singleYAxisInfo;
    return {
      pixelsPerLabel: 50,
      axisLabelFormatter: (value, _granularity, options) =>
        this._formatter.yAxisLabelFormatter(value, traceId, options),
      ticker: (low, high, pixels, options, chart) =>
        this._formatter.yAxisTicker(low, high, pixels, options, chart, traceId),
      valueRange: this.yAxis.locked ? axisInfo.getYAxisScale() : axisInfo.getYAxisScaleForTrazels(),
      digitsAfterDecimal: trace ? trace.digitsAfterDecimal : traces.defaultDigitsAfterDecimal,
    };
  }

  /** The chart's options of all axes, and which axis each series uses. */
  get trazelOptions(): ChartOptions {
    const { traces, multiScale } = this.model;
    const chartTraces = traces.trazelsTraces();
    const axes: Record<string, AxisOptions> = {
      x: {
        pixelsPerLabel: this.xAxis.pixelsPerTickLabel,
        axisLabelFormatter: (value, granularity, options) =>
          this._formatter.xAxisLabelFormatter(value, granularity, options),
        ticker: (low, high, pixels, options, chart) =>
          this._formatter.xAxisTicker(low, high, pixels, options, chart),
      },
    };
    for (const trace of multiScale ? chartTraces : [null]) {
      axes[traces.getYAxesName(traces.getYAxesIdx(trace?.id))] = this.getTrazelsYAxisOptions(trace);
    }
    const series = Object.fromEntries(
      chartTraces.map((trace) => [trace.stringId, { axis: traces.getYAxesIdx(trace.id) }]),
    );
    return { axes, series };
  }

  private get model(): DataModel {
    if (!this._dataModel) throw new Error('The axes are not initialized.');
    return this._dataModel;
  }

  private get chart() {
    return this._dataModel?.trazel;
  }

  private applyYAxisMode(mode: YAxisMode): void {
    if (mode !== this.requestedYAxisMode || mode === this._yAxisMode) return;
    const { traces } = this.model;
    if (this.isStackedYAxis) traces.unstackScales();
    this._yAxisMode = mode;
    if (this.isStackedYAxis) traces.stackScales();
    this.signalChanged('axisMode', mode);
    this.chart?.updateOptions(this.trazelOptions);
  }
}
