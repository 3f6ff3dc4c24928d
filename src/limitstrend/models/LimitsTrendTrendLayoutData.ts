import { TrendLayoutData } from '#trend/models/TrendLayoutData.ts';

/** Also raises `verticalScrollbarWidth` with the new value. */
export class LimitsTrendTrendLayoutData extends TrendLayoutData {
  private _verticalScrollbarWidth = 16;

  /** In pixels; 0 is no scrollbar. */
  get verticalScrollbarWidth(): number {
    return this._verticalScrollbarWidth;
  }

  set verticalScrollbarWidth(width: number) {
    if (width === this._verticalScrollbarWidth) return;
    this._verticalScrollbarWidth = width;
    this.signalChanged('verticalScrollbarWidth', width);
  }
}
