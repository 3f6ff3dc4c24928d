import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import type { LimitsTrendTimeViewModel } from '#limitstrend/viewmodels/LimitsTrendTimeViewModel.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';

/** The strip below the chart with the time slider. */
export class LimitsTrendTrazelsTimePlugin implements TrendPlugin {
  constructor(
    protected readonly _viewModel: LimitsTrendTimeViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Time Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return {};
  }
}
