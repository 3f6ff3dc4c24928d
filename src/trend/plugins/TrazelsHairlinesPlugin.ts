import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { HairlinesViewModel } from '#trend/viewmodels/HairlinesViewModel.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

export class TrazelsHairlinesPlugin implements TrendPlugin {
  constructor(
    protected readonly _viewModel: HairlinesViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Hairlines Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return {};
  }
}
