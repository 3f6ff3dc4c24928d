import type { PointCallback, SeriesOptions } from '#chart/ChartOptions.ts';
import type { ScaleMode } from './ScaleMode.ts';
import { SignalBase } from './SignalBase.ts';
import { type DashPattern, type EnumStrings, TraceData } from './TraceData.ts';
import type { ChartAxis, ChartOptions, TrendChart } from './TrendChart.ts';
import { type MarkerStyle, TrendConstants } from './TrendConstants.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

/** What the traces need of the trend that they belong to. */
export interface TraceCollectionContext {
  readonly trazel: TrendChart | null;
  readonly traceCanvas: Pick<SignalBase, 'addSignalListener'> & {
    readonly markerStyleLookup: ReadonlyMap<string, PointCallback>;
    readonly zooming: boolean;
    isZoomed(axis?: ChartAxis): boolean;
  };
  readonly axes: { readonly isStackedYAxis: boolean; readonly trazelOptions: ChartOptions };
  /** Whether each trace has a y axis of its own. */
  readonly multiScale: boolean;
  readonly unitsInPercentage: boolean;
  dataTraceCountMatchsTrazelsTraceCount(count: number): boolean;
}

/** The looks that a user chose for new traces, by trace id. */
export interface TraceCollectionDefaults {
  colors: string[];
  widths: number[];
  styles: DashPattern[];
  markers: MarkerStyle[];
}

/**
 * The traces of one trend, each in the slot of its id: their defaults, selection, signals and looks in the chart.
 */
export abstract class TraceCollectionBase extends SignalBase {
  multiSelectEnabled = true;
  /** Added on both sides of a selected trace's line. */
  selectedBorderWidth = 0.5;
  highlightCircleSize = 0;
  defaultColors: readonly string[] | null = null;
  defaultLineStyle: DashPattern = null;
  defaultLineWidth = 1;
  defaultStep = false;
  defaultConnectSeparatedPoints = false;
  defaultDigitsAfterDecimal = 2;
  defaultMarkerSize = 5;
  defaultMarkerStyle: MarkerStyle = TrendConstants.MarkerStyle.none;
  /** Shows a lone value between gaps, which a line alone wouldn't. */
  defaultIsolatedPointMarkerStyle: MarkerStyle = TrendConstants.MarkerStyle.x;
  readonly persistSelection: boolean = true;

  protected readonly log = trendLog(this._logger);
  protected _dataModel: TraceCollectionContext | null = null;
  /** Set while many traces change, so that one signal can follow for all. */
  protected _updateEventsSuspended = false;
  private readonly slots: (TraceData | null)[];
  private displayOrder: readonly number[] | null = null;
  private userDefaults: TraceCollectionDefaults = { colors: [], widths: [], styles: [], markers: [] };

  constructor(protected readonly _logger: TrendLogger) {
    super();
    this.slots = new Array<TraceData | null>(this.maxTraces).fill(null);
  }

  initialize(dataModel: TraceCollectionContext): void {
    this._dataModel = dataModel;
  }

  abstract notifyScaleModeChanged(scaleMode: ScaleMode, id?: number): void;
  /** Gives a trace its own scale, without drawing it. Returns whether anything changed. */
  abstract setScaleOf(trace: TraceData, min: number | null, max: number | null): boolean;

  allocateTrace(traceId: number): TraceData {
    return new TraceData(traceId, this, this._logger);
  }

  /** Read once, when the slots are made. */
  get maxTraces(): number {
    return 32;
  }

  traces(): TraceData[] {
    return this.slots.filter((trace) => trace != null);
  }

  get count(): number {
    return this.traces().length;
  }

  /** The traces that are series of the chart. */
  trazelsTraces(): TraceData[] {
    return this.traces().filter((trace) => trace.trazelsTrace());
  }

  get trazelsTracesCount(): number {
    return this.trazelsTraces().length;
  }

  get ids(): number[] {
    return this.traces().map(({ id }) => id);
  }

  get visibleIds(): number[] {
    return this.traces()
      .filter(({ visible }) => visible)
      .map(({ id }) => id);
  }

  trace(traceId: number | null | undefined): TraceData | null {
    return this.traceInSlot(traceId, 'trace');
  }

