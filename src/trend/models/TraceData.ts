/*
 * Keeps the display settings of one trace and passes its changes on to the parent collection. Most
 * setters with a notice compare first, store next and then call the parent, so an equal value
 * stays silent and a listener already reads the new one. The plain fields and the label are stored
 * without a notice. Scale requests go through the parent too, because a stacked trace's range
 * depends on the other visible traces.
 */
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import type { ScaleMode } from './ScaleMode.ts';
import { TraceAxisData } from './TraceAxisData.ts';
import type { TraceCollectionBase } from './TraceCollectionBase.ts';
import type { ChartAxis } from './TrendChart.ts';
import type { MarkerStyle } from './TrendConstants.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

/** State texts by the decimal text of the value. */
export type EnumStrings = Readonly<Record<string, string | null>>;

/** Lengths in pixels, in turn drawn and blank; an empty list or null draws a solid line. */
export type DashPattern = readonly number[] | null;

/** One trace without its samples. Its collection announces its changes. */
export class TraceData implements IPersistConfiguration {
  /** Names the trace's series in the chart. */
  readonly stringId: string;
  readonly yAxisInfo: TraceAxisData;
  markerSize: number;
  markerStyle: MarkerStyle;
  lineWidth: number;
  lineStyle: DashPattern;
  connectSeparatedPoints: boolean;
  selected = false;
  lastSelected = false;
  enumStrings: EnumStrings | null = {};

  protected readonly log = trendLog(this._logger);
  protected _label: string | null = '';
  protected _units: string | null = '';
  protected _visible = true;
  protected _color: string;
  private _description: string | null = '';
  private _step: boolean;
  private _digitsAfterDecimal: number;

  constructor(
    readonly id: number,
    protected readonly _parent: TraceCollectionBase,
    protected readonly _logger: TrendLogger,
  ) {
    this.stringId = this.generateStringId(id);
    // The parent's defaults are copied once, so a later change of a default doesn't reach this
    // trace. Writing the underscore fields directly keeps construction silent, since the setters
    // would call the parent.
    this._color = _parent.getDefaultColorForTrace(id);
    this.markerSize = _parent.defaultMarkerSize;
    this.markerStyle = _parent.getDefaultMarkerStyleForTrace(id);
    this.lineWidth = _parent.getDefaultLineWidthForTrace(id);
    this.lineStyle = _parent.getDefaultLineStyleForTrace(id);
    this._step = _parent.defaultStep;
    this.connectSeparatedPoints = _parent.defaultConnectSeparatedPoints;
    this._digitsAfterDecimal = _parent.defaultDigitsAfterDecimal;
    // The axis gets this trace as its owner, in the place where the collection passes itself for
    // the shared axis.
    this.yAxisInfo = new TraceAxisData(this, _logger);
  }

  get label(): string {
    // An empty label falls back as null does, so the trace still has a name to show.
    return this._label || this.stringId;
  }

  set label(label: string | null) {
    this._label = label;
  }

  get description(): string | null {
    return this._description;
  }

  set description(description: string | null) {
    if (description === this._description) return;
    this._description = description;
    this._parent.fireDescriptionChanged(this.id, description);
  }

  get units(): string | null {
    return this._units;
  }

  set units(units: string | null) {
    if (units === this._units) return;
    this._units = units;
    this._parent.fireUnitsChanged(this.id, units);
  }

  get visible(): boolean {
    return this._visible;
  }

  set visible(visible: boolean) {
    if (visible === this._visible) return;
    this._visible = visible;
    this._parent.fireVisibleChanged(this.id, visible);
  }

  get color(): string {
    return this._color;
  }

  set color(color: string) {
    if (color === this._color) return;
    this._color = color;
    this._parent.fireColorChanged(this.id, color);
  }

  /**
   * The pattern [4, 2] gives "4,2"; null and an empty list both give an empty text.
   */
  get lineStyleString(): string {
    return this.lineStyle?.join(',') ?? '';
  }

  /** Whether the value holds until the next sample instead of running towards it. */
  get step(): boolean {
    return this._step;
  }

  set step(step: boolean) {
    if (step === this._step) return;
    this._step = step;
    this._parent.fireStepsChanged();
  }

  get enumerated(): boolean {
    return this.enumStrings != null && Object.keys(this.enumStrings).length > 0;
  }

