import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendHairlinesViewModel } from './LimitsTrendHairlinesViewModel.ts';

/** Gives each hairline its flag. */
export class LimitsTrendHairlineFlagCollectionViewModel {
  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  initialize(_hairlines: LimitsTrendHairlinesViewModel): void {}
}
