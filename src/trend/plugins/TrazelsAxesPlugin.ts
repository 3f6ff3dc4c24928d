import type { Area } from '#chart/ChartOptions.ts';
import type { ChartEventHandlers, DrawEvent, LayoutEvent } from '#chart/ChartPlugin.ts';
import { sharpenHalf, sharpenHalfDown, sharpenHalfUp, sharpenRound, sharpenWidth } from '#chart/sharpen.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { AxisData } from '#trend/models/AxisData.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { AxesViewModel } from '#trend/viewmodels/AxesViewModel.ts';
import type { AxisTickX, AxisTickY } from '#trend/viewmodels/AxisTick.ts';
import { alignAtPoint } from './alignAtPoint.ts';
import { LABEL_SPACING, placeTimeLabels } from './placeTimeLabels.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

type AxisTicksY = readonly (readonly AxisTickY[] | undefined)[];
type AnyTick = Partial<AxisTickX & AxisTickY>;
type Line = [x1: number, y1: number, x2: number, y2: number];

/** Narrower charts leave out the labels at the window's ends where the labels are responsive. */
const TINY_WIDTH = 450;
/** Wanted pixels for each responsive time label, by the width up to which they hold. */
const PIXELS_PER_LABEL = [
  { below: 750, pixels: 65 },
  { below: 1000, pixels: 75 },
  { below: Number.POSITIVE_INFINITY, pixels: 100 },
];
/** Pixels that the last time label must have to spare before a hidden axis comes back. */
const SPARE_WIDTH = 10;

/**
 * The axes: it reserves their strips around the plot, draws lines, tick marks and the grid on the canvas, and puts the
 * labels above it as elements. Labels are only made anew when their ticks changed, and none ever covers another.
 *
 * The strips depend on the labels, but how wide a label is can only be measured once it stands there. So a drawing may
 * find out that there is no room for the time axis, or that there is again, and asks for another one right away.
 * `isRedrawForced` keeps the two from taking turns for ever.
 */
export class TrazelsAxesPlugin implements TrendPlugin {
  protected readonly _xLabelsSpacing = LABEL_SPACING;
  /** Draw grid lines and tick marks also where the label is hidden. */
  protected _xShowAllGridLines = false;
  protected _yShowAllGridLines = false;
  protected _xShowAllTickLines = false;
  protected _yShowAllTickLines = false;
  protected _hideMinAndMaxYLabels = false;
  /** The last time label is wider than the plot; the time axis then isn't shown. */
  protected _hideLastXLabel = false;

  /** The labels on the screen: of the time axis, and of each value axis from the lowest up. */
  protected _xLabels: HTMLElement[] = [];
  protected _yLabels: (HTMLElement[] | undefined)[] = [];
  /** The ticks of these labels. */
  protected _cachedXTicks: readonly AxisTickX[] = [];
  protected _cachedYTicks: AxisTicksY = [];

  /** Everything but the ticks that the labels' places depend on. */
  private lastLook = '';
  private hideMinAndMaxXLabels = false;
  private hideYTickLabels = false;
  protected hideTickLines = false;
  /** The widest inner time label so far, with the gap after it. */
  private widestXLabel: { pixels: number; text: string } | null = null;
  /** Edges of the time labels, in pixels. */
  private xLabelPlaces: { left: number; right: number }[] = [];
  private yLabelHeight = 0;
  private isWidthLimitLogged = false;
  /** The present redraw was asked for by this plugin. */
  private isRedrawForced = false;
  private readonly log = trendLog(this._logger);

  constructor(
    protected readonly _viewModel: AxesViewModel,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Axes & Grid Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return { layout: this.layout, preRender: this.preRender, didDrawChart: this.didDrawChart };
  }

  xAxisVisible(): boolean {
    return this._viewModel.xAxis.visible && !this._hideLastXLabel;
  }

  // Layout

  layout(e: LayoutEvent<TrazelExtended>): void {
    const { left, top, right, bottom } = this.getReserved(e.trazel);
    e.reserveSpaceLeft(left);
    e.reserveSpaceTop(top);
    e.reserveSpaceRight(right);
    e.reserveSpaceBottom(bottom);
  }

