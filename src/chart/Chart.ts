import { CanvasRenderer } from './CanvasRenderer.ts';
import { ChartLayout } from './ChartLayout.ts';
import type {
  Area,
  AxisOptionLookup,
  ChartOptions,
  OpenRange,
  Range,
  SeriesOptions,
} from './ChartOptions.ts';
import type { ChartEvent, ChartEventHandlers, ChartEvents } from './ChartPlugin.ts';
import { ChartSurface } from './ChartSurface.ts';
import { DataHandler } from './DataHandler.ts';
import { type ChartDataRows, DataTable, type Samples } from './DataTable.ts';
import { drawCircle } from './drawCircle.ts';
import { type CanvasPoint, GestureContext } from './GestureContext.ts';
import type { InteractionModel } from './InteractionModel.ts';
import { OptionStore } from './OptionStore.ts';
import { firstRowFrom, samplesInView } from './rows.ts';
import { SeriesPoints } from './SeriesPoints.ts';
import { ValueAxis, valueAxisName } from './ValueAxis.ts';
import { ZoomAnimation, type ZoomView } from './ZoomAnimation.ts';

/** Lowest and highest value of each series, by its label. */
export type SeriesExtremes = Record<string, OpenRange>;

type EventDetails<Name extends keyof ChartEvents> = Omit<ChartEvents[Name], keyof ChartEvent>;

/**
 * A time-series chart on a canvas. It draws the lines of its series; axes, grids and all else come from plugins.
 *
 * A full redraw (`predraw_`) lays the chart out and takes the series out of the data. A plain `draw` shows the present
 * windows in the layout as it is, which is all that a pan or a zoom needs.
 *
 * Nothing is in the page until `initialise` is called, so that a subclass can set its fields first.
 */
export class Chart extends ChartSurface {
  readonly layout = new ChartLayout();
  readonly gestureContext = new GestureContext();
  /** The renderer and the data handler are made anew by every full redraw. */
  renderer: CanvasRenderer | null = null;
  dataHandler = new DataHandler();
  /** The time window that the options, a zoom or a pan set; without one all data is shown. */
  dateWindow: Range | null = null;
  valueAxes: ValueAxis[] = [];
  /** Whether the chart counts as zoomed: `x` along the time axis, `y` along the value axes. */
  zoomed_x_ = false;
  zoomed_y_ = false;

  /** Each series' value axis at the last full redraw; the options may already name another. */
  private axesOfSeries = new Map<string, number>();
  private readonly options = new OptionStore();
  private readonly table = new DataTable();
  /** The visible series. */
  private series: { name: string; samples: Samples }[] = [];
  private plugins: { plugin: object; handlers: ChartEventHandlers }[] = [];
  private animation: ZoomAnimation | null = null;
  private highlightedRow = -1;
  private isDrawing = false;
  private isRedrawDue = false;

  constructor(element: HTMLElement, options: ChartOptions = {}) {
    super(element);
    this.takeOptions(options);
  }

  /** Builds the chart's elements and activates its plugins. */
  initialise(): this {
    this.createInterface_();
    this.listenToInput(this.option('interactionModel') ?? {});
    const plugins = this.option('plugins') ?? [];
    // Events go to the last plugin first.
    this.plugins = plugins.map((plugin) => ({ plugin, handlers: plugin.activate(this) })).reverse();
    return this;
  }

  override destroy(): void {
    this.endAnimation();
    this.plugins = [];
    for (const plugin of this.option('plugins') ?? []) plugin.destroy?.();
    super.destroy();
  }

  // Options and data

  updateOptions(options: ChartOptions, blockRedraw = false): void {
    this.takeOptions(options);
    if (!blockRedraw) this.predraw_();
  }

  option<Name extends keyof ChartOptions>(name: Name): NonNullable<ChartOptions[Name]> | null {
    return this.options.ofChart(name);
  }

  /** The series' option, the chart's where the series has none. */
  seriesOption<Name extends keyof SeriesOptions>(
    name: Name,
    series: string,
  ): NonNullable<SeriesOptions[Name]> | null {
    return this.options.ofSeries(name, series);
  }

  /** The options of the axis "x", "y", "y2" and so on. */
  axisOptions(axis: string): AxisOptionLookup {
    return this.options.ofAxis(axis);
  }

  /** The column names: the time's, then the series'. */
  get labels(): readonly string[] {
    return this.option('labels') ?? [];
  }

  /** The rows last handed over as data. */
  get rows(): ChartDataRows | null {
    return this.table.rows;
  }

  /** A series' samples, drawn or not; null without such a column. */
  samplesOf(series: string): Samples | null {
    const column = this.labels.indexOf(series);
    return column > 0 && column < this.table.width ? this.table.samples(column) : null;
  }

