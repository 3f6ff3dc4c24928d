/*
 * Holds the toolbar and event lane sizes and signals their changes. The decorated properties
 * signal by themselves, while the lane combines a stored height with a visible flag and signals
 * the height that results from both. Loading goes through the setters, so listeners hear of
 * restored values as well.
 */
import { announced } from './announced.ts';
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
  @announced topToolBarHeight = 0;
  @announced topToolbarBackgroundColor: string | null = null;
  @announced bottomToolBarHeight = 0;

  protected _dataModel!: DataModel;
  /** Kept while the lane is hidden. */
  private _bottomLaneHeight = 0;
  private _bottomLaneVisible = false;

  constructor(protected readonly _logger: TrendLogger) {
    super();
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
  }

  get topToolbarVisible(): boolean {
    return this.topToolBarHeight > 0;
  }

  set topToolbarVisible(visible: boolean) {
    // Visibility is derived from the height, so a bar that is already shown keeps its height.
    // Hiding sets 0 and forgets a custom height; showing it again brings the constant one.
    if (visible === this.topToolbarVisible) return;
    this.topToolBarHeight = visible ? TrendConstants.TopToolbarHeight : 0;
  }

  /** 0 while the lane is hidden. */
  get bottomLaneHeight(): number {
    return this._bottomLaneVisible ? this._bottomLaneHeight : 0;
  }

  set bottomLaneHeight(height: number) {
    if (height === this._bottomLaneHeight) return;
    this._bottomLaneHeight = height;
    // A height of 80 set while the lane is hidden is stored silently and still reads as 0; showing
    // the lane then signals 80.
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
    // Only missing values take the defaults; a saved 0 stays 0 and keeps the toolbar hidden.
    this.topToolBarHeight = state.topToolbarHeight ?? TrendConstants.TopToolbarHeight;
    // The height comes before the visibility, so a lane that goes from hidden to shown signals
    // once, with its final height.
    this.bottomLaneHeight = state.bottomLaneHeight ?? TrendConstants.BottomLaneHeight;
    this.bottomLaneVisible = state.bottomLaneVisible ?? false;
  }

  /**
   * Saves the stored lane height, not the getter's 0, so a hidden lane keeps its height across a
   * reload.
   */
  saveConfiguration(): TrendLayoutState {
    return {
      topToolbarHeight: this.topToolBarHeight,
      bottomLaneHeight: this._bottomLaneHeight,
      bottomLaneVisible: this._bottomLaneVisible,
    };
  }

  get persistName(): string {
    return 'TrendLayout';
  }
}
