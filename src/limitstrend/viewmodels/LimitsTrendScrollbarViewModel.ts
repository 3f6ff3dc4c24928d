import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTrazelsScrollbarPlugin } from '#limitstrend/plugins/LimitsTrendTrazelsScrollbarPlugin.ts';

/** Moves a zoomed value range by the scrollbar. */
export class LimitsTrendScrollbarViewModel {
  protected _plugin: LimitsTrendTrazelsScrollbarPlugin | null = null;

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {}

  initialize(plugin: LimitsTrendTrazelsScrollbarPlugin): void {
    this._plugin = plugin;
  }
}