  /** The index of the row nearest in time, of two the earlier; -1 without rows. */
  findClosestRowByXVal(time: number): number {
    const { times, length } = this.table;
    const next = firstRowFrom(times, time, length);
    if (next === 0 && length > 0) return 0;
    const isPreviousNearer =
      next === length || time - (times[next - 1] as number) <= (times[next] as number) - time;
    return isPreviousNearer ? next - 1 : next;
  }

  rowTime(row: number): number | null {
    return this.rows?.[row]?.[0] ?? null;
  }

  private takeOptions(options: ChartOptions): void {
    this.options.merge(options);
    if (options.data !== undefined) this.table.set(options.data);
    const { dateWindow } = options;
    // Live data arrives with a window of its own. It must not tear the view from the hand or the zoom that moves it.
    if (dateWindow === undefined || this.animation?.to.x || this.gestureContext.isHoldingView) return;
    const [from, to] = dateWindow ?? [];
    this.dateWindow = from != null && to != null ? [from, to] : null;
    if (!options.isZoomedIgnoreProgrammaticZoom) this.zoomed_x_ = this.dateWindow !== null;
  }

  // Drawing

  override resize(width: number, height: number): void {
    if (this.isDestroyed) return;
    this.width = width;
    this.height = height;
    this.fitCanvases();
    this.predraw_();
  }

  /** The full redraw, after a change of options, data or size. */
  predraw_(): void {
    this.drawOnce(() => {
      if (this.pixelRatio !== window.devicePixelRatio) this.fitCanvases();
      this.dataHandler = this.createDataHandler_();
      this.layOut();
      this.createValueAxes();
      for (const context of [this.interactiveContext, this.drawingContext]) {
        // Drops what the last drawing may have left behind.
        context.restore();
        context.save();
      }
      this.renderer = this.createRenderer_();
      this.fireEvent('predraw', {});
      this.series = this.labels
        .slice(0, this.table.width)
        .flatMap((name, column) =>
          column > 0 && this.isShown(name, column)
            ? [{ name, samples: this.dataHandler.extractSeries(this.table, column) }]
            : [],
        );
      this.drawWindows();
    });
  }

  /** Whether a series is still wanted, drawn or not. */
  protected isPresent(_series: string): boolean {
    return true;
  }

  /** Whether a series is drawn. */
  protected isShown(_series: string, column: number): boolean {
    return this.option('visibility')?.[column - 1] !== false;
  }

  /** Draws the present windows in the present layout. */
  draw(): void {
    if (this.renderer) this.drawOnce(() => this.drawWindows());
  }

  /** A redraw that a plugin asks for in the middle of one waits for its end. */
  private drawOnce(draw: () => void): void {
    if (this.isDestroyed) return;
    if (this.isDrawing) {
      this.isRedrawDue = true;
      return;
    }
    this.isDrawing = true;
    try {
      draw();
    } finally {
      this.isDrawing = false;
    }
    if (this.isRedrawDue) {
      this.isRedrawDue = false;
      this.predraw_();
      return;
    }
    this.drawHighlight();
    this.fireEvent('didDrawChart', { canvas: this.canvas, drawingContext: this.drawingContext });
  }

  private drawWindows(): void {
    const { layout, table } = this;
    layout.timeRange = this.xRange;
    this.computeYAxisRanges_(this.gatherExtremes(layout.timeRange));
    layout.findTicks(this);
    layout.findColumns(table.times, table.length, this.pixelRatio);
    this.renderer?.render();
  }

  /** The samples in view of every series that is drawn. */
  pointsInView(): SeriesPoints[] {
    const { plotArea, timeRange } = this.layout;
    return this.series.map(({ name, samples }) => {
      const bridge = this.seriesOption('connectSeparatedPoints', name) ?? false;
      const inView = samplesInView(samples, timeRange, bridge);
      return new SeriesPoints(name, inView, this.axisOf(name), plotArea, timeRange);
    });
  }

  /** The lowest and highest values of what a time window shows. */
  private gatherExtremes(window: Range): SeriesExtremes {
    return Object.fromEntries(
      this.series.map(({ name, samples }) => {
        const step = this.seriesOption('stepPlot', name) ?? false;
        const shown = samplesInView(
          samples,
          window,
          this.seriesOption('connectSeparatedPoints', name) ?? false,
        );
        // A step line keeps its value up to the window's end and never shows the next one.
        if (step && (shown.times[shown.end - 1] as number) > window[1]) shown.end--;
        return [name, this.dataHandler.getExtremeYValues(shown, window, step, name)];
      }),
    );
  }

  /** Gives every value axis its range: the zoomed one, else that of its options, else the data's. */
  computeYAxisRanges_(extremes: SeriesExtremes): void {
    for (const axis of this.valueAxes) {
      const ofAxis = Object.entries(extremes).filter(([name]) => this.axisOf(name) === axis);
      axis.computeRange(
        ofAxis.map(([, range]) => range),
        (this.option('yRangePad') ?? 0) / (this.plotArea.h || 1),
      );
    }
  }

