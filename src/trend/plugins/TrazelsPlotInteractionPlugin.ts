import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import type { InteractionModel } from '#chart/InteractionModel.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { PlotInteractionViewModel } from '#trend/viewmodels/PlotInteractionViewModel.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

export class TrazelsPlotInteractionPlugin implements TrendPlugin {
  constructor(
    protected readonly _viewModel: PlotInteractionViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  get interactionModel(): InteractionModel {
    return {};
  }

  initialize(): void {}

  toString(): string {
    return 'Custom Options Plot Interaction';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return {};
  }
}
