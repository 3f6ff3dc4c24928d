import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { CanvasFloatingToolbarViewModel } from '#trend/viewmodels/CanvasFloatingToolbarViewModel.ts';

/** The toolbar that floats over the plot: back from a zoom, and back from a selected plot. */
export class LimitsTrendCanvasFloatingToolbarViewModel extends CanvasFloatingToolbarViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;
}
