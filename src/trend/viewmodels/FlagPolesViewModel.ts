import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsFlagPolesPlugin } from '#trend/plugins/TrazelsFlagPolesPlugin.ts';
import type { ViewModelFactory } from './ViewModelFactory.ts';

export class FlagPolesViewModel {
  protected _plugin: TrazelsFlagPolesPlugin | null = null;
  protected _factory!: ViewModelFactory;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(plugin: TrazelsFlagPolesPlugin, factory: ViewModelFactory): void {
    this._plugin = plugin;
    this._factory = factory;
  }
}