  /** The strips that the axes need around the area that is still free. */
  getReserved(chart: TrazelExtended): { left: number; top: number; right: number; bottom: number } {
    const { xAxis, yAxis, traceCanvas } = this._viewModel;
    const reserved = { left: 0, top: 0, right: 0, bottom: 0 };
    if (yAxis.visible) {
      const { w, h } = chart.plotArea;
      const labelWidth = yAxis.tickLabelVisible ? yAxis.tickLabelWidth : 0;
      const fontSize = yAxis.tickLabelVisible ? yAxis.tickLabelFontSize : 0;
      const lines = 2 * yAxis.tickLineLength + yAxis.lineWidth;
      const isTooLow = 4 * fontSize > h;
      const hadLabels = !this.hideYTickLabels;
      this.hideYTickLabels = isTooLow || labelWidth + lines > w;
      this.hideTickLines = isTooLow || lines > w;
      reserved.left =
        lines + (this.hideYTickLabels ? 0 : labelWidth) - (this.hideTickLines ? yAxis.tickLineLength : 0);
      reserved.top = traceCanvas.yRangeMargin;
      reserved.bottom = traceCanvas.yRangeMargin;
      if (hadLabels === this.hideYTickLabels) this._viewModel.setYTickLabelsVisibility(!this.hideYTickLabels);
    }
    if (this.xAxisVisible()) {
      const fontSize = xAxis.tickLabelVisible ? xAxis.tickLabelFontSize : 0;
      reserved.bottom += fontSize + 2 * xAxis.tickLineLength + xAxis.lineWidth;
      reserved.right = Math.max(xAxis.gridLineWidth, xAxis.tickLineWidth);
    }
    return reserved;
  }

  /** Fits the spacing of the time labels to the chart's width; a change redraws the chart. */
  updateResponsiveTickLabels(): void {
    const { xAxis, trazel } = this._viewModel;
    if (!xAxis.responsiveTickLabels) return;
    const { width } = trazel;
    this.hideMinAndMaxXLabels = width < TINY_WIDTH;
    const wanted = PIXELS_PER_LABEL.find(({ below }) => width < below)?.pixels ?? 0;
    const least = this.widestXLabel?.pixels ?? 0;
    if (wanted < least && !this.isWidthLimitLogged) {
      this.isWidthLimitLogged = true;
      this.log
        .info`updateResponsiveTickLabels - Wanted ${wanted} pixels per label for trend of width ${width}, but limiting to ${least} for the likes of '${this.widestXLabel?.text}' with culture of '${this._localisation.culture}'`;
    }
    xAxis.pixelsPerTickLabel = Math.max(wanted, least);
  }

  // Drawing

  preRender(e: DrawEvent<TrazelExtended>): void {
    const ticks = this._viewModel.getTicks(e.trazel);
    const look = this.look(e.trazel);
    const isLookChanged = look !== this.lastLook;
    if (isLookChanged) {
      this.lastLook = look;
      this.updateResponsiveTickLabels();
    }
    const areAllChanged = isLookChanged || ticks.forceRedraw;
    const isXChanged = areAllChanged || !sameTicks(ticks.x, this._cachedXTicks);
    const isYChanged =
      areAllChanged ||
      ticks.y.length !== this._cachedYTicks.length ||
      ticks.y.some((ofAxis, axis) => !sameTicks(ofAxis, this._cachedYTicks[axis]));

    this.detachLabels(isXChanged, isYChanged);
    if (isXChanged) this._cachedXTicks = ticks.x;
    if (isYChanged) this._cachedYTicks = ticks.y;
    this.drawAxesLabels(e, isXChanged ? ticks.x : [], isYChanged ? ticks.y : []);
    this.drawTicksAndGridLines(e, this._cachedXTicks, this._cachedYTicks);
  }

  didDrawChart(e: DrawEvent<TrazelExtended>): void {
    this.isRedrawForced = false;
    this.drawAxesLines(e);
  }

  detachLabels(detachX: boolean, detachY: boolean): void {
    if (detachX) {
      for (const label of this._xLabels) label.remove();
      this._xLabels = [];
    }
    if (detachY) {
      for (const label of this._yLabels.flat()) label?.remove();
      this._yLabels = [];
    }
  }

