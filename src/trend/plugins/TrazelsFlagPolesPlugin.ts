import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';

import type { FlagPolesViewModel } from '#trend/viewmodels/FlagPolesViewModel.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

export class TrazelsFlagPolesPlugin implements TrendPlugin {
  constructor(protected readonly _viewModel: FlagPolesViewModel) {}

  initialize(): void {}

  toString(): string {
    return 'Custom FlagPoles Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return {};
  }
}
