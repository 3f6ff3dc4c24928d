import type { DrawEvent } from '#chart/ChartPlugin.ts';
import { sharpenHalfUp } from '#chart/sharpen.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendAxesViewModel } from '#limitstrend/viewmodels/LimitsTrendAxesViewModel.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { TrazelsAxesPlugin } from '#trend/plugins/TrazelsAxesPlugin.ts';
import type { AxisTickX } from '#trend/viewmodels/AxisTick.ts';
import { RangeType } from './RangeElement.ts';
import { UnitsElement } from './UnitsElement.ts';
import { XRangeElement } from './XRangeElement.ts';
import { YRangeElement } from './YRangeElement.ts';

/** Pixels beside the labels of the value axis, in which no number ever meets the units. */
const UNITS_WIDTH = 20;

/** In pixels; two dates on a shorter time axis would lie over each other. */
const TIME_EDITORS_WIDTH = 320;

/** The axes with editors at the ends of their ranges, and with the units of the value axis. */
export class LimitsTrendTrazelsAxesPlugin extends TrazelsAxesPlugin {
  declare protected readonly _viewModel: LimitsTrendAxesViewModel;
  private yMaxRangeElement: YRangeElement | null = null;
  private yMinRangeElement: YRangeElement | null = null;
  private readonly xRangeElements = new Map<RangeType, XRangeElement>();
  private unitsElement: UnitsElement | null = null;
  /** The chart is large enough for the labels of the value axis. */
  private hasRoomForYLabels = true;
  private hasRoomForUnits = true;

  constructor(viewModel: LimitsTrendAxesViewModel, logger: TrendLogger, localisation: SorvikTsLocalisation) {
    super(viewModel, logger, localisation);
    this._xShowAllGridLines = true;
    this._yShowAllGridLines = true;
    // The editors stand there.
    this._hideMinAndMaxYLabels = true;
  }

  get limitsTrendViewModel(): LimitsTrendAxesViewModel {
    return this._viewModel;
  }

  override getReserved(chart: TrazelExtended): { left: number; top: number; right: number; bottom: number } {
    const reserved = super.getReserved(chart);
    const { visible, labelVisible, tickLabelVisible, tickLabelWidth } = this._viewModel.yAxis;
    this.hasRoomForYLabels = visible && tickLabelVisible && reserved.left > tickLabelWidth;
    // A display may want the units without the numbers.
    this.hasRoomForUnits = tickLabelVisible
      ? this.hasRoomForYLabels
      : visible && labelVisible && !this.hideTickLines;
    if (this.hasRoomForUnits) reserved.left += UNITS_WIDTH;
    return reserved;
  }

  override preRender(e: DrawEvent<TrazelExtended>): void {
    this.drawRangeLabels();
    this.updateUnitsElement();
    super.preRender(e);
  }

  // The value axis

  updateUnitsElement(): void {
    if (!this.hasRoomForUnits || !this._viewModel.yAxisIdxs) {
      this.unitsElement?.remove();
      this.unitsElement = null;
      return;
    }
    this.unitsElement ??= new UnitsElement(this._viewModel);
    this.unitsElement.updateUnits();
  }

  cancelRangeChanges(): void {
    this.yMaxRangeElement?.cancelRangeChange();
    this.yMinRangeElement?.cancelRangeChange();
  }

  updateYRangeElements(): void {
    const { trazel, xAxis, yAxis } = this._viewModel;
    if (!trazel.hasData()) return;
    const editable = this._viewModel.getTraceNameAndRange();
    if (!this.hasRoomForYLabels || !yAxis.rangeEditEnabled || !editable) {
      this.yMaxRangeElement?.remove();
      this.yMinRangeElement?.remove();
      this.yMaxRangeElement = null;
      this.yMinRangeElement = null;
      return;
    }
    const { x, y, h } = trazel.plotArea;
    const { tickLineLength, tickLineWidth, lineWidth } = yAxis;
    const right = x - tickLineLength - lineWidth;
    const top = sharpenHalfUp(y - tickLineWidth, tickLineWidth);
    const bottom = sharpenHalfUp(y + h + xAxis.lineWidth / 2, tickLineWidth);
    const [low, high] = this._viewModel.formatRange(editable);
    this.yMaxRangeElement ??= new YRangeElement(RangeType.Max, this._viewModel);
    this.yMinRangeElement ??= new YRangeElement(RangeType.Min, this._viewModel);
    this.yMaxRangeElement.update(editable.name, top, right, high);
    this.yMinRangeElement.update(editable.name, bottom, right, low);
  }

  // The time axis

  updateTimeEditLocation(): void {
    this.updateXRangeElements();
    this.updateXLabelsVisibility();
  }

  updateXLabelsVisibility(): void {
    this.hideXLabels(this._cachedXTicks);
  }

  updateXRangeElements(): void {
    const viewModel = this._viewModel;
    const { trazel, xAxis } = viewModel;
    if (!trazel.hasData()) return;
    const { x, y, w, h } = trazel.plotArea;
    // The chart's own: its models learn of a zoom only after it has been drawn.
    const [start, end] = trazel.xRange.map(Math.round) as [number, number];
    const isShown = this.xAxisVisible() && xAxis.tickLabelVisible;
    const top = y + h + xAxis.lineWidth + 1;
    const show = (type: RangeType, isWanted: boolean, place: number, time: number) => {
      let element = this.xRangeElements.get(type);
      if (!isShown || !isWanted) {
        element?.remove();
        this.xRangeElements.delete(type);
        return;
      }
      element ??= new XRangeElement(type, viewModel);
      this.xRangeElements.set(type, element);
      element.update(top, place, time);
    };
    show(RangeType.Max, viewModel.showRightTimeEdit, x + w, end);
    const hasRoomAtLeft = w >= TIME_EDITORS_WIDTH || !viewModel.showRightTimeEdit;
    show(RangeType.Min, viewModel.showLeftTimeEdit && hasRoomAtLeft, x, start);
    show(RangeType.Center, viewModel.showCenterTimeEdit, x + w / 2, start + Math.round((end - start) / 2));
  }

  drawRangeLabels(): void {
    this.updateYRangeElements();
    this.updateXRangeElements();
  }

  /** Labels also give way to the editors. Those in between take their tick marks with them. */
  override hideXLabels(xTicks: readonly AxisTickX[]): void {
    if (this._xLabels.length === 0) return;
    super.hideXLabels(xTicks);
    const editors = [...this.xRangeElements.values()].map((element) => element.getBoundingClientRect());
    const boxes = this._xLabels.map((label) => label.getBoundingClientRect());
    for (const [index, { left, right }] of boxes.entries()) {
      const isCovered = editors.some(
        (editor) =>
          left <= editor.right + this._xLabelsSpacing && right >= editor.left - this._xLabelsSpacing,
      );
      if (!isCovered) continue;
      (this._xLabels[index] as HTMLElement).style.visibility = 'hidden';
      const tick = xTicks[index];
      if (tick && index > 0 && index < boxes.length - 1) tick.hidden = true;
    }
  }
}