  drawAxesLines({ trazel, drawingContext }: DrawEvent<TrazelExtended>): void {
    const { xAxis, yAxis } = this._viewModel;
    const plot = trazel.plotArea;
    const inside = trazel.getInsideAxesArea();
    if (yAxis.visible) {
      const x = sharpenHalfDown(plot.x - yAxis.lineWidth / 2, yAxis.lineWidth);
      const bottom = plot.y + plot.h + sharpenHalfUp(xAxis.lineWidth, xAxis.lineWidth);
      const line: Line = [x, sharpenRound(plot.y - xAxis.gridLineWidth / 2), x, sharpenRound(bottom)];
      strokeLines(drawingContext, [line], this.lineColor(yAxis), yAxis.lineWidth);
    }
    if (this.xAxisVisible()) {
      const y = sharpenHalfUp(inside.y + inside.h + xAxis.lineWidth / 2, xAxis.lineWidth);
      const right = inside.x + inside.w + Math.max(xAxis.gridLineWidth, xAxis.tickLineWidth);
      const line: Line = [sharpenRound(inside.x), y, sharpenRound(right), y];
      strokeLines(drawingContext, [line], this.lineColor(xAxis), xAxis.lineWidth);
    }
  }

  drawTicksAndGridLines(
    { trazel, drawingContext }: DrawEvent<TrazelExtended>,
    ticksX: readonly AxisTickX[],
    ticksY: AxisTicksY,
  ): void {
    const plot = trazel.plotArea;
    const inside = trazel.getInsideAxesArea();
    if (!this.hideTickLines) this.drawValueTicks(drawingContext, ticksY, plot, inside);
    this.drawTimeTicks(drawingContext, ticksX, inside);
  }

  private drawValueTicks(
    context: CanvasRenderingContext2D,
    ticks: AxisTicksY,
    plot: Area,
    inside: Area,
  ): void {
    const { axes, xAxis, yAxis } = this._viewModel;
    const { tickLineLength, tickLineWidth, gridLineWidth } = yAxis;
    const marks: Line[] = [];
    const grid: Line[] = [];
    for (const [axis, ofAxis] of ticks.entries()) {
      for (const [index, tick] of (ofAxis ?? []).entries()) {
        // The lowest tick meets the line of the time axis, unless the event lane lies between them.
        const isLowest = axis === 0 && index === 0 && !axes.isStackedYAxis;
        const y = plot.y + (isLowest ? plot.h + xAxis.lineWidth / 2 : tick.y * plot.h);
        if (this._yShowAllTickLines || !tick.hidden) {
          const x = plot.x - yAxis.lineWidth;
          const markY = sharpenHalfUp(y, tickLineWidth);
          marks.push([sharpenRound(x), markY, sharpenRound(x - tickLineLength), markY]);
        }
        if ((this._yShowAllGridLines || !tick.hidden) && !(isLowest && inside.h === plot.h)) {
          const gridY = sharpenHalfUp(y, gridLineWidth);
          grid.push([sharpenRound(plot.x), gridY, sharpenRound(plot.x + plot.w), gridY]);
        }
      }
    }
    this.drawTicks(context, yAxis, yAxis.visible, marks, grid);
  }

  private drawTimeTicks(context: CanvasRenderingContext2D, ticks: readonly AxisTickX[], inside: Area): void {
    const { xAxis, yAxis } = this._viewModel;
    const { lineWidth, tickLineLength, tickLineWidth, gridLineWidth } = xAxis;
    const bottom = inside.y + inside.h + sharpenHalfUp(0, lineWidth);
    const marks: Line[] = [];
    const grid: Line[] = [];
    for (const [index, tick] of ticks.entries()) {
      // The first tick meets the line of the value axis.
      const isOnAxis = index === 0 && yAxis.visible;
      const x = inside.x + (isOnAxis ? -yAxis.lineWidth / 2 : tick.x * inside.w);
      if (this._xShowAllTickLines || !tick.hidden) {
        const markX = sharpenHalf(x, tickLineWidth);
        const top = bottom + lineWidth;
        marks.push([markX, sharpenRound(top), markX, sharpenRound(top + tickLineLength)]);
      }
      if ((this._xShowAllGridLines || !tick.hidden) && !isOnAxis) {
        const gridX = sharpenHalf(x, gridLineWidth);
        grid.push([gridX, sharpenRound(inside.y), gridX, sharpenRound(bottom)]);
      }
    }
    this.drawTicks(context, xAxis, this.xAxisVisible(), marks, grid);
  }