  traceByStringId(stringId: string): TraceData | null {
    return this.traces().find((trace) => trace.stringId === stringId) ?? null;
  }

  get selected(): number[] {
    return this.traces()
      .filter(({ selected }) => selected)
      .map(({ id }) => id);
  }

  clearSelection(): void {
    this.changeSelection(() => false);
  }

  unselect(id: number): void {
    this.changeSelection((trace) => trace.selected && trace.id !== id);
  }

  select(id: number, deselectOthers = true): void {
    this.changeSelection((trace) => trace.id === id || (trace.selected && !deselectOthers));
  }

  get lastSelected(): number {
    return this.slots.findIndex((trace) => trace?.lastSelected);
  }

  set lastSelected(id: number) {
    for (const trace of this.traces()) trace.lastSelected = trace.id === id;
    this.signalChanged('lastSelected', id);
  }

  get firstSelected(): TraceData | null {
    return this.sortedExistingTraces().find(({ selected }) => selected) ?? null;
  }

  get anyTraceSelected(): boolean {
    return this.traces().some(({ selected }) => selected);
  }

  get firstVisible(): TraceData | null {
    return this.sortedExistingTraces().find(({ visible }) => visible) ?? null;
  }

  /** Ids in the order of display; may name traces that no longer exist. */
  get sortedTraces(): readonly number[] {
    return this.displayOrder ?? this.ids;
  }

  set sortedTraces(ids: readonly number[] | null) {
    this.displayOrder = ids;
    this.signalChanged('sortedTraces', ids);
    this.updateOptions();
  }

  setColors(traceIds: readonly number[], colors: readonly (string | null | undefined)[]): boolean {
    let changed = false;
    const wasSuspended = this._updateEventsSuspended;
    this._updateEventsSuspended = true;
    for (const [index, id] of traceIds.entries()) {
      const trace = this.trace(id);
      const color = colors[index];
      if (trace && color && color !== trace.color) {
        trace.color = color;
        changed = true;
      }
    }
    this._updateEventsSuspended = wasSuspended;
    if (changed) this.fireColorsChanged();
    return changed;
  }

  fireTraceAdded(traceId: number): void {
    this.announceAndDraw('added', traceId);
  }

  fireTraceRemoved(traceId: number): void {
    this.announceAndDraw('removed', traceId);
  }

  fireTraceUpdated(traceId: number): void {
    this.announceAndDraw('updated', traceId);
  }

  fireTracesChanged(): void {
    this.announceAndDraw('traces');
  }

  fireSelectionChanged(): void {
    this.announceAndDraw('selection');
  }

  fireDescriptionChanged(id: number, description: string | null): void {
    this.announce('description', id, description);
  }

  fireUnitsChanged(id: number, units: string | null): void {
    this.announce('units', id, units);
  }

  fireVisibleChanged(id: number, visible: boolean): void {
    this.announceAndDraw('visible', id, visible);
  }

  fireColorChanged(id: number, color: string): void {
    this.announceAndDraw('color', id, color);
  }

  fireColorsChanged(): void {
    this.announceAndDraw('colors');
  }

  fireLineStylesChanged(): void {
    this.announceAndDraw('lineStyles');
  }

  fireLineWidthsChanged(): void {
    this.announceAndDraw('lineWidths');
  }

  fireStepsChanged(): void {
    this.announceAndDraw('steps');
  }

  /** Not held back while signals are suspended: no collective signal tells of state texts. */
  fireEnumStringsChanged(id: number, enumStrings: EnumStrings | null): void {
    this.signalChanged('enumStringsChanged', id, enumStrings);
  }

  fireMarkerSizesChanged(): void {
    this.announceAndDraw('markerSizes');
  }

  fireMarkerStylesChanged(): void {
    this.announceAndDraw('markerStyles');
  }

  fireDigitsAfterDecimalChanged(): void {
    this.announce('digitsAfterDecimal');
  }

  /** Without an id, the scale is the one that all traces share. */
  fireScaleChanged(min: number | null | undefined, max: number | null | undefined, id?: number): void {
    this.announce('scale', id, min, max);
  }

  fireScaleModeChanged(scaleMode: ScaleMode, id?: number): void {
    this.announce('scaleMode', id, scaleMode);
  }

