import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import type { LimitsTrendScrollbarViewModel } from '#limitstrend/viewmodels/LimitsTrendScrollbarViewModel.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';

/** Shows where a zoomed value range lies within the whole one. */
export class LimitsTrendTrazelsScrollbarPlugin implements TrendPlugin {
  constructor(
    protected readonly _viewModel: LimitsTrendScrollbarViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Scrollbar Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return {};
  }
}
