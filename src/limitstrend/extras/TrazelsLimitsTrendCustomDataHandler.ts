import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { TrazelsCustomDataHandler } from '#trend/extras/TrazelsCustomDataHandler.ts';

/** Tells the value plots how far their data in view reaches. */
export class TrazelsLimitsTrendCustomDataHandler extends TrazelsCustomDataHandler {
  declare protected readonly _dataModel: LimitsTrendDataModel;
}