  protected createDataHandler_(): DataHandler {
    return new DataHandler();
  }

  protected createRenderer_(): CanvasRenderer {
    return new CanvasRenderer(this, this.canvas, this.drawingContext, this.layout);
  }

  private layOut(): void {
    const { layout, width, height } = this;
    layout.plotArea = { x: 0, y: 0, w: width, h: height };
    this.fireEvent('layout', {
      reserveSpaceLeft: (pixels) => layout.reserve('left', pixels),
      reserveSpaceTop: (pixels) => layout.reserve('top', pixels),
      reserveSpaceRight: (pixels) => layout.reserve('right', pixels),
      reserveSpaceBottom: (pixels) => layout.reserve('bottom', pixels),
    });
    layout.reserve('right', this.option('rightGap') ?? 0);
  }

  private createValueAxes(): void {
    const { valueAxes: previous, axesOfSeries: before } = this;
    const names = this.labels.slice(1);
    this.axesOfSeries = new Map(names.map((name) => [name, this.seriesOption('axis', name) ?? 0]));
    const count = Math.max(0, ...this.axesOfSeries.values()) + 1;
    this.valueAxes = Array.from({ length: count }, (_, index) => {
      const axis = new ValueAxis(index, this.axisOptions(valueAxisName(index)));
      // Where series come or go, the others take their windows along to their new axes. Until the next data, one that has gone
      // may name the axis that another has now.
      const ofAxis = names.filter((name) => before.has(name) && this.axesOfSeries.get(name) === index);
      const series = ofAxis.find((name) => this.isPresent(name)) ?? ofAxis[0];
      const { valueWindow, computedRange } = previous[before.get(series ?? '') ?? -1] ?? axis;
      return Object.assign(axis, { valueWindow, computedRange });
    });
  }

  // The view

  /** The rectangle in which the series are drawn. */
  get plotArea(): Area {
    return this.layout.plotArea;
  }

  /** The time at the left and the right edge of the plot area. */
  get xRange(): Range {
    const [from, to] = this.dateWindow ?? this.dataRange;
    // A window of no length shows the second around it.
    return from === to ? [from - 500, to + 500] : [from, to];
  }

  /** The first and the last row's time. */
  get dataRange(): Range {
    const { times, length } = this.table;
    return length > 0 ? [times[0] as number, times[length - 1] as number] : [0, 1];
  }

  /** What each value axis shows. */
  get yRanges(): Range[] {
    return this.valueAxes.map(({ computedRange: [low, high] }) => [low, high]);
  }

  get yAxisCount(): number {
    return this.valueAxes.length;
  }

  /** The value axis of a series. */
  axisOf(series: string): ValueAxis {
    return this.valueAxes[this.axesOfSeries.get(series) ?? 0] as ValueAxis;
  }

  toCanvasX(time: number): number {
    const [from, to] = this.xRange;
    return this.plotArea.x + ((time - from) / (to - from)) * this.plotArea.w;
  }

  toTime(canvasx: number): number {
    const [from, to] = this.xRange;
    return from + ((canvasx - this.plotArea.x) / this.plotArea.w) * (to - from);
  }

  /** The height on the canvas at which a value stands; not-a-number where the chart has no such axis. */
  toCanvasY(value: number, axis = 0): number {
    return this.plotArea.y + (this.valueAxes[axis]?.toFraction(value) ?? Number.NaN) * this.plotArea.h;
  }

  toValue(canvasy: number, axis = 0): number {
    return this.valueAxes[axis]?.fromFraction((canvasy - this.plotArea.y) / this.plotArea.h) ?? Number.NaN;
  }

  /** Where the pointer or the chart's first finger is, also while the page is shown enlarged. */
  toCanvasPoint(event: MouseEvent | TouchEvent): CanvasPoint {
    const pointers = 'changedTouches' in event ? [...event.targetTouches, ...event.changedTouches] : [event];
    return this.toCanvasPoints(pointers.slice(0, 1))[0] as CanvasPoint;
  }

  toCanvasPoints(pointers: Iterable<{ clientX: number; clientY: number }>): CanvasPoint[] {
    const box = this.graphElement.getBoundingClientRect();
    const scale = box.width > 0 ? this.width / box.width : 1;
    return Array.from(pointers, ({ clientX, clientY }) => ({
      x: (clientX - box.left) * scale,
      y: (clientY - box.top) * scale,
    }));
  }

