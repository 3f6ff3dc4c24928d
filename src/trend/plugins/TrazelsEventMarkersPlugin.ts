import type { ChartEventHandlers } from '#chart/ChartPlugin.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { EventsViewModel } from '#trend/viewmodels/EventsViewModel.ts';
import type { TrendPlugin } from './TrendPlugin.ts';

export class TrazelsEventMarkersPlugin implements TrendPlugin {
  constructor(
    protected readonly _viewModel: EventsViewModel,
    protected readonly _logger: TrendLogger,
  ) {}

  initialize(): void {}

  toString(): string {
    return 'Custom Events Plugin';
  }

  activate(): ChartEventHandlers<TrazelExtended> {
    return {};
  }
}
