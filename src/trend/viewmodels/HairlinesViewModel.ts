import type { DataModel } from '#trend/models/DataModel.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrazelsHairlinesPlugin } from '#trend/plugins/TrazelsHairlinesPlugin.ts';
import type { FormatHelper } from './FormatHelper.ts';

export class HairlinesViewModel {
  protected _plugin: TrazelsHairlinesPlugin | null = null;
  protected _formatHelper!: FormatHelper;

  constructor(
    protected readonly _dataModel: DataModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(plugin: TrazelsHairlinesPlugin, formatHelper: FormatHelper): void {
    this._plugin = plugin;
    this._formatHelper = formatHelper;
  }
}