  /** Makes the chart forget the view that a zoom or a pan gave these traces, or all; traces on one scale keep theirs. */
  dropValueWindow(traceIds?: readonly number[] | null): void {
    if (!traceIds || this._dataModel?.multiScale) this._dataModel?.trazel?.deleteValueWindow(traceIds);
  }

  pushAxisOptions(blockRedraw = false): void {
    const model = this._dataModel;
    model?.trazel?.updateOptions(model.axes.trazelOptions, blockRedraw);
  }

  getDefaultColorForTrace(id: number): string {
    const general = this.defaultColors?.length ? this.defaultColors[id % this.defaultColors.length] : 'grey';
    return entryOr(this.userDefaults.colors, id, general as string);
  }

  getDefaultLineStyleForTrace(id: number): DashPattern {
    return entryOr(this.userDefaults.styles, id, this.defaultLineStyle);
  }

  getDefaultLineWidthForTrace(id: number): number {
    return entryOr(this.userDefaults.widths, id, this.defaultLineWidth);
  }

  getDefaultMarkerStyleForTrace(id: number): MarkerStyle {
    return entryOr(this.userDefaults.markers, id, this.defaultMarkerStyle);
  }

  findFirstUnusedTrace(): number | null {
    const slot = this.slots.indexOf(null);
    return slot < 0 ? null : slot;
  }

  /** Without an id the lowest free slot is taken. */
  add(traceId: number | null = null, fireAddedEvent = true): TraceData | null {
    const id = traceId ?? this.findFirstUnusedTrace();
    if (id == null) return null;
    if (!(id in this.slots)) {
      this.log.error`Invalid trace Id: ${id}. Trace not added.`;
      return null;
    }
    if (this.slots[id]) {
      this.log.warn`Trace Id: ${id} already exists.`;
      return null;
    }
    const trace = this.allocateTrace(id);
    this.slots[id] = trace;
    if (fireAddedEvent) this.fireTraceAdded(id);
    return trace;
  }

  remove(traceId: number, fireEvent = true): boolean {
    const trace = this.traceInSlot(traceId, 'remove');
    if (!trace) return false;
    if (trace.selected) {
      trace.selected = false;
      if (fireEvent) this.fireSelectionChanged();
    }
    this.dropValueWindow([traceId]);
    this.slots[traceId] = null;
    if (fireEvent) this.fireTraceRemoved(traceId);
    return true;
  }

  /** Fills free slots until there are that many traces. */
  reserve(count: number): void {
    for (let id = 0; id < this.slots.length && this.count < count; id++) {
      if (!this.slots[id]) this.add(id);
    }
  }

  isZooming(): boolean {
    return this._dataModel?.traceCanvas.zooming ?? false;
  }

  isZoomed(axis?: ChartAxis): boolean {
    return this._dataModel?.traceCanvas.isZoomed(axis) ?? false;
  }

  get unitsInPercentage(): boolean {
    return this._dataModel?.unitsInPercentage ?? false;
  }

  setDefaults(defaults: Partial<TraceCollectionDefaults> | null | undefined): void {
    if (!defaults) {
      this.log.info`No trace collection defaults defined`;
      return;
    }
    const { colors, widths, styles, markers } = this.userDefaults;
    this.userDefaults = {
      colors: defaults.colors ?? colors,
      widths: defaults.widths ?? widths,
      styles: defaults.styles ?? styles,
      markers: defaults.markers ?? markers,
    };
  }

  getDefaults(): TraceCollectionDefaults {
    return { ...this.userDefaults };
  }

  /** Makes the looks of the present traces, in their order, those of the first slots. */
  saveDefaults(): void {
    const { colors, widths, styles, markers } = this.userDefaults;
    for (const [index, trace] of this.traces().entries()) {
      colors[index] = trace.color;
      widths[index] = trace.lineWidth;
      styles[index] = trace.lineStyle;
      markers[index] = trace.markerStyle;
    }
  }

  clearDefaults(): void {
    this.userDefaults = { colors: [], widths: [], styles: [], markers: [] };
  }

  updateOptions(): void {
    if (!this._updateEventsSuspended) this._dataModel?.trazel?.updateOptions(this.trazelOptions);
  }

