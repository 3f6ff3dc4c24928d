import type { DataModel } from '#trend/models/DataModel.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsEventMarkersPlugin } from '#trend/plugins/TrazelsEventMarkersPlugin.ts';
import type { AxesViewModel } from './AxesViewModel.ts';
import type { EventMarkerFactory } from './EventMarkerFactory.ts';
import type { PlotInteractionViewModel } from './PlotInteractionViewModel.ts';

export class EventsViewModel {
  protected _plugin: TrazelsEventMarkersPlugin | null = null;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _eventMarkerFactory: EventMarkerFactory,
  ) {}

  initialize(
    plugin: TrazelsEventMarkersPlugin,
    _axes: AxesViewModel,
    _plotInteraction: PlotInteractionViewModel,
  ): void {
    this._plugin = plugin;
  }
}
