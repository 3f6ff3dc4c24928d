import type { DataModel } from '#trend/models/DataModel.ts';
import { SignalBase } from '#trend/models/SignalBase.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsPlotInteractionPlugin } from '#trend/plugins/TrazelsPlotInteractionPlugin.ts';

export class PlotInteractionViewModel extends SignalBase {
  protected _plugin: TrazelsPlotInteractionPlugin | null = null;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
  ) {
    super();
  }

  initialize(plugin: TrazelsPlotInteractionPlugin): void {
    this._plugin = plugin;
  }
}