  private drawTicks(
    context: CanvasRenderingContext2D,
    axis: AxisData,
    isVisible: boolean,
    marks: Line[],
    grid: Line[],
  ): void {
    if (axis.gridLinesVisible) {
      strokeLines(context, grid, axis.gridLineColor, axis.gridLineWidth, axis.gridLineStyle);
    }
    if (isVisible && axis.tickLineLength > 0) {
      strokeLines(context, marks, axis.tickLineColor, axis.tickLineWidth);
    }
  }

  private lineColor(axis: AxisData): string {
    const { axes, yAxisTraces } = this._viewModel;
    const trace = axis.useTraceColorForLine && !axes.isStackedYAxis ? yAxisTraces?.[0] : null;
    return trace?.color ?? axis.lineColor;
  }

  private look(chart: TrazelExtended): string {
    const { xAxis, yAxis } = this._viewModel;
    const inside = chart.getInsideAxesArea();
    return [chart.width, chart.height, ...Object.values(chart.plotArea), inside.h, this.xAxisVisible()]
      .concat([xAxis, yAxis].flatMap((axis) => [axis.visible, axis.tickLabelVisible, axis.tickLabelFontSize]))
      .join();
  }

  // Labels

  /** Builds and places the labels of the axes whose ticks are given. */
  drawAxesLabels(e: DrawEvent<TrazelExtended>, ticksX: readonly AxisTickX[], ticksY: AxisTicksY): void {
    const { xAxis, yAxis } = this._viewModel;
    const container = e.trazel.graphElement;
    if (xAxis.visible && xAxis.tickLabelVisible && ticksX.length > 0) {
      this.placeXLabels(container, ticksX, e.trazel.getInsideAxesArea());
      this.hideXLabels(ticksX);
    }
    if (yAxis.visible && yAxis.tickLabelVisible && ticksY.length > 0 && !this.hideYTickLabels) {
      for (const [axis, ticks] of ticksY.entries()) {
        if (ticks) this.placeYLabels(container, axis, ticks, e.trazel.plotArea);
      }
      this.hideYLabels(ticksY);
    }
    this.hideMinMaxLabels();
  }

  private placeXLabels(container: HTMLElement, ticks: readonly AxisTickX[], inside: Area): void {
    const { lineWidth, tickLineLength } = this._viewModel.xAxis;
    const labels = ticks.map(({ text }) => this.makeDiv(text, 'x'));
    container.append(...labels);
    this._xLabels = labels;

    // All are measured before one is moved, so that the page is laid out once.
    const widths = labels.map((label) => label.offsetWidth);
    const below = inside.y + inside.h + lineWidth + tickLineLength;
    const top = Math.min(below, container.clientHeight - (labels[0]?.offsetHeight ?? 0));
    for (const { style } of labels) style.top = `${top}px`;
    this.noteWidestXLabel(ticks, widths);
    const places = ticks.map(({ x }, index) => ({
      tick: inside.x + x * inside.w,
      width: widths[index] as number,
    }));
    // Of two labels, the first one is shown in any case.
    const first = this.hideMinAndMaxXLabels && ticks.length > 2 ? 1 : 0;
    const lefts = placeTimeLabels(places, first, inside.x + inside.w);
    for (const [index, label] of labels.entries()) label.style.left = `${lefts[index]}px`;
    this.xLabelPlaces = places.map(({ width }, index) => {
      const left = lefts[index] as number;
      return { left, right: left + width };
    });
    this.noteLastXLabel(widths, inside.w);
  }

