import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTrazelsTimePlugin } from '#limitstrend/plugins/LimitsTrendTrazelsTimePlugin.ts';

/** Moves the time window by the time slider, and pauses and resumes the trend. */
export class LimitsTrendTimeViewModel {
  protected _plugin: LimitsTrendTrazelsTimePlugin | null = null;

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {}

  initialize(plugin: LimitsTrendTrazelsTimePlugin): void {
    this._plugin = plugin;
  }
}
