import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrendViewModelSet } from '#trend/viewmodels/TrendViewModelSet.ts';
import { TrazelsAxesPlugin } from './TrazelsAxesPlugin.ts';
import { TrazelsCanvasFloatingToolbarPlugin } from './TrazelsCanvasFloatingToolbarPlugin.ts';
import { TrazelsEventMarkersPlugin } from './TrazelsEventMarkersPlugin.ts';
import { TrazelsFlagPolesPlugin } from './TrazelsFlagPolesPlugin.ts';
import { TrazelsHairlinesPlugin } from './TrazelsHairlinesPlugin.ts';
import { TrazelsPlotInteractionPlugin } from './TrazelsPlotInteractionPlugin.ts';
import type { TrendPlugin } from './TrendPlugin.ts';
import type { TrendPluginSet } from './TrendPluginSet.ts';

/** Makes the chart plugins of one trend, each for its view model. */
export class TrazelsPluginFactory {
  constructor(
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  createPlugins(
    viewModels: TrendViewModelSet,
    axes = new TrazelsAxesPlugin(viewModels.axes, this._logger, this._localisation),
  ): TrendPluginSet {
    const { _logger: logger } = this;
    return {
      axes,
      hairlines: new TrazelsHairlinesPlugin(viewModels.hairlines, logger),
      flagPoles: new TrazelsFlagPolesPlugin(viewModels.flagPoles),
      plotInteraction: new TrazelsPlotInteractionPlugin(viewModels.plotInteraction, logger),
      canvasFloatingToolbar: new TrazelsCanvasFloatingToolbarPlugin(viewModels.canvasFloatingToolbar, logger),
      events: new TrazelsEventMarkersPlugin(viewModels.events, logger),
    };
  }

  initializePlugins(plugins: TrendPluginSet, chart: TrazelExtended): void {
    const { axes, hairlines, flagPoles, plotInteraction, canvasFloatingToolbar, events } = plugins;
    const all: TrendPlugin[] = [axes, hairlines, flagPoles, plotInteraction, canvasFloatingToolbar, events];
    for (const plugin of all) plugin.initialize(chart);
  }
}