  /** Remembers the widest time label, for which responsive labels keep room. */
  private noteWidestXLabel(ticks: readonly AxisTickX[], widths: readonly number[]): void {
    const inner = widths.slice(1, -1);
    const widest = Math.max(...inner);
    if (inner.length === 0 || widest + LABEL_SPACING <= (this.widestXLabel?.pixels ?? 0)) return;
    const { text } = ticks[1 + inner.indexOf(widest)] as AxisTickX;
    this.widestXLabel = { pixels: widest + LABEL_SPACING, text };
    this.updateResponsiveTickLabels();
  }

  /** Decides whether there is room for a time axis at all, and has the chart laid out anew when that changed. */
  private noteLastXLabel(widths: readonly number[], available: number): void {
    const last = widths.length - (this.hideMinAndMaxXLabels ? 2 : 1);
    const width = widths[last] ?? 0;
    const isHidden = width > available || (this._hideLastXLabel && width > available - SPARE_WIDTH);
    if (isHidden === this._hideLastXLabel) return;
    this._hideLastXLabel = isHidden;
    if (this.isRedrawForced) {
      this.log
        .warn`drawAxesLabels - A redraw would be requested but one has just been forced. _hideLastXLabel = ${isHidden}`;
      return;
    }
    this.isRedrawForced = true;
    this._viewModel.requestRedrawGraph();
  }

  /** The last label goes before the first one, and these two before those between them. */
  hideXLabels(xTicks: readonly AxisTickX[]): void {
    const outer = this.hideMinAndMaxXLabels ? 1 : 0;
    const first = outer;
    const last = xTicks.length - 1 - outer;
    if (outer > 0) {
      this.hideXLabel(xTicks, 0, true);
      this.hideXLabel(xTicks, xTicks.length - 1, true);
    }
    if (first < last) {
      const leftOfLast = this.placeOfXLabel(last).left - LABEL_SPACING;
      let rightOfShown = this.placeOfXLabel(first).right;
      this.hideXLabel(xTicks, first, this._hideLastXLabel || leftOfLast <= rightOfShown);
      for (let index = first + 1; index < last; index++) {
        const { left, right } = this.placeOfXLabel(index);
        const isCovered = left <= rightOfShown + LABEL_SPACING || right >= leftOfLast;
        this.hideXLabel(xTicks, index, isCovered);
        if (!isCovered) rightOfShown = right;
      }
    }
    if (last >= 0) this.hideXLabel(xTicks, last, this._hideLastXLabel);
  }

  private hideXLabel(ticks: readonly AxisTickX[], index: number, isHidden: boolean): void {
    const tick = ticks[index];
    if (tick) tick.hidden = isHidden;
    // Without room for the last label there is no strip for any.
    setVisibility(this._xLabels[index], !isHidden && !this._hideLastXLabel);
  }

  private placeOfXLabel(index: number): { left: number; right: number } {
    return this.xLabelPlaces[index] as { left: number; right: number };
  }

  /** The labels at the ends of a range stand inside it, so that stacked ranges keep theirs apart. */
  private placeYLabels(container: HTMLElement, axis: number, ticks: readonly AxisTickY[], plot: Area): void {
    const { lineWidth, tickLineLength, tickLabelFontSize, tickLabelWidth } = this._viewModel.yAxis;
    const left = plot.x - tickLabelWidth - tickLineLength - lineWidth - 2;
    const texts = ticks.map(({ text }) => text);
    const labels = alignAtPoint(texts, this._localisation.getDecimalSeparator()).map((text) =>
      this.makeDiv(text, 'y', axis),
    );
    for (const { style } of labels) {
      Object.assign(style, { left: `${left}px`, width: `${tickLabelWidth}px`, textAlign: 'right' });
    }
    container.append(...labels);
    this._yLabels[axis] = labels;

    // A number that were cut off would read as another one. Some screens draw each letter in whole pixels, so that a
    // slightly smaller one can be as wide.
    const widest = () => Math.max(...labels.map((label) => label.scrollWidth));
    let fontSize = tickLabelFontSize;
    for (let width = widest(); width > tickLabelWidth && fontSize > 1; width = widest()) {
      fontSize = Math.min(fontSize - 1, (fontSize * tickLabelWidth) / width);
      for (const { style } of labels) style.fontSize = `${fontSize}px`;
    }
    this.yLabelHeight = labels[0]?.offsetHeight ?? 0;
    for (const [index, { style }] of labels.entries()) {
      let top = plot.y + (ticks[index] as AxisTickY).y * plot.h;
      if (index === 0) top -= this.yLabelHeight + lineWidth;
      else if (index < labels.length - 1) top -= this.yLabelHeight / 2;
      style.top = `${top}px`;
    }
  }

