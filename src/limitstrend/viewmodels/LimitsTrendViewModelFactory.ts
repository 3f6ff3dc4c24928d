import { injectTemplateToHtmlBody } from '#core/bindings/injectTemplateToHtmlBody.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { LimitsTrendOvelkoCustomBindings } from '#limitstrend/bindings/LimitsTrendOvelkoCustomBindings.ts';
import { SorvikOvelkoCustomBindings } from '#limitstrend/bindings/SorvikOvelkoCustomBindings.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendPluginSet } from '#limitstrend/plugins/LimitsTrendPluginSet.ts';
import floatingtoolbar from '#limitstrend/templates/floatingtoolbar.html?raw';
import hairlineflag from '#limitstrend/templates/hairlineflag.html?raw';
import legend from '#limitstrend/templates/legend.html?raw';
import timeconfig from '#limitstrend/templates/timeconfig.html?raw';
import trendconfig from '#limitstrend/templates/trendconfig.html?raw';
import { LogGroups } from '#trend/models/LogGroups.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { ViewModelFactory } from '#trend/viewmodels/ViewModelFactory.ts';
import { LimitsTrendAxesViewModel } from './LimitsTrendAxesViewModel.ts';
import { LimitsTrendCanvasFloatingToolbarViewModel } from './LimitsTrendCanvasFloatingToolbarViewModel.ts';
import { LimitsTrendConfigViewModel } from './LimitsTrendConfigViewModel.ts';
import { LimitsTrendHairlineFlagCollectionViewModel } from './LimitsTrendHairlineFlagCollectionViewModel.ts';
import { LimitsTrendHairlinesViewModel } from './LimitsTrendHairlinesViewModel.ts';
import { LimitsTrendLegendViewModel } from './LimitsTrendLegendViewModel.ts';
import { LimitsTrendScrollbarViewModel } from './LimitsTrendScrollbarViewModel.ts';
import { LimitsTrendTimeViewModel } from './LimitsTrendTimeViewModel.ts';
import type { LimitsTrendViewModelSet } from './LimitsTrendViewModelSet.ts';
import { LimitsTrendWorkspaceViewModel } from './LimitsTrendWorkspaceViewModel.ts';

/** By the ids under which the views find them in the page. */
const TEMPLATES = { trendconfig, timeconfig, legend, hairlineflag, floatingtoolbar };

/** Makes the view models of one limits trend and connects them, once the trend has its configuration. */
export class LimitsTrendViewModelFactory extends ViewModelFactory {
  declare protected readonly _logger: LimitsTrendLogger;
  readonly injectTemplateToHtmlBody = injectTemplateToHtmlBody;
  private readonly log = trendLog(this._logger);

  constructor(logger: LimitsTrendLogger, localisation: SorvikTsLocalisation) {
    super(logger, localisation);
  }

  override createViewModels(dataModel: LimitsTrendDataModel): LimitsTrendViewModelSet {
    const { _logger: logger, _localisation: localisation } = this;
    const where = 'LimitsTrendViewModelFactory::createViewModels';
    const core = this.measure(`${where} .. create core view models`, () => super.createViewModels(dataModel));
    const viewModels = this.measure(`${where} .. create limits trend view models`, () =>
      Object.assign(core, {
        legend: new LimitsTrendLegendViewModel(dataModel, logger, localisation),
        flagCollection: new LimitsTrendHairlineFlagCollectionViewModel(dataModel, logger, localisation),
        trendConfig: new LimitsTrendConfigViewModel(dataModel, logger),
        time: new LimitsTrendTimeViewModel(dataModel, logger),
        scrollbar: new LimitsTrendScrollbarViewModel(dataModel, logger),
      }),
    );
    trendLog(logger).info`${where} .. created`;
    // The operations below have made the core ones of the limits trend's classes.
    return viewModels as LimitsTrendViewModelSet;
  }

  override createAxesViewModel(dataModel: LimitsTrendDataModel): LimitsTrendAxesViewModel {
    return new LimitsTrendAxesViewModel(dataModel, this._logger, this._localisation);
  }

  override createHairlinesViewModel(dataModel: LimitsTrendDataModel): LimitsTrendHairlinesViewModel {
    return new LimitsTrendHairlinesViewModel(dataModel, this._logger);
  }

  override createWorkspaceViewModel(dataModel: LimitsTrendDataModel): LimitsTrendWorkspaceViewModel {
    return new LimitsTrendWorkspaceViewModel(dataModel, this._logger);
  }

  override createCanvasFloatingToolbarViewModel(
    dataModel: LimitsTrendDataModel,
  ): LimitsTrendCanvasFloatingToolbarViewModel {
    return new LimitsTrendCanvasFloatingToolbarViewModel(dataModel, this._logger, this._localisation);
  }

  /** The workspace makes the places in which the toolbar and the legend are built. */
  override initializeViewModels(
    dataModel: LimitsTrendDataModel,
    viewModels: LimitsTrendViewModelSet,
    plugins: LimitsTrendPluginSet,
    hostElement: HTMLElement,
  ): void {
    const { workspace, hairlines, time, trendConfig, flagCollection, legend } = viewModels;
    SorvikOvelkoCustomBindings.create(this._localisation, this._logger);
    LimitsTrendOvelkoCustomBindings.create(this._localisation);
    const where = 'LimitsTrendViewModelFactory::initializeLimitsTrendViewModels';
    const steps: [step: string, initialize: () => void][] = [
      ['inject templates', () => this.injectTemplatesToHtmlBody()],
      [
        'initialize core trend view models',
        () => super.initializeViewModels(dataModel, viewModels, plugins, hostElement),
      ],
      ['initialize time plugin', () => time.initialize()],
      ['initialize trend config', () => trendConfig.initialize(workspace.topToolsBarDiv)],
      ['initialize flags collection', () => flagCollection.initialize(hairlines)],
      ['initialize legend', () => legend.initialize(workspace.legendDiv)],
    ];
    for (const [step, initialize] of steps) this.measure(`${where} .. ${step}`, initialize);
    this.log.info`${where} .. initialized`;
  }

  injectTemplatesToHtmlBody(): void {
    for (const [id, template] of Object.entries(TEMPLATES)) this.injectTemplateToHtmlBody(id, template);
  }

  private measure<Result>(step: string, work: () => Result): Result {
    const start = this._logger.measureStart();
    const result = work();
    this._logger.measureEnd(LogGroups.Trend, step, start);
    return result;
  }
}
