import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { AxesViewModel } from '#trend/viewmodels/AxesViewModel.ts';
export class LimitsTrendAxesViewModel extends AxesViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;
}
