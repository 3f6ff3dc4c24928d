/*
 * Reserves a strip below the plot and paints the events of the visible time window into it. During
 * layout the view model's lane height is claimed; before the chart renders, the background,
 * markers and selection are painted, and after it is drawn the axis line is extended. The lane can
 * also be repainted alone by firing the pre-render event under a clip, which spares the plot. Both
 * ways take the lane's area from the same helper, so they agree on its bounds. The label is an
 * HTML element, placed anew on each pre-render.
 */
import type { Area, Range } from '#chart/ChartOptions.ts';
import type { ChartEventHandlers, DrawEvent, LayoutEvent } from '#chart/ChartPlugin.ts';
import { sharpenHalfDown, sharpenHalfUp, sharpenRound, sharpenWidth } from '#chart/sharpen.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import { EventPriority } from '#trend/models/EventPriority.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { CanvasEventMarker, EventsViewModel } from '#trend/viewmodels/EventsViewModel.ts';
import { positionedDiv } from './positionedDiv.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

/** The most important ones are drawn last. */
const DRAWING_ORDER = [EventPriority.Low, EventPriority.High, EventPriority.Urgent, EventPriority.Critical];

/** Draws the event lane: the strip below the plot with the events of its time window. */
export class TrazelsEventMarkersPlugin implements TrendPlugin {
  private hideYLabels = false;
  /**
   * Made when first needed and kept while detached, so that it can be attached again.
   */
  private label: HTMLElement | null = null;

  constructor(
    protected readonly _viewModel: EventsViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Events Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return { layout: this.layout, preRender: this.preRender, didDrawChart: this.didDrawChart };
  }

  destroy(): void {
    this.label?.remove();
  }

  setYLabelsVisibility(show: boolean): void {
    // Only stored here; the label follows at the next pre-render.
    this.hideYLabels = !show;
  }

  layout({ reserveSpaceBottom }: LayoutEvent<TrazelExtended>): void {
    // A height of 0 stands for a hidden lane: nothing is reserved, and painting stops early.
    reserveSpaceBottom(this._viewModel.bottomLaneHeight);
  }

  preRender({
    trazel,
    drawingContext: context,
  }: Pick<DrawEvent<TrazelExtended>, 'trazel' | 'drawingContext'>): void {
    const { _viewModel: viewModel } = this;
    const lane = this.laneOf(trazel);
    // Comes before the return for a lane without height, so that a label left from an earlier draw
    // can still be taken away.
    this.drawAxesLabel(trazel, lane);
    if (viewModel.bottomLaneHeight === 0) return;

    const window = trazel.xRange;
    const events = viewModel.eventsInRange(window);
    const { nonSelected, selected } = viewModel.generateCanvasEventData(
      window,
      lane,
      events,
      viewModel.selectedEventIds(),
    );
    context.save();
    context.fillStyle = viewModel.backgroundColor;
    // Filled before the clip is set, so the extra row below the lane is painted too: a lane at y
    // 160 and 40 high is filled down to 201.
    context.fillRect(lane.x, lane.y, lane.w, lane.h + 1);
    context.beginPath();
    context.rect(lane.x, lane.y, lane.w, lane.h);
    context.clip();
    // The order sets what covers what: plain markers lie lowest, then the selected ranges and
    // circles, and the selected icons on top. The clip cuts whatever reaches out of the lane.
    this.drawEventMarkers(context, nonSelected);
    this.drawSelectAreas(trazel, context, lane, viewModel.getSelectAreaRangesThatRequireDrawing());
    this.drawSelectedEventCircles(context, lane, selected);
    this.drawEventMarkers(context, selected);
    context.restore();
  }

  /** Draws the lane again and, within it, what other plugins have there, such as the grid. */
  redraw(chart: TrazelExtended): void {
    const { canvas, drawingContext } = chart;
    const { x, y, w, h } = this.laneOf(chart);
    drawingContext.save();
    drawingContext.beginPath();
    drawingContext.rect(x, y, w, h);
    // Other pre-render handlers run as well and may paint the whole chart; without this clip they
    // would cover the plot, which is not drawn again here.
    drawingContext.clip();
    chart.fireEvent('preRender', { canvas, drawingContext });
    drawingContext.restore();
  }

