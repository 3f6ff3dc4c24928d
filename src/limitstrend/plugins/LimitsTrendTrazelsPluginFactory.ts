import type { LimitsTrendViewModelSet } from '#limitstrend/viewmodels/LimitsTrendViewModelSet.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import { TrazelsPluginFactory } from '#trend/plugins/TrazelsPluginFactory.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import type { LimitsTrendPluginSet } from './LimitsTrendPluginSet.ts';
import { LimitsTrendTrazelsAxesPlugin } from './LimitsTrendTrazelsAxesPlugin.ts';
import { LimitsTrendTrazelsScrollbarPlugin } from './LimitsTrendTrazelsScrollbarPlugin.ts';
import { LimitsTrendTrazelsTimePlugin } from './LimitsTrendTrazelsTimePlugin.ts';

/** Makes the chart plugins of one limits trend, each for its view model. */
export class LimitsTrendTrazelsPluginFactory extends TrazelsPluginFactory {
  override createPlugins(viewModels: LimitsTrendViewModelSet): LimitsTrendPluginSet {
    const { _logger: logger, _localisation: localisation } = this;
    const axes = new LimitsTrendTrazelsAxesPlugin(viewModels.axes, logger, localisation);
    return {
      ...super.createPlugins(viewModels, axes),
      axes,
      scrollbar: new LimitsTrendTrazelsScrollbarPlugin(viewModels.scrollbar, logger),
      time: new LimitsTrendTrazelsTimePlugin(viewModels.time, logger),
    };
  }

  override initializePlugins(plugins: LimitsTrendPluginSet, chart: TrazelExtended): void {
    super.initializePlugins(plugins, chart);
    const own: TrendPlugin[] = [plugins.scrollbar, plugins.time];
    for (const plugin of own) plugin.initialize(chart);
  }
}
