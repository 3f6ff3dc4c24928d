import type { DataHandler } from '#chart/DataHandler.ts';
import type { InteractionModel } from '#chart/InteractionModel.ts';
import { linePlotter } from '#chart/linePlotter.ts';
import type { Plotter } from '#chart/PlotterContext.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { TrazelCanvasRendererExtended } from '#trend/extras/TrazelCanvasRendererExtended.ts';
import { TrazelExtended, type TrazelRendererType } from '#trend/extras/TrazelExtended.ts';
import { TrazelsCustomDataHandler } from '#trend/extras/TrazelsCustomDataHandler.ts';
import { CustomElementBase } from '#trend/models/CustomElementBase.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { DataModelFactory } from '#trend/models/DataModelFactory.ts';
import type { ChartDataRows } from '#trend/models/TrendChart.ts';
import type { TrendEventSource } from '#trend/models/TrendEventSource.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { YAxisMode } from '#trend/models/YAxisMode.ts';
import { TrazelsPluginFactory } from '#trend/plugins/TrazelsPluginFactory.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import type { TrendPluginSet } from '#trend/plugins/TrendPluginSet.ts';
import { ScriptInterfaceFactory } from '#trend/script/ScriptInterfaceFactory.ts';
import type { ScriptInterfaceRoot } from '#trend/script/ScriptInterfaceRoot.ts';
import type { TrendViewModelSet } from '#trend/viewmodels/TrendViewModelSet.ts';
import { ViewModelFactory } from '#trend/viewmodels/ViewModelFactory.ts';

/**
 * A trend chart: `<zk-trend>`.
 *
 *     new rows ──▶ models ─────────▶ chart ─────────▶ plugins ◀── what the operator does
 *                    ▲                                   ▲
 *                    └─────────── view models ───────────┘
 *
 * The models hold what is shown, and announce each change by a signal. The chart draws the lines, and its plugins all
 * else. A view model stands between a plugin and the models: it turns their signals into something to draw, and what
 * the operator does into changes of the models.
 *
 * Four factories make the parts; a derived element passes its own and overrides what the chart is made of. An element
 * that a script creates has its models at once; the script puts it into the page and calls `initialize`.
 */
export class Trend extends CustomElementBase {
  static logger: TrendLogger;
  static localisation: SorvikTsLocalisation;
  static eventSourcePromise: Promise<TrendEventSource> | null = null;

  protected _initialized!: boolean;
  protected _trendObject!: TrazelExtended | null;
  protected _trendDiv!: HTMLElement | null;
  protected _dataModelFactory!: DataModelFactory;
  protected _dataModel!: DataModel;
  protected _viewModelFactory!: ViewModelFactory;
  protected _viewModels!: TrendViewModelSet;
  protected _trazelsPluginsFactory!: TrazelsPluginFactory;
  protected _trazelsPlugins!: TrendPluginSet;
  protected _scriptInterfaceFactory!: ScriptInterfaceFactory;
  protected _scriptInterface!: ScriptInterfaceRoot;

  /** Without an event source, the event lane stays empty. */
  static register(
    logger: TrendLogger,
    localisation: SorvikTsLocalisation,
    eventSourcePromise: Promise<TrendEventSource> | null = null,
  ): void {
    Trend.logger = logger;
    Trend.localisation = localisation;
    Trend.eventSourcePromise = eventSourcePromise;
    if (!customElements.get('zk-trend')) customElements.define('zk-trend', Trend);
  }

  override createdCallback(
    dataModelFactory?: DataModelFactory,
    viewModelFactory?: ViewModelFactory,
    pluginsFactory?: TrazelsPluginFactory,
    scriptInterfaceFactory?: ScriptInterfaceFactory,
  ): void {
    const { logger, localisation, eventSourcePromise } = Trend;
    this._initialized = false;
    this._trendObject = null;
    this._trendDiv = null;
    this._dataModelFactory =
      dataModelFactory ?? new DataModelFactory(logger, localisation, eventSourcePromise);
    this._dataModel = this._dataModelFactory.createDataModels();
    this._viewModelFactory = viewModelFactory ?? new ViewModelFactory(logger, localisation);
    this._viewModels = this._viewModelFactory.createViewModels(this._dataModel);
    this._trazelsPluginsFactory = pluginsFactory ?? new TrazelsPluginFactory(logger, localisation);
    this._trazelsPlugins = this._trazelsPluginsFactory.createPlugins(this._viewModels);
    this._scriptInterfaceFactory = scriptInterfaceFactory ?? new ScriptInterfaceFactory();
    this._scriptInterface = this._scriptInterfaceFactory.createScriptInterface(this._dataModel);
    if (document.body.contains(this.hostElement)) this.initialize();
    else trendLog(logger).info`The Trend object has to be initialized manually`;
  }