  /** Draws the value axis's line on through the lane. */
  didDrawChart({ trazel, drawingContext: context }: DrawEvent<TrazelExtended>): void {
    const { eventAxis, xAxis, gapHeight } = this._viewModel;
    if (!eventAxis.visible) return;
    const { x, y, h } = trazel.getEventArea();
    // Centres the line half its width left of the area, so that its right side touches the edge: x
    // 60 and a width of 2 give 59 before sharpening.
    const lineX = sharpenHalfDown(x - eventAxis.lineWidth / 2, eventAxis.lineWidth);
    context.save();
    context.strokeStyle = eventAxis.lineColor;
    context.lineWidth = sharpenWidth(eventAxis.lineWidth);
    context.beginPath();
    context.moveTo(lineX, sharpenRound(y + gapHeight));
    // Runs on past the lane by the thickness of the time axis's line, so that the two lines meet
    // in the corner.
    context.lineTo(lineX, sharpenRound(y + h + sharpenHalfUp(xAxis.lineWidth, xAxis.lineWidth)));
    context.stroke();
    context.restore();
  }

  /**
   * Takes the gap off the top and leaves the bottom in place: an area at y 150, 50 high, with a
   * gap of 10 becomes y 160, 40 high.
   */
  private laneOf(chart: TrazelExtended): Area {
    const { x, y, w, h } = chart.getEventArea();
    const { gapHeight } = this._viewModel;
    return { x, y: y + gapHeight, w, h: h - gapHeight };
  }

  private drawEventMarkers(context: CanvasRenderingContext2D, markers: readonly CanvasEventMarker[]): void {
    // One pass per priority puts the important icons on top whatever the order of the markers. A
    // priority absent from the list is not drawn.
    for (const priority of DRAWING_ORDER) {
      for (const marker of markers) {
        if (marker.priority !== priority) continue;
        const { image, x, y, width, height } = marker;
        // A marker's position is its centre. Rounding the corner puts the icon on whole units: x
        // 100.2 with a width of 18 starts at 91.
        context.drawImage(image, Math.round(x - width / 2), Math.round(y - height / 2), width, height);
      }
    }
  }

  private drawSelectAreas(
    chart: TrazelExtended,
    context: CanvasRenderingContext2D,
    lane: Area,
    ranges: readonly Range[],
  ): void {
    const { selectAreaFillColor, selectAreaStrokeColor, selectAreaStrokeWidth: edge } = this._viewModel;
    for (const [start, end] of ranges) {
      const [left, right] = [chart.toCanvasX(start), chart.toCanvasX(end)];
      context.fillStyle = selectAreaFillColor;
      context.fillRect(left, lane.y + 1, right - left, lane.h);
      context.fillStyle = selectAreaStrokeColor;
      // Each border straddles its end of the range: an edge of 2 at x 189 covers 188 to 190.
      for (const x of [left, right]) context.fillRect(x - edge / 2, lane.y + 1, edge, lane.h);
    }
  }

  private drawSelectedEventCircles(
    context: CanvasRenderingContext2D,
    lane: Area,
    markers: readonly CanvasEventMarker[],
  ): void {
    const { selectedEventFillColor, selectedEventStrokeColor, selectedEventStrokeWidth } = this._viewModel;
    context.lineWidth = selectedEventStrokeWidth;
    context.strokeStyle = selectedEventStrokeColor;
    context.fillStyle = selectedEventFillColor;
    // A lane 40 high with a stroke of 2 gives 16. The lower bound matters in a very low lane, as
    // the canvas throws on a negative radius.
    const radius = Math.max(lane.h / 2 - 2 * selectedEventStrokeWidth, 0);
    for (const { x, y } of markers) {
      // Without a new path, each stroke and fill would repeat the circles before it.
      context.beginPath();
      context.arc(x, y, radius, 0, 2 * Math.PI);
      context.stroke();
      context.fill();
    }
  }

  /** The lane's own label, below those of the value axis: empty until a style sheet or a derived trend fills it. */
  private drawAxesLabel(chart: TrazelExtended, lane: Area): void {
    const { eventAxis } = this._viewModel;
    if (!eventAxis.visible || !eventAxis.tickLabelVisible || this.hideYLabels) {
      this.label?.remove();
      return;
    }
    if (!this.label) {
      this.label = positionedDiv('trazel-axis-label-container');
      const inner = document.createElement('div');
      inner.className = 'trazel-axis-label trazel-axis-label-y';
      this.label.append(inner);
    }
    const { labelColor, labelFontSize, lineWidth, tickLabelFontSize, tickLabelWidth, tickLineLength } =
      eventAxis;
    Object.assign(this.label.style, {
      color: labelColor,
      fontSize: `${labelFontSize}px`,
      left: `${lane.x - tickLabelWidth - tickLineLength - lineWidth - 2}px`,
      top: `${lane.y + lane.h / 2 - tickLabelFontSize / 2 - 2}px`,
      width: `${tickLabelWidth}px`,
      textAlign: 'right',
    });
    if (!this.label.parentNode) chart.graphElement.append(this.label);
  }
}