  /** The row nearest to a canvas position among those where a series in view has a value, -1 without one. */
  findClosestRow(canvasx: number): number {
    const time = this.toTime(canvasx);
    let closest = -1;
    let distance = Number.POSITIVE_INFINITY;
    for (const { samples } of this.layout.points) {
      const { times, absent, start, end } = samples;
      const middle = Math.max(firstRowFrom(times, time, end), start);
      let before = middle - 1;
      while (before >= start && absent[before]) before--;
      let after = middle;
      while (after < end && absent[after]) after++;
      for (const row of [before, after]) {
        const away = Math.abs((times[row] as number) - time);
        if (row < start || row >= end || away > distance || (away === distance && row > closest)) continue;
        closest = row;
        distance = away;
      }
    }
    return closest;
  }

  // Zoom

  /** Whether the view is zoomed along one kind of axis; without a kind, along any. */
  isZoomed(axis?: 'x' | 'y' | null): boolean {
    return (axis !== 'y' && this.zoomed_x_) || (axis !== 'x' && this.zoomed_y_);
  }

  /**
   * Moves the view, at once where zooms are not animated; a direction that is null stays. `done` runs exactly once, with
   * true when another zoom took over.
   */
  animateZoom(to: ZoomView, done: (isReplaced: boolean) => void = () => {}): void {
    this.endAnimation(true);
    const from = { x: this.xRange, y: this.yRanges };
    // Takes away the band that marked the new view.
    this.clearInteractiveCanvas();
    const show = (view: ZoomView) => {
      this.showView(view);
      this.draw();
    };
    // A hidden page gets no animation frames; the zoom would never end.
    if (!this.option('animatedZooms') || document.hidden) {
      show(to);
      done(false);
      return;
    }
    this.animation = new ZoomAnimation(from, to, show, (isReplaced) => {
      this.animation = null;
      done(isReplaced);
    });
  }

  /** Takes a zoom that is still moving to its end. Whoever reads the view to change it comes here first. */
  endAnimation(isReplaced = false): void {
    this.animation?.end(isReplaced);
  }

  private showView({ x, y }: ZoomView): void {
    if (x) this.dateWindow = [...x];
    for (const [index, axis] of this.valueAxes.entries()) {
      const range = y?.[index];
      if (range) axis.valueWindow = [...range];
    }
  }

  // Events

  /** Hands an event to the plugins; tells whether one of them prevented what comes next. */
  fireEvent<Name extends keyof ChartEvents>(name: Name, details: EventDetails<Name>): boolean {
    const event = {
      ...details,
      trazel: this,
      defaultPrevented: false,
      propagationStopped: false,
      preventDefault() {
        this.defaultPrevented = true;
      },
      stopPropagation() {
        this.propagationStopped = true;
      },
    };
    for (const { plugin, handlers } of this.plugins) {
      handlers[name]?.call(plugin, event as never);
      if (event.propagationStopped) break;
    }
    return event.defaultPrevented;
  }

  private listenToInput({ willDestroyContextMyself, ...handlers }: InteractionModel): void {
    const { gestureContext, mouseEventElement } = this;
    for (const [name, handler] of Object.entries(handlers)) {
      const listener = (event: Event) => handler(event as never, this, gestureContext);
      const type = name === 'mousewheel' ? 'wheel' : name;
      this.addAndTrackEvent(mouseEventElement, type, listener, { passive: false });
    }
    if (!willDestroyContextMyself) this.addAndTrackEvent(document, 'mouseup', () => gestureContext.destroy());
    // The system took the touch away; no end will follow.
    this.addAndTrackEvent(mouseEventElement, 'touchcancel', () => gestureContext.destroy());
    this.addAndTrackEvent(mouseEventElement, 'mousemove', (event: MouseEvent) => {
      if (this.option('highlightCircleSize'))
        this.highlight(this.findClosestRow(this.toCanvasPoint(event).x));
    });
    this.addAndTrackEvent(mouseEventElement, 'mouseleave', () => this.clearHighlight());
  }

  // Marks on the samples of one row

  highlight(row: number): void {
    if (row === this.highlightedRow) return;
    this.clearHighlight();
    this.highlightedRow = row;
    this.drawHighlight();
  }

  clearHighlight(): void {
    if (this.highlightedRow >= 0) this.clearInteractiveCanvas();
    this.highlightedRow = -1;
  }

  private drawHighlight(): void {
    if (this.highlightedRow < 0) return;
    this.clearInteractiveCanvas();
    const radius = this.option('highlightCircleSize') ?? 0;
    for (const points of this.layout.points) {
      const index = this.highlightedRow - points.samples.start;
      if (index < 0 || index >= points.length || !Number.isFinite(points.value(index))) continue;
      const draw = this.seriesOption('drawHighlightPointCallback', points.name) ?? drawCircle;
      const color = this.seriesOption('color', points.name) ?? '';
      draw(
        this,
        points.name,
        this.interactiveContext,
        points.canvasx(index),
        points.canvasy(index),
        color,
        radius,
      );
    }
  }
}
