import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { TrazelsCanvasFloatingToolbarPlugin } from '#trend/plugins/TrazelsCanvasFloatingToolbarPlugin.ts';
import { CanvasFloatingToolbarViewModel } from '#trend/viewmodels/CanvasFloatingToolbarViewModel.ts';

/** The toolbar that floats over the plot: back from a zoom, and back from a selected plot. */
export class LimitsTrendCanvasFloatingToolbarViewModel extends CanvasFloatingToolbarViewModel {
  declare protected readonly _dataModel: LimitsTrendDataModel;

  override initialize(plugin: TrazelsCanvasFloatingToolbarPlugin): void {
    super.initialize(plugin);
    this.setExitDetailViewVisible();
    this.inTouchPanel(SorvikUtils.onOTP());
    this._dataModel.limitsTrendTraces.addSignalListener(
      ['added', 'removed', 'traces', 'selection', 'visible', 'sortedTraces'],
      () => this.setExitDetailViewVisible(),
    );
  }

  setExitDetailViewVisible(): void {
    this.exitDetailViewVisible(this._dataModel.limitsTrendTraces.anyTraceSelected);
  }

  override exitDetailView(): void {
    this._dataModel.limitsTrendTraces.clearSelection();
  }
}
