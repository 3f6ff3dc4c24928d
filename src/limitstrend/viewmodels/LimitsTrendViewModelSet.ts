import type { TrendViewModelSet } from '#trend/viewmodels/TrendViewModelSet.ts';
import type { LimitsTrendAxesViewModel } from './LimitsTrendAxesViewModel.ts';
import type { LimitsTrendCanvasFloatingToolbarViewModel } from './LimitsTrendCanvasFloatingToolbarViewModel.ts';
import type { LimitsTrendConfigViewModel } from './LimitsTrendConfigViewModel.ts';
import type { LimitsTrendHairlineFlagCollectionViewModel } from './LimitsTrendHairlineFlagCollectionViewModel.ts';
import type { LimitsTrendHairlinesViewModel } from './LimitsTrendHairlinesViewModel.ts';
import type { LimitsTrendLegendViewModel } from './LimitsTrendLegendViewModel.ts';
import type { LimitsTrendScrollbarViewModel } from './LimitsTrendScrollbarViewModel.ts';
import type { LimitsTrendTimeViewModel } from './LimitsTrendTimeViewModel.ts';
import type { LimitsTrendWorkspaceViewModel } from './LimitsTrendWorkspaceViewModel.ts';

/** The view models of one limits trend. */
export interface LimitsTrendViewModelSet extends TrendViewModelSet {
  axes: LimitsTrendAxesViewModel;
  hairlines: LimitsTrendHairlinesViewModel;
  workspace: LimitsTrendWorkspaceViewModel;
  canvasFloatingToolbar: LimitsTrendCanvasFloatingToolbarViewModel;
  legend: LimitsTrendLegendViewModel;
  flagCollection: LimitsTrendHairlineFlagCollectionViewModel;
  trendConfig: LimitsTrendConfigViewModel;
  time: LimitsTrendTimeViewModel;
  scrollbar: LimitsTrendScrollbarViewModel;
}
