import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';

/** The configuration toolbar above the chart. */
export class LimitsTrendConfigViewModel {
  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {}

  initialize(_parentDiv: HTMLElement): void {}
}
