import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { WorkspaceViewModel } from '#trend/viewmodels/WorkspaceViewModel.ts';

/** Lays out the inside of a limits trend: the chart, the toolbar above it and the legend. */
export class LimitsTrendWorkspaceViewModel extends WorkspaceViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;
  /** The legend is built in it before it is docked. */
  readonly legendDiv = document.createElement('div');
  readonly topToolsBarDiv = document.createElement('div');

  constructor(
    dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {
    super(dataModel);
  }
}
