import ko from 'knockout';
import { setColor } from '#core/utils/setColor.ts';
import { type IndicatorAccessor, IndicatorBinding, type IndicatorParams } from './IndicatorBinding.ts';
import { type QualityRenderInfo, QualityRendering } from './QualityRendering.ts';

/** A bar that fills its range up to the value, or between an origin and the value. */
export class IndicatorBarBinding extends IndicatorBinding {
  static readonly BAD_QUALITY_CROSS_COLOUR = '#808080';

  readonly update = (element: HTMLElement, valueAccessor: IndicatorAccessor): void => {
    const params = this._getParams(valueAccessor);
    const places = this._calcPercentFromParams(params);
    const renderInfo = this._getRenderInfo(params, places);
    const isHidden = renderInfo.state === QualityRendering.STATE_HIDDEN;
    element.style.display = isHidden ? 'none' : '';
    if (!isHidden) {
      const fill = element.querySelector('.indicatorBarFillDiv') as HTMLElement;
      this._setColour(fill, params, renderInfo);
      this._setValue(element, fill, places, renderInfo);
    }
    showQuality(element, renderInfo);
  };

  protected _setColour(
    fill: HTMLElement,
    { fillColor }: IndicatorParams,
    { colour }: QualityRenderInfo,
  ): void {
    setColor(fill.style, 'backgroundColor', colour ?? String(fillColor ?? ''));
  }

  private _setValue(
    element: HTMLElement,
    fill: HTMLElement,
    { value, origin }: { value: number | null; origin: number | null },
    { indicateNaNState }: QualityRenderInfo,
  ): void {
    if (value == null) this._setProgressBarValue(element, fill, indicateNaNState ? 100 : 0);
    else if (origin) this._setManualBarValue(fill, Math.min(value, origin), Math.max(value, origin));
    else this._setProgressBarValue(element, fill, value);
  }

  protected _setManualBarValue({ style }: HTMLElement, from: number, to: number): void {
    style.position = 'relative';
    style.left = `${from.toFixed(6)}%`;
    style.width = `${(to - from).toFixed(6)}%`;
  }

  protected _setProgressBarValue(_element: HTMLElement, { style }: HTMLElement, percent: number): void {
    style.position = 'static';
    style.width = `${percent}%`;
  }
}

/** What the quality of each bar looks like. */
const qualities = new WeakMap<Element, QualityRenderInfo>();
/** The quality that the cross over several bars in one place shows, by their parent. */
const shown = new WeakMap<Element, QualityRenderInfo>();

function showQuality(element: HTMLElement, renderInfo: QualityRenderInfo): void {
  const parent = element.parentElement as HTMLElement;
  if (!qualities.has(element)) {
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
      qualities.delete(element);
      showWorst(parent);
    });
  }
  qualities.set(element, renderInfo);
  showWorst(parent);
}

/** The cross lies over the parent as long as one bar is bad, in the colour of the first that is. */
function showWorst(parent: HTMLElement): void {
  const infos = [...parent.children].flatMap((bar) => qualities.get(bar) ?? []);
  const isCrossed = ({ state }: QualityRenderInfo) =>
    state !== QualityRendering.STATE_OK && state !== QualityRendering.STATE_HIDDEN;
  const worst = infos.find(isCrossed) ?? infos[0];
  const last = shown.get(parent);
  // To place a cross, the page has to be laid out, so it is left alone while the quality stays the same.
  if (!worst || (worst.state === last?.state && worst.colour === last.colour)) return;
  shown.set(parent, worst);
  QualityRendering.applyCross(parent, worst, IndicatorBarBinding.BAD_QUALITY_CROSS_COLOUR);
}