  /** An element of the page's own markup is created before it is in the body, and so starts only here. */
  connectedCallback(): void {
    if (document.readyState === 'loading' && !this._initialized) this.initialize();
  }

  /** Creates the chart and starts it. */
  initialize(): void {
    this.hostElement.classList.add('zk-trend');
    this._trendDiv = this._viewModels.workspace.trazelsDiv;
    this._trendObject = new TrazelExtended(
      this._dataModel,
      this.trazelsCanvasRendererType,
      Trend.localisation,
      this._trendDiv,
      null,
      {
        labels: [],
        plugins: this.activeTrazelsPlugins,
        interactionModel: this.trazelsInteractionModel,
        dataHandler: this.trazelsDataHandlerType,
        plotter: this.trazelsPlotters,
        prePlotter: this.trazelsPrePlotters,
      },
    );
    this._dataModelFactory.initializeDataModels(
      this._dataModel,
      this._trendObject,
      this._viewModels.formatHelper,
    );
    this.start();
    this._initialized = true;
  }

  /** From now on the chart draws and takes data. */
  start(): void {
    this._viewModelFactory.initializeViewModels(
      this._dataModel,
      this._viewModels,
      this._trazelsPlugins,
      this.hostElement,
    );
    this._trazelsPluginsFactory.initializePlugins(this._trazelsPlugins, this._trendObject as TrazelExtended);
    this._dataModel.start();
  }

  /** Whoever takes the element out of the page for good calls this, or the page keeps it for ever. */
  dispose(): void {
    for (const viewModel of Object.values(this._viewModels) as { dispose?(): void }[]) viewModel.dispose?.();
    this._trendObject?.destroy();
  }

  // What the chart is made of

  /** The last plugin gets every chart event first. */
  get activeTrazelsPlugins(): TrendPlugin[] {
    const { flagPoles, canvasFloatingToolbar, axes, events, plotInteraction } = this._trazelsPlugins;
    return [flagPoles, canvasFloatingToolbar, axes, events, plotInteraction];
  }

  get trazelsInteractionModel(): InteractionModel {
    return this._trazelsPlugins.plotInteraction.interactionModel;
  }

  get trazelsPlotters(): Plotter[] {
    return [linePlotter];
  }

  get trazelsPrePlotters(): Plotter[] | null {
    return null;
  }

  get trazelsDataHandlerType(): new (
    dataModel: DataModel,
  ) => DataHandler {
    return TrazelsCustomDataHandler;
  }

  get trazelsCanvasRendererType(): TrazelRendererType {
    return TrazelCanvasRendererExtended;
  }

  // What scripts and bindings use

  set dataArray(rows: ChartDataRows) {
    this._dataModel.updateData(rows);
  }

  set trendTitle(title: string) {
    this._dataModel.trendTitle = title;
  }

  get isInitialized(): boolean {
    return this._initialized;
  }

  get traces(): ScriptInterfaceRoot['traces'] {
    return this._scriptInterface.traces;
  }

  get traceCanvas(): ScriptInterfaceRoot['traceCanvas'] {
    return this._scriptInterface.traceCanvas;
  }

  get yAxis(): ScriptInterfaceRoot['yAxis'] {
    return this._scriptInterface.yAxis;
  }

  get xAxis(): ScriptInterfaceRoot['xAxis'] {
    return this._scriptInterface.xAxis;
  }

  get legend(): ScriptInterfaceRoot['legend'] {
    return this._scriptInterface.legend;
  }

  get hairlines(): ScriptInterfaceRoot['hairlines'] {
    return this._scriptInterface.hairlines;
  }

  get multiScale(): boolean {
    return this._scriptInterface.multiScale;
  }

  set multiScale(multiScale: boolean) {
    this._scriptInterface.multiScale = multiScale;
  }

  get yAxisMode(): YAxisMode {
    return this._scriptInterface.yAxisMode;
  }

  set yAxisMode(mode: YAxisMode) {
    this._scriptInterface.yAxisMode = mode;
  }

  getVisibleDataAsStrings(): string[][] {
    return this._scriptInterface.getVisibleDataAsStrings();
  }

  getVisibleEventDataAsStrings(): string[][] {
    return this._scriptInterface.getVisibleEventDataAsStrings();
  }
}
