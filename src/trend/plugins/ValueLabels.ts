import { TrendConstants } from '#trend/models/TrendConstants.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { HairlinesViewModel } from '#trend/viewmodels/HairlinesViewModel.ts';
import type { HairlineTraceValue } from '#trend/viewmodels/HairlineTraceValue.ts';
import { positionedDiv } from './positionedDiv.ts';
import { spreadLabels } from './spreadLabels.ts';

interface ValueDiv {
  div: HTMLElement;
  icon: HTMLElement;
  label: HTMLElement;
  /** What the label shows. */
  markup: string;
}

/** The value labels of one hairline or of the crosshair, by trace id. */
export type ValueDivs = Map<number, ValueDiv>;

/** Pixels for a label that hasn't been measured yet. */
const FALLBACK_WIDTH = 100;
/** Labels of one length differ in width. */
const WIDTH_MARGIN = 1.1;

/**
 * Draws the traces' values beside a hairline or the crosshair. To measure a label makes the browser lay the page out, so
 * one height serves for all and the widest label seen stands for all of its length.
 */
export class ValueLabels {
  private _valueDivHeight = 0;
  private readonly _valueDivWidthByLength = new Map<number, number>();
  private readonly log = trendLog(this._logger);

  constructor(
    private readonly _viewModel: HairlinesViewModel,
    private readonly _logger: TrendLogger,
  ) {}

  /** New labels lie beneath the given element; by default they are on top of the others. */
  updateAndShowValueDivs(
    values: readonly HairlineTraceValue[],
    divs: ValueDivs,
    above: HTMLElement = this._viewModel.trazel.mouseEventElement,
  ): void {
    this.updateValueDivsContents(values, divs, above);
    this.showValueDivs(values, divs);
  }

  updateValueDivsContents(values: readonly HairlineTraceValue[], divs: ValueDivs, above: HTMLElement): void {
    for (const { traceId, color, ylabel } of values) {
      const valueDiv = divs.get(traceId) ?? this.createValueDiv(above);
      divs.set(traceId, valueDiv);
      valueDiv.icon.style.color = color;
      if (valueDiv.markup !== ylabel) valueDiv.label.innerHTML = ylabel;
      valueDiv.markup = ylabel;
    }
  }

  /** Hides the labels of the other traces. */
  showValueDivs(values: readonly HairlineTraceValue[], divs: ValueDivs): void {
    const shown = new Set(values.map(({ traceId }) => traceId));
    for (const [traceId, { div }] of divs) div.style.display = shown.has(traceId) ? 'block' : 'none';
  }

  /** Comes last in an update, since it may lay the page out. A flag at the top of the plot would cover labels. */
  measureAndPositionValueDivs(
    values: readonly HairlineTraceValue[],
    divs: ValueDivs,
    flagHeight?: number,
  ): void {
    if (this.valueDivMeasurementRequired(values)) this.measureValueDivs(values, divs);
    this.positionValueDivs(values, divs, flagHeight);
  }

  valueDivMeasurementRequired(values: readonly HairlineTraceValue[]): boolean {
    return (
      this._valueDivHeight === 0 ||
      values.some(({ ylabel }) => !this._valueDivWidthByLength.has(ylabel.length))
    );
  }

  measureValueDivs(values: readonly HairlineTraceValue[], divs: ValueDivs): void {
    for (const { traceId, ylabel } of values) {
      const { offsetWidth: width = 0, offsetHeight: height = 0 } = divs.get(traceId)?.div ?? {};
      if (width > (this._valueDivWidthByLength.get(ylabel.length) ?? 0)) {
        this._valueDivWidthByLength.set(ylabel.length, width);
      }
      this._valueDivHeight ||= height;
    }
  }

  positionValueDivs(values: readonly HairlineTraceValue[], divs: ValueDivs, flagHeight = 0): void {
    const { width: chartWidth, height: chartHeight, plotArea } = this._viewModel.trazel;
    const height = this._valueDivHeight;
    if (values.length === 0 || (height > 0 && values.length * height >= plotArea.h)) {
      this.hideValueDivs(divs);
      return;
    }
    if (height === 0) this.warn('_valueDivHeight unexpectedly zero');
    const tops = spreadLabels(
      values.map(({ canvasy }) => Math.round(canvasy + (height + 1) / 2)),
      height,
      height + (flagHeight > 0 ? Math.ceil(plotArea.y + flagHeight) : 0),
      chartHeight,
    );
    const gap = TrendConstants.Hairline.highlightClearance;
    for (const [index, { traceId, canvasx, ylabel }] of values.entries()) {
      const style = divs.get(traceId)?.div.style;
      if (!style) continue;
      const width = this.widthOf(ylabel);
      const isRight = canvasx + gap + width < plotArea.x + plotArea.w;
      style.left = isRight ? `${canvasx + gap}px` : '';
      // Too long for either side, it would lose its value at the trend's left edge.
      style.right = isRight
        ? ''
        : `${Math.min(chartWidth - canvasx + gap, Math.max(0, chartWidth - width))}px`;
      style.top = `${tops[index]}px`;
    }
  }

  hideValueDivs(divs: ValueDivs): void {
    for (const { div } of divs.values()) div.style.display = 'none';
  }

  removeValueDivs(divs: ValueDivs): void {
    for (const { div } of divs.values()) div.remove();
    divs.clear();
  }

  private widthOf({ length }: string): number {
    const width = this._valueDivWidthByLength.get(length);
    if (width === undefined) this.warn(`_valueDivWidthByLength undefined for label length of ${length}`);
    return width === undefined ? FALLBACK_WIDTH : width * WIDTH_MARGIN;
  }

  private warn(detail: string): void {
    this.log.warn`TrazelsHairlinesPlugin:positionValueDivs - ${detail}`;
  }

  /** Below the layer that takes the pointer's input in any case, so that the plot keeps it. */
  private createValueDiv(above: HTMLElement): ValueDiv {
    const div = positionedDiv('hairline-value');
    div.style.top = '0px';
    const icon = document.createElement('span');
    icon.className = 'icon-font icon-font-circle-filled';
    icon.textContent = ' ';
    const label = document.createElement('span');
    div.append(icon, label);
    above.before(div);
    return { div, icon, label, markup: '' };
  }
}
