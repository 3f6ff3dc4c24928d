/*
 * Types the record that `ViewModelFactory.createViewModels` fills and `initializeViewModels` takes
 * apart to connect its members. With type-only imports and an interface, it leaves nothing behind
 * at run time.
 */
import type { AxesViewModel } from './AxesViewModel.ts';
import type { CanvasFloatingToolbarViewModel } from './CanvasFloatingToolbarViewModel.ts';
import type { EventsViewModel } from './EventsViewModel.ts';
import type { FlagPolesViewModel } from './FlagPolesViewModel.ts';
import type { FormatHelper } from './FormatHelper.ts';
import type { HairlinesViewModel } from './HairlinesViewModel.ts';
import type { PlotInteractionViewModel } from './PlotInteractionViewModel.ts';
import type { WorkspaceViewModel } from './WorkspaceViewModel.ts';

/** The view models of one trend. */
export interface TrendViewModelSet {
  axes: AxesViewModel;
  hairlines: HairlinesViewModel;
  flagPoles: FlagPolesViewModel;
  plotInteraction: PlotInteractionViewModel;
  workspace: WorkspaceViewModel;
  /**
   * The axes and the hairlines both receive this one instance when they are initialized.
   */
  formatHelper: FormatHelper;
  canvasFloatingToolbar: CanvasFloatingToolbarViewModel;
  events: EventsViewModel;
}