  /** The ends of the ranges go before the labels between them. */
  hideYLabels(yTicks: AxisTicksY): void {
    const shown: number[] = [];
    const showWhereFree = (axis: number, index: number, gap: number) => {
      const label = this._yLabels[axis]?.[index];
      const tick = yTicks[axis]?.[index];
      if (!label || !tick) return;
      const top = Number.parseFloat(label.style.top);
      tick.hidden = shown.some((other) => Math.abs(other - top) < this.yLabelHeight + gap);
      setVisibility(label, !tick.hidden);
      if (!tick.hidden) shown.push(top);
    };
    for (const [axis, ticks = []] of yTicks.entries()) {
      showWhereFree(axis, 0, 0);
      if (ticks.length > 1) showWhereFree(axis, ticks.length - 1, 0);
    }
    for (const [axis, ticks = []] of yTicks.entries()) {
      for (let index = 1; index < ticks.length - 1; index++) showWhereFree(axis, index, LABEL_SPACING);
    }
  }

  /** Hides the labels at the ends of the ranges; their tick marks and grid lines stay. */
  hideMinMaxLabels(): void {
    if (!this._hideMinAndMaxYLabels) return;
    for (const labels of this._yLabels) {
      if (!labels || labels.length < 2) continue;
      setVisibility(labels[0], false);
      setVisibility(labels.at(-1), false);
    }
  }

  /** The value axis's position among those on view tells whose colour its labels may take. */
  makeLabelStyle(axisOrientation: 'x' | 'y', idx?: number): Partial<CSSStyleDeclaration> {
    const axis = this._viewModel[`${axisOrientation}Axis`];
    const trace =
      axis.useTraceColorForTickLabels && idx !== undefined ? this._viewModel.getYAxisTrace(idx) : null;
    return {
      position: 'absolute',
      color: trace?.color ?? axis.labelColor,
      zIndex: '30',
      lineHeight: 'normal',
      overflow: 'hidden',
      pointerEvents: 'none',
      fontSize: `${axis.tickLabelFontSize}px`,
      // Not wrapped, a label shows how wide it is.
      whiteSpace: 'pre',
    };
  }

  makeDiv(text: string, axis: 'x' | 'y', idx?: number): HTMLElement {
    const label = document.createElement('div');
    Object.assign(label.style, this.makeLabelStyle(axis, idx));
    const inner = document.createElement('div');
    inner.className = `trazel-axis-label trazel-axis-label-${axis}`;
    inner.textContent = text;
    label.append(inner);
    return label;
  }
}

function strokeLines(
  context: CanvasRenderingContext2D,
  lines: readonly Line[],
  color: string,
  width: number,
  dashes: readonly number[] | null = null,
): void {
  if (lines.length === 0) return;
  context.save();
  context.strokeStyle = color;
  context.lineWidth = sharpenWidth(width);
  context.setLineDash([...(dashes ?? [])]);
  context.beginPath();
  for (const [x1, y1, x2, y2] of lines) {
    context.moveTo(x1, y1);
    context.lineTo(x2, y2);
  }
  context.stroke();
  context.restore();
}

function setVisibility(label: HTMLElement | undefined, isVisible: boolean): void {
  if (label) label.style.visibility = isVisible ? 'visible' : 'hidden';
}

/** Equal places alone are not enough: a jump by a day, or a doubled range, keeps them all. */
function sameTicks(a: readonly AnyTick[] = [], b: readonly AnyTick[] = []): boolean {
  return (
    a.length === b.length &&
    a.every(({ x, y, text }, index) => x === b[index]?.x && y === b[index]?.y && text === b[index]?.text)
  );
}
