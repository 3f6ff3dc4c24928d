import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';

/** The legend: one row for each value plot. */
export class LimitsTrendLegendViewModel {
  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(_parentDiv: HTMLElement): void {}
}
