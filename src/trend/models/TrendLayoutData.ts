import type { DataModel } from './DataModel.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';
import { TrendConstants } from './TrendConstants.ts';
import type { TrendLogger } from './TrendLogger.ts';

interface TrendLayoutState {
  topToolbarHeight: number;
  bottomLaneHeight: number;
  bottomLaneVisible: boolean;
}

/**
 * Heights in pixels of what surrounds the plot. Each changed value is raised under its own name; showing or
 * hiding the event lane raises `bottomLaneHeight`.
 */
export class TrendLayoutData extends SignalBase implements IPersistConfiguration {
  protected _dataModel!: DataModel;
  private _topToolBarHeight = 0;
  private _topToolbarBackgroundColor: string | null = null;
  private _bottomToolBarHeight = 0;
  /** Kept while the lane is hidden. */
  private _bottomLaneHeight = 0;
  private _bottomLaneVisible = false;

  constructor(protected readonly _logger: TrendLogger) {
    super();
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
  }

  get topToolBarHeight(): number {
    return this._topToolBarHeight;
  }

  set topToolBarHeight(height: number) {
    if (height === this._topToolBarHeight) return;
    this._topToolBarHeight = height;
    this.signalChanged('topToolBarHeight', height);
  }

  get topToolbarVisible(): boolean {
    return this._topToolBarHeight > 0;
  }

  set topToolbarVisible(visible: boolean) {
    if (visible === this.topToolbarVisible) return;
    this.topToolBarHeight = visible ? TrendConstants.TopToolbarHeight : 0;
  }

  get topToolbarBackgroundColor(): string | null {
    return this._topToolbarBackgroundColor;
  }

  set topToolbarBackgroundColor(color: string | null) {
    if (color === this._topToolbarBackgroundColor) return;
    this._topToolbarBackgroundColor = color;
    this.signalChanged('topToolbarBackgroundColor', color);
  }

  get bottomToolBarHeight(): number {
    return this._bottomToolBarHeight;
  }

  set bottomToolBarHeight(height: number) {
    if (height === this._bottomToolBarHeight) return;
    this._bottomToolBarHeight = height;
    this.signalChanged('bottomToolBarHeight', height);
  }

  /** 0 while the lane is hidden. */
  get bottomLaneHeight(): number {
    return this._bottomLaneVisible ? this._bottomLaneHeight : 0;
  }

  set bottomLaneHeight(height: number) {
    if (height === this._bottomLaneHeight) return;
    this._bottomLaneHeight = height;
    if (this._bottomLaneVisible) this.fireBottomLaneHeightChanged();
  }

  get bottomLaneVisible(): boolean {
    return this._bottomLaneVisible;
  }

  set bottomLaneVisible(visible: boolean) {
    if (visible === this._bottomLaneVisible) return;
    this._bottomLaneVisible = visible;
    this.fireBottomLaneHeightChanged();
  }

  fireBottomLaneHeightChanged(): void {
    this.signalChanged('bottomLaneHeight', this.bottomLaneHeight);
  }

  loadConfiguration(state: Partial<TrendLayoutState>): void {
    this.topToolBarHeight = state.topToolbarHeight ?? TrendConstants.TopToolbarHeight;
    this.bottomLaneHeight = state.bottomLaneHeight ?? TrendConstants.BottomLaneHeight;
    this.bottomLaneVisible = state.bottomLaneVisible ?? false;
  }

  saveConfiguration(): TrendLayoutState {
    return {
      topToolbarHeight: this._topToolBarHeight,
      bottomLaneHeight: this._bottomLaneHeight,
      bottomLaneVisible: this._bottomLaneVisible,
    };
  }

  get persistName(): string {
    return 'TrendLayout';
  }
}
