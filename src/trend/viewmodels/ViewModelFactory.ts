/*
 * Builds a trend's view models in two steps: `createViewModels` constructs them all over one data
 * model, and `initializeViewModels` then hands them their plugins and each other. The second step
 * takes the record that the first returns, so the order is fixed. The logger and the localisation
 * given to the factory are shared by the view models that need them.
 */
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { FlagPole } from '#trend/models/FlagPole.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import type { TrendPluginSet } from '#trend/plugins/TrendPluginSet.ts';
import { AxesViewModel } from './AxesViewModel.ts';
import { CanvasFloatingToolbarViewModel } from './CanvasFloatingToolbarViewModel.ts';
import { EventMarkerFactory } from './EventMarkerFactory.ts';
import { EventsViewModel } from './EventsViewModel.ts';
import { FlagPolesViewModel } from './FlagPolesViewModel.ts';
import type { FlagViewModel } from './FlagViewModel.ts';
import { FormatHelper } from './FormatHelper.ts';
import { HairlinesViewModel } from './HairlinesViewModel.ts';
import { PlotInteractionViewModel } from './PlotInteractionViewModel.ts';
import type { TrendViewModelSet } from './TrendViewModelSet.ts';
import { WorkspaceViewModel } from './WorkspaceViewModel.ts';

/** Makes the view models of one trend and connects them. A derived trend replaces some of them by its own. */
export class ViewModelFactory {
  /**
   * Protected, so that a derived factory can pass both on from the methods it overrides.
   */
  constructor(
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  /**
   * Each member comes from its own method called on `this`, so overriding one method replaces that
   * member alone.
   */
  createViewModels(dataModel: DataModel): TrendViewModelSet {
    return {
      axes: this.createAxesViewModel(dataModel),
      hairlines: this.createHairlinesViewModel(dataModel),
      flagPoles: this.createFlagPolesViewModel(dataModel),
      plotInteraction: this.createPlotInteractionViewModel(dataModel),
      workspace: this.createWorkspaceViewModel(dataModel),
      formatHelper: this.createFormatHelper(dataModel),
      canvasFloatingToolbar: this.createCanvasFloatingToolbarViewModel(dataModel),
      events: this.createEventsViewModel(dataModel),
    };
  }

  createAxesViewModel(dataModel: DataModel): AxesViewModel {
    return new AxesViewModel(dataModel, this._logger, this._localisation);
  }

  createHairlinesViewModel(dataModel: DataModel): HairlinesViewModel {
    return new HairlinesViewModel(dataModel, this._logger);
  }

  createFlagPolesViewModel(dataModel: DataModel): FlagPolesViewModel {
    return new FlagPolesViewModel(dataModel, this._logger, this._localisation);
  }

  /**
   * The constructor already registers a "zoom" listener on the model's trace canvas, so a second
   * instance over the same data model would register another.
   */
  createPlotInteractionViewModel(dataModel: DataModel): PlotInteractionViewModel {
    return new PlotInteractionViewModel(dataModel, this._logger);
  }

  /**
   * Its div exists from construction on, though without a parent until `initialize`.
   */
  createWorkspaceViewModel(dataModel: DataModel): WorkspaceViewModel {
    return new WorkspaceViewModel(dataModel);
  }

  createFormatHelper(dataModel: DataModel): FormatHelper {
    return new FormatHelper(dataModel, this._logger, this._localisation);
  }

  createCanvasFloatingToolbarViewModel(dataModel: DataModel): CanvasFloatingToolbarViewModel {
    return new CanvasFloatingToolbarViewModel(dataModel, this._logger, this._localisation);
  }

  createEventsViewModel(dataModel: DataModel): EventsViewModel {
    return new EventsViewModel(dataModel, this._logger, new EventMarkerFactory());
  }

  /** The workspace comes first, for it puts the chart into the page; the events listen to others and come last. */
  initializeViewModels(
    _dataModel: DataModel,
    viewModels: TrendViewModelSet,
    plugins: TrendPluginSet,
    hostElement: HTMLElement,
  ): void {
    const { axes, formatHelper, plotInteraction, workspace } = viewModels;
    // Until this has run, the chart's div has no container, and the size that the trace canvas
    // gets is read from that container.
    workspace.initialize(hostElement);
    axes.initialize(plugins.axes, workspace.trazelsDiv, formatHelper);
    viewModels.hairlines.initialize(plugins.hairlines, formatHelper);
    // Passing the factory itself gives the flag poles access to `createFlagViewModel`, including a
    // derived factory's override.
    viewModels.flagPoles.initialize(plugins.flagPoles, this);
    // `participateInCopyEvent` is read during this call, so a host has to set it between the two
    // steps.
    plotInteraction.initialize(plugins.plotInteraction);
    viewModels.canvasFloatingToolbar.initialize(plugins.canvasFloatingToolbar);
    // By now `plotInteraction.plugin` is set.
    viewModels.events.initialize(plugins.events, axes, plotInteraction);
  }

  /** What the flag of a pole shows; none here. */
  createFlagViewModel(_parent: FlagPolesViewModel, _flagPole: FlagPole): FlagViewModel | null {
    // The return type admits null, so callers have to cope with a pole that has no flag view
    // model.
    return null;
  }
}