  get trazelsVisibility(): boolean[] | null {
    const visibility = this.trazelsTraces().map(({ visible }) => visible);
    return visibility.length > 0 ? visibility : null;
  }

  /** The labels of the chart's columns. */
  get trazelsLabels(): string[] {
    return ['Time', ...this.trazelsTraces().map(({ stringId }) => stringId)];
  }

  get traceDescriptions(): (string | null)[] {
    return this.trazelsTraces().map(({ description }) => description);
  }

  get traceLabels(): string[] {
    return this.trazelsTraces()
      .filter(({ visible }) => visible)
      .map(({ label }) => label);
  }

  get trazelOptions(): ChartOptions {
    return {
      visibility: this.trazelsVisibility,
      series: Object.fromEntries(
        this.trazelsTraces().map((trace) => [trace.stringId, this.getTrazelTraceOptions(trace)]),
      ),
      digitsAfterDecimal: this.defaultDigitsAfterDecimal,
      highlightCircleSize: this.highlightCircleSize,
    };
  }

  /**
   * Every option is named, null for the chart's default: the chart would keep what it was last told, also about
   * an earlier trace of the same slot.
   */
  getTrazelTraceOptions(trace: TraceData): SeriesOptions {
    const { none } = TrendConstants.MarkerStyle;
    const style = trace.markerStyle || this.getDefaultMarkerStyleForTrace(trace.id);
    // The chart marks isolated points of a trace without markers too.
    const pointStyle = style && style !== none ? style : this.defaultIsolatedPointMarkerStyle;
    const drawPoint = this._dataModel?.traceCanvas.markerStyleLookup.get(pointStyle) ?? null;
    return {
      drawPointCallback: drawPoint,
      drawHighlightPointCallback: drawPoint,
      pointSize: trace.markerSize > 0 ? trace.markerSize : null,
      drawPoints: Boolean(trace.markerStyle) && trace.markerStyle !== none && trace.markerSize > 0,
      stepPlot: trace.step ?? this.defaultStep,
      connectSeparatedPoints: trace.connectSeparatedPoints ?? this.defaultConnectSeparatedPoints,
      color: trace.color || null,
      strokeWidth: trace.lineWidth + (trace.selected ? 2 * this.selectedBorderWidth : 0),
      strokePattern: trace.lineStyle,
    };
  }

  /** The index of the chart's y axis for a trace; without an id, of the axis that all traces share. */
  getYAxesIdx(traceId?: number | null): number | null {
    return this._dataModel?.multiScale ? Math.max(0, this.ids.indexOf(traceId ?? -1)) : 0;
  }

  getYAxesName(index: number | null): string {
    return index ? `y${index + 1}` : 'y';
  }

  getValueForHairline(traceId: number, time: number): number | null {
    return this.trace(traceId)
      ? (this._dataModel?.trazel?.getClosestValue(traceId, time)?.yval ?? null)
      : null;
  }

  /** The existing traces in the order of display. */
  protected sortedExistingTraces(): TraceData[] {
    return this.sortedTraces.map((id) => this.trace(id)).filter((trace) => trace != null);
  }

  private traceInSlot(slot: number | null | undefined, operation: string): TraceData | null {
    const trace = this.slots[slot ?? -1] ?? null;
    if (trace && trace.id !== slot) {
      throw new Error(
        `${operation}(): Expected trace at index ${slot} to have an id of ${slot}. Instead it was ${trace.id}`,
      );
    }
    return trace;
  }

  private changeSelection(isSelected: (trace: TraceData) => boolean): void {
    let changed = false;
    for (const trace of this.traces()) {
      const selected = isSelected(trace);
      changed ||= selected !== trace.selected;
      trace.selected = selected;
    }
    if (changed) this.fireSelectionChanged();
  }

  protected announce(name: string, ...args: unknown[]): void {
    if (!this._updateEventsSuspended) this.signalChanged(name, ...args);
  }

  private announceAndDraw(name: string, ...args: unknown[]): void {
    this.announce(name, ...args);
    this.updateOptions();
  }
}

/** An entry that the list covers counts, whatever it holds. */
function entryOr<T>(list: readonly T[], index: number, otherwise: T): T {
  return index < list.length ? (list[index] as T) : otherwise;
}
