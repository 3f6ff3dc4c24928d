/*
 * Stands between the hairline collection, which holds the state, and the plugin, which draws it.
 * What the operator does is passed to the collection alone, and the plugin learns of changes
 * through the signals subscribed to here. For drawing, values go from a hairline or the crosshair
 * through getValues, which drops those that cannot be shown, to createHairlineTraceValue, which
 * adds position, colour and label. The format helper must be set by initialize before labels are
 * asked for.
 */
import { chartOf } from '#trend/extras/chartOf.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { CrosshairData } from '#trend/models/CrosshairData.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { DateValuesData } from '#trend/models/DateValuesData.ts';
import type { HairlineCollectionData } from '#trend/models/HairlineCollectionData.ts';
import type { TraceData } from '#trend/models/TraceData.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsHairlinesPlugin } from '#trend/plugins/TrazelsHairlinesPlugin.ts';
import type { FormatHelper } from './FormatHelper.ts';
import type { HairlineTraceValue } from './HairlineTraceValue.ts';

/**
 * Connects the hairlines and the crosshair with the plugin that draws them. A derived trend chooses which traces show a
 * value, in which colour and with which label.
 */
export class HairlinesViewModel {
  protected _plugin: TrazelsHairlinesPlugin | null = null;
  protected _formatHelper!: FormatHelper;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(plugin: TrazelsHairlinesPlugin, formatHelper: FormatHelper): void {
    this._plugin = plugin;
    this._formatHelper = formatHelper;
  }

  /**
   * A listener to "added" with priority 2 finds the new hairline's elements and can fill its flag before it is measured;
   * one to "removed" with priority 1 finds them gone.
   */
  subscribeToDataModelEvents(): void {
    const { hairlines } = this;
    // The collection passes the signal's name first, which is dropped here so that the listeners
    // take just their own arguments. Higher priorities run earlier.
    const listen = (name: string, priority: number, listener: (...args: never[]) => void) =>
      hairlines.addSignalListener(name, (_name, ...args) => listener(...args), null, priority);
    // The plugin is looked up when the signal fires, not now, so the subscription may come before
    // initialize; signals until then have no effect.
    listen('added', 3, (time: number) => this._plugin?.onHairlineAdded(time));
    listen('added', 1, (time: number) => this._plugin?.onHairlineAddedAfter(time));
    listen('removed', 2, (time: number) => this._plugin?.onHairlineRemoved(time));
    // The plugin gets both times because a hairline is known by its time and has no other id.
    listen('changed', 0, (oldTime: number, newTime: number) =>
      this._plugin?.onHairlineChanged(oldTime, newTime),
    );
    listen('selected', 0, (time: number, selected: boolean) =>
      this._plugin?.onHairlineSelected(time, selected),
    );
    listen('crosshairChanged', 0, () => this._plugin?.onCrosshairChanged());
  }

  get trazel(): TrazelExtended {
    return chartOf(this._dataModel);
  }

  get plugin(): TrazelsHairlinesPlugin | null {
    return this._plugin;
  }

  get dataModel(): DataModel {
    return this._dataModel;
  }

  get formatHelper(): FormatHelper {
    return this._formatHelper;
  }

  private get hairlines(): HairlineCollectionData {
    return this._dataModel.hairlines;
  }

  // What the operator does

  addHairline(time: number): void {
    this.hairlines.add(time);
  }

  removeHairline(time: number): void {
    this.hairlines.remove(time);
  }

  updateHairline(time: number, newTime: number): void {
    // From here on the hairline answers to the new time, and a caller that keeps the old one will
    // no longer find it.
    this.hairlines.update(time, newTime);
  }

  hairlineDragFinished(startTime: number, endTime: number): void {
    this.hairlines.dragFinished(startTime, endTime);
  }

  pinHairline(time: number, pin: boolean): void {
    this.hairlines.pin(time, pin);
  }

  selectHairline(time: number, select: boolean): void {
    this.hairlines.select(time, select);
  }

  /** With a trace id, the crosshair shows that trace alone. */
  setCrosshair(time: number | null, showValueOnlyForTraceId: number | null = null): void {
    this.hairlines.updateCrosshair(time, showValueOnlyForTraceId);
  }

  hideCrosshair(): void {
    // Null as the time is what takes the crosshair away.
    this.hairlines.updateCrosshair(null);
  }

  getCrosshair(): CrosshairData {
    return this.hairlines.crosshair;
  }

  // Values

  /** Null without such a hairline. */
  getHairlineValues(time: number): HairlineTraceValue[] | null {
    // A missing hairline comes back as null, which getValues hands on as null.
    return this.getValues(this.hairlines.hairline(time), (trace) => this.showValueForTrace(trace));
  }

  /** Null without a crosshair. */
  getCrosshairValues(): HairlineTraceValue[] | null {
    const crosshair = this.getCrosshair();
    // As a tooltip, the crosshair shows its traces without asking showValueForTrace, so a derived
    // trend's choice does not apply to it.
    return this.getValues(crosshair, (trace) => crosshair.isTooltip() || this.showValueForTrace(trace));
  }

