import type { ChartEventHandlers, ChartPlugin } from '#chart/ChartPlugin.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';

/**
 * A chart plugin of the trend. The chart activates those that its element lists, while it is being built; once the models
 * and views are connected, every plugin is initialised, listed or not.
 */
export interface TrendPlugin extends ChartPlugin {
  activate(chart: TrazelExtended): ChartEventHandlers<TrazelExtended>;
  initialize(chart: TrazelExtended): void;
}
