import { announced } from './announced.ts';
import type { DataModel } from './DataModel.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';
import type { LegendPosition } from './TrendConstants.ts';
import type { TrendLogger } from './TrendLogger.ts';

/** Whether the legend is shown, and where. Raises `minimized`, `visible` and `position` with the new value. */
export class LegendData extends SignalBase implements IPersistConfiguration {
  @announced minimized = false;
  enableCollapsiblePanes = true;

  protected _dataModel!: DataModel;
  private _visible = true;
  private _dockPosition: LegendPosition | null = null;

  constructor(protected readonly _logger: TrendLogger) {
    super();
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
  }

  get visible(): boolean {
    return this._visible;
  }

  set visible(visible: boolean) {
    if (visible === this._visible) return;
    this._visible = visible;
    this.signalChanged('visible', visible);
  }

  get dockPosition(): LegendPosition | null {
    return this._dockPosition;
  }

  /** Docking shows the legend and null hides it, both without a `visible` signal. A minimized legend stays put. */
  set dockPosition(position: LegendPosition | null) {
    if (position === this._dockPosition || this.minimized) return;
    this._dockPosition = position;
    this._visible = position != null;
    this.signalChanged('position', position);
  }

  loadConfiguration(): void {}

  saveConfiguration(): object {
    return { minimized: this.minimized, position: this._dockPosition, visible: this._visible };
  }

  get persistName(): string {
    return 'Legend';
  }
}