  createHairlineTraceValue(
    time: number,
    value: number | null,
    stringValue: string | null,
    trace: TraceData,
  ): HairlineTraceValue {
    const { trazel } = this;
    const { y, h } = trazel.plotArea;
    const axis = this._dataModel.traces.getYAxesIdx(trace.id) ?? 0;
    // A missing value is placed as NaN. Comparisons with NaN are false, so isInside ends up false
    // without a check of its own. Both edges of the plot count as inside: with a top of 20 and a
    // height of 200, a point at 220 is in and one at 221 is out. Only a null string leads to the
    // number's label; any other text is taken as a state's name.
    const canvasy = trazel.toCanvasY(value ?? Number.NaN, axis);
    return {
      traceId: trace.id,
      selected: trace.selected,
      color: this.getTraceColor(trace),
      isInside: canvasy >= y && canvasy <= y + h,
      yval: value,
      ylabel:
        stringValue === null
          ? this.getValueLabel(value, trace)
          : this._formatHelper.yHairlineStringValueFormatter(stringValue),
      canvasx: trazel.toCanvasX(time),
      canvasy,
    };
  }

  showValueForTrace(trace: TraceData): boolean {
    // One of the points for a derived trend to override; it is asked anew for each value, at
    // hairlines and at the crosshair.
    return trace.visible;
  }

  getTraceColor(trace: TraceData): string {
    return trace.color;
  }

  /** Markup. The crosshair's switches also rule the labels at hairlines. */
  getValueLabel(value: number | null, trace: TraceData): string {
    // Each name needs two switches: with the crosshair off, labels at hairlines show the value
    // alone, even if the switch for units is on. No options or digits are passed on, so the helper
    // takes those configured for the trace's axis.
    const {
      crosshairVisible,
      showTraceLabelWithCrosshair,
      showTraceDescriptionWithCrosshair,
      showTraceUnitWithCrosshair,
    } = this.hairlines;
    return this._formatHelper.yHairlineLabelFormatter(
      value,
      crosshairVisible && showTraceLabelWithCrosshair ? trace.label : null,
      crosshairVisible && showTraceDescriptionWithCrosshair ? trace.description : null,
      crosshairVisible && showTraceUnitWithCrosshair ? trace.units : null,
      trace.id,
    );
  }

  private getValues(
    source: DateValuesData | null,
    isShown: (trace: TraceData) => boolean,
  ): HairlineTraceValue[] | null {
    const { date, values } = source ?? {};
    // Null says that there is nothing to label, while an empty list says that there is a date but
    // no trace to show at it.
    if (!date || !values) return null;
    return values.flatMap(({ traceId, value, enumString }) => {
      const trace = this._dataModel.traces.trace(traceId);
      // An empty list makes flatMap leave the entry out, so the result keeps the order of the
      // values but not their indices; the trace id tells which is which. Zero is a value and
      // stays.
      if (value == null || !trace || !isShown(trace)) return [];
      // A value that is not a number has no place inside the plot.
      const shown = this.createHairlineTraceValue(date, value, enumString, trace);
      return shown.isInside ? [shown] : [];
    });
  }

  // Looks and switches

  /** Empty where the style sheet decides, as is the width. */
  getHairlineColor(): string {
    return this.hairlines.lineColor;
  }

  getHairlineLineWidth(): string {
    const { lineWidth } = this.hairlines;
    // A width of 0 is kept as 0px; only an unset one leaves it to the style sheet.
    return lineWidth == null ? '' : `${lineWidth}px`;
  }

  get clickToAddHairline(): boolean {
    return this.hairlines.clickToAddHairline;
  }

  get doubleClickToRemoveHairline(): boolean {
    return this.hairlines.doubleClickToRemoveHairline;
  }

  get traceInfoVisible(): boolean {
    return this.hairlines.traceInfoVisible;
  }

  get crosshairLineVisible(): boolean {
    // The crosshair's main switch overrules those of its parts, here and in the two getters that
    // follow.
    return this.hairlines.crosshairVisible && this.hairlines.showLineWithCrosshair;
  }

  get crosshairValueLabelsVisible(): boolean {
    return this.hairlines.crosshairVisible && this.hairlines.showValueLabelsWithCrosshair;
  }

  get crosshairTimeLabelVisible(): boolean {
    const { crosshairVisible, showTimeLabelWithCrosshair } = this.hairlines;
    // The time label also disappears with the time axis, whatever the crosshair's switches say.
    return crosshairVisible && showTimeLabelWithCrosshair && this._dataModel.axes.xAxis.visible;
  }

  get valueLabelsVisibleForSelectedHairlineOnly(): boolean {
    return this.hairlines.showValueLabelsForSelectedHairlineOnly;
  }

  get mouseOverToSelectHairline(): boolean {
    return this.hairlines.mouseOverToSelectHairline;
  }

  get snapHairlines(): boolean {
    return this.hairlines.snap;
  }

  get xAxisLabelsVisible(): boolean {
    const { visible, tickLabelVisible } = this._dataModel.axes.xAxis;
    // Hiding the axis hides its labels too, even if their own switch stays on.
    return visible && tickLabelVisible;
  }

  get xAxisLineWidth(): number {
    return this._dataModel.axes.xAxis.lineWidth;
  }
}