  getEnumString(value: number | string | null | undefined): string | null {
    // The value is looked up by its text, so 1 and "1" find the same state. An unknown value and a
    // state stored as null both give null.
    return this.enumStrings?.[String(value)] ?? null;
  }

  /**
   * Compares the number of keys and then each text, so a new object with equal content isn't
   * announced. Going from {0: 'Off'} to {0: 'Off', 1: 'On'} differs already in the count, 1
   * against 2. Null counts as an empty list here.
   */
  setEnumStrings(enumStrings: EnumStrings | null): void {
    const previous = this.enumStrings ?? {};
    const next = enumStrings ?? {};
    const keys = Object.keys(next);
    const same =
      keys.length === Object.keys(previous).length && keys.every((key) => previous[key] === next[key]);
    this.enumStrings = enumStrings;
    if (!same) {
      this._parent.fireEnumStringsChanged(this.id, enumStrings);
    } else if (keys.length > 0) {
      // Only a repeated list with entries is logged; clearing an already empty one is silent.
      this.log.error`TraceData::setEnumStrings .. Trace (${this.id} received duplicate enum strings array`;
    }
  }

  get digitsAfterDecimal(): number {
    return this._digitsAfterDecimal;
  }

  set digitsAfterDecimal(digits: number) {
    if (digits === this._digitsAfterDecimal) return;
    this._digitsAfterDecimal = digits;
    this._parent.fireDigitsAfterDecimalChanged();
  }

  get unitsInPercentage(): boolean {
    return this._parent.unitsInPercentage;
  }

  /** Whether the trace is saved with the configuration. */
  shouldPersist(): boolean {
    return true;
  }

  /** Whether the trace is a series of the chart. */
  trazelsTrace(): boolean {
    // The collection's updateRangesFromData counts one data column for each trace that answers
    // true, so an override must agree with the columns in the rows.
    return true;
  }

  generateStringId(id: number): string {
    // Pads to at least four digits: 7 gives Trace0007, while 12345 keeps all its digits.
    return `Trace${String(id).padStart(4, '0')}`;
  }

  isZoomed(axis?: ChartAxis): boolean {
    return this._parent.isZoomed(axis);
  }

  isZooming(): boolean {
    return this._parent.isZooming();
  }

  fireScaleChanged(min: number | null | undefined, max: number | null | undefined): void {
    // Adds the id, by which the parent can tell this trace's axis from the others.
    this._parent.fireScaleChanged(min, max, this.id);
  }

  notifyScaleModeChanged(scaleMode: ScaleMode): void {
    this._parent.notifyScaleModeChanged(scaleMode, this.id);
  }

  dropValueWindow(): void {
    this._parent.dropValueWindow([this.id]);
  }

  setScale(min: number | null, max: number | null): void {
    // The parent applies the range since a strip needs the number of visible traces and this one's
    // position. It returns whether the scale moved; without a move nothing is redrawn.
    if (this._parent.setScaleOf(this, min, max)) this.showScale();
  }

  /** Draws the trace on the scale that it was just given, also during a zoom. */
  showScale(): void {
    // The window left by a pan or zoom overrides the axis range, so it has to go before the
    // options are pushed. Unlike the collection's clearValueWindow, this doesn't ask whether the
    // values are zoomed.
    this.dropValueWindow();
    this._parent.pushAxisOptions();
  }

  loadConfiguration(_config: unknown): void {}

  /**
   * The selection is written only if the parent persists it; spreading null adds no key at all.
   * The axis saves itself under its own name.
   */
  saveConfiguration(): Record<string, unknown> {
    return {
      id: this.id,
      description: this.description,
      units: this.units,
      visible: this.visible,
      color: this.color,
      lineWidth: this.lineWidth,
      lineStyle: this.lineStyle,
      step: this.step,
      connectSeparatedPoints: this.connectSeparatedPoints,
      ...(this._parent.persistSelection ? { selected: this.selected } : null),
      markerStyle: this.markerStyle,
      digitsAfterDecimal: this.digitsAfterDecimal,
      [this.yAxisInfo.persistName]: this.yAxisInfo.saveConfiguration(),
    };
  }

  get persistName(): string {
    return this.stringId;
  }
}
