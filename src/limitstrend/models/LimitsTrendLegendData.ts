import { announced } from '#trend/models/announced.ts';
import { LegendData } from '#trend/models/LegendData.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';

/**
 * The legend, hidden until it is docked. Raises `widthPerc`, `heightPerc` and `showTargetRangeColumns` with the new
 * value, besides what the trend's legend raises.
 */
export class LimitsTrendLegendData extends LegendData {
  @announced showTargetRangeColumns = true;
  override enableCollapsiblePanes = false;

  private _widthPerc = 20;
  private _heightPerc = 20;

  constructor(logger: TrendLogger) {
    super(logger);
    this.visible = false;
  }

  /** Of the element, when docked at the side. A host without a width sends 0 or none, which changes nothing. */
  get widthPerc(): number {
    return this._widthPerc;
  }

  set widthPerc(width: number | null | undefined) {
    if (!width || width === this._widthPerc) return;
    this._widthPerc = width;
    this.signalChanged('widthPerc', width);
  }

  /** Of the element, when docked at the bottom; as for the width. */
  get heightPerc(): number {
    return this._heightPerc;
  }

  set heightPerc(height: number | null | undefined) {
    if (!height || height === this._heightPerc) return;
    this._heightPerc = height;
    this.signalChanged('heightPerc', height);
  }

  override saveConfiguration(): object {
    return { ...super.saveConfiguration(), widthPerc: this._widthPerc, heightPerc: this._heightPerc };
  }
}
