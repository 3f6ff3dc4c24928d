import ko, { type MaybeObservable } from 'knockout';
import { type QualityRenderInfo, QualityRendering } from './QualityRendering.ts';
import { noParameter } from './shownParameter.ts';

export interface IndicatorParams {
  value?: unknown;
  quality?: number | null;
  min?: unknown;
  max?: unknown;
  /** The range that the display wants to show, if it isn't the point's own from `min` to `max`. */
  visibleMin?: unknown;
  visibleMax?: unknown;
  /** The value from which a bar grows. */
  origin?: unknown;
  indicateScanState?: boolean;
  indicateBadState?: boolean;
  indicateNaNState?: boolean;
  /** The usual colour; for a segment of a stacked bar, its number among the style sheet's colours. */
  fillColor?: string | number | null;
  /** A segment's position in its stacked bar. */
  index?: number | null;
}

export type IndicatorAccessor = () => MaybeObservable<{
  [Name in keyof IndicatorParams]: MaybeObservable<IndicatorParams[Name]>;
}>;

/** Places of the value and the origin within the range; null where they can't be told. */
interface IndicatorPlaces {
  value: number | null;
  origin: number | null;
}

/** What all indicators know: where a value stands in its range, and what its quality looks like. */
export class IndicatorBinding {
  protected _getParams(valueAccessor: IndicatorAccessor): IndicatorParams {
    const params = Object.entries(ko.unwrap(valueAccessor()) ?? noParameter().indicator);
    return Object.fromEntries(params.map(([name, value]) => [name, ko.unwrap(value)]));
  }

  private _isValidNumber(value: unknown): value is number {
    return typeof value === 'number' && !Number.isNaN(value);
  }

  private _getRange(params: IndicatorParams): { min: unknown; max: unknown } {
    return { min: params.visibleMin ?? params.min, max: params.visibleMax ?? params.max };
  }

  /** A value's place in a range, from 0 to 1; null where it can't be told. */
  private _calcRatio(value: unknown, { min, max }: { min: unknown; max: unknown }): number | null {
    if (!this._isValidNumber(value) || !this._isValidNumber(min) || !this._isValidNumber(max)) return null;
    if (min >= max) return null;
    if (value <= min) return 0;
    return value >= max ? 1 : (value - min) / (max - min);
  }

  private _calcRatioFromParams(params: IndicatorParams): IndicatorPlaces {
    const range = this._getRange(params);
    return { value: this._calcRatio(params.value, range), origin: this._calcRatio(params.origin, range) };
  }

  protected _calcPercentFromParams(params: IndicatorParams): IndicatorPlaces {
    const { value, origin } = this._calcRatioFromParams(params);
    return { value: value && value * 100, origin: origin && origin * 100 };
  }

  /** A value without a place in its range counts as not a number. */
  protected _getRenderInfo(params: IndicatorParams, { value }: IndicatorPlaces): QualityRenderInfo {
    return QualityRendering.getRenderInfo({ ...params, value, quality: params.quality });
  }
}
