import { setColor } from '#core/utils/setColor.ts';
import { type IndicatorAccessor, IndicatorBinding } from './IndicatorBinding.ts';
import { QualityRendering } from './QualityRendering.ts';

const NORMAL_COLOUR = '#a0a0a0';

/** An arrow that points at the value's place above a bar. */
export class IndicatorArrowBinding extends IndicatorBinding {
  readonly update = (element: SVGSVGElement, valueAccessor: IndicatorAccessor): void => {
    const params = this._getParams(valueAccessor);
    const places = this._calcPercentFromParams(params);
    const renderInfo = this._getRenderInfo(params, places);
    const isHidden = renderInfo.state === QualityRendering.STATE_HIDDEN;
    element.style.display = isHidden ? 'none' : '';
    element.classList.toggle('isBad', renderInfo.state !== QualityRendering.STATE_OK);
    if (isHidden) return;
    this._setValue(element, places.value);
    const path = element.querySelector('path') as SVGPathElement;
    const colour = renderInfo.colour ?? String(params.fillColor ?? NORMAL_COLOUR);
    setColor(path.style, 'fill', colour, NORMAL_COLOUR);
  };

  private _setValue({ style }: SVGSVGElement, percent: number | null): void {
    style.left = percent == null ? '0' : `${percent.toFixed(6)}%`;
  }
}
