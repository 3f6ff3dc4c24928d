import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { HairlinesViewModel } from '#trend/viewmodels/HairlinesViewModel.ts';

/** Chooses the traces that show a value at a hairline. */
export class LimitsTrendHairlinesViewModel extends HairlinesViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;
}
