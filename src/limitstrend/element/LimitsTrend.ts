/*
 * Wires one custom element into a working chart: it builds the helpers, reads the display's
 * settings into the data model, hands the base class its plotters, plugins and handler types, and
 * deals with clipboard, drop and wheel events. Control goes in stages: `register` sets the logger,
 * `createdCallback` passes the factories to the base class, `initialize` attaches listeners and
 * fills the model, and the signal `configurationDataReceived` lets the core trend start. The data
 * model is the state that the stages share: custom properties write to it, and the plotters and
 * the data object helper are given it. `dispose` takes the wheel listener off the body again.
 */
import type { Plotter } from '#chart/PlotterContext.ts';
import { askStation } from '#core/interop/askStation.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { LimitsTrendDataObjectHelper } from '#limitstrend/bridge/LimitsTrendDataObjectHelper.ts';
import { TrazelsLimitsTrendCanvasRendererExtended } from '#limitstrend/extras/TrazelsLimitsTrendCanvasRendererExtended.ts';
import { TrazelsLimitsTrendCustomDataHandler } from '#limitstrend/extras/TrazelsLimitsTrendCustomDataHandler.ts';
import { TrazelsLimitsTrendPlotters } from '#limitstrend/extras/TrazelsLimitsTrendPlotters.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { LimitsTrendDataModelFactory } from '#limitstrend/models/LimitsTrendDataModelFactory.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendPluginSet } from '#limitstrend/plugins/LimitsTrendPluginSet.ts';
import { LimitsTrendTrazelsPluginFactory } from '#limitstrend/plugins/LimitsTrendTrazelsPluginFactory.ts';
import { LimitsTrendViewModelFactory } from '#limitstrend/viewmodels/LimitsTrendViewModelFactory.ts';
import type { LimitsTrendViewModelSet } from '#limitstrend/viewmodels/LimitsTrendViewModelSet.ts';
import { Trend } from '#trend/element/Trend.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import { applyTheme } from './applyTheme.ts';
import { LimitsTrendCustomProperties } from './LimitsTrendCustomProperties.ts';

/** In milliseconds. A paste that is held down would flood the field that takes it. */
const PASTE_LIMIT = 500;

/**
 * The value plots of process points against their limits: `<zk-limits-trend>`. Whoever makes it gives it a
 * `TrendDataBinding` first; it draws once it has got its first complete settings.
 */
export class LimitsTrend extends Trend {
  /**
   * Set by `register`. `createdCallback` uses it in its first steps, so registration must come
   * before the first trend.
   */
  static override logger: LimitsTrendLogger;

  /**
   * `declare` only narrows the type and emits no field, so the value that the base class keeps
   * here is not overwritten.
   */
  declare protected _dataModel: LimitsTrendDataModel;
  declare protected _viewModels: LimitsTrendViewModelSet;
  declare protected _trazelsPlugins: LimitsTrendPluginSet;
  /**
   * A reading of the logger's clock; it means something only when it is subtracted from a later
   * reading of the same clock, as in `logLoadTime`.
   */
  private createdAt!: number;
  private dataObjectHelper!: LimitsTrendDataObjectHelper;
  private customProperties!: LimitsTrendCustomProperties;
  private plotters!: TrazelsLimitsTrendPlotters;
  /**
   * True from a paste that was let through until its timer runs out.
   */
  private isPasteThrottled!: boolean;
  /** Each trend has a listener of its own: with a shared one, the first that goes would silence the others. */
  private onWheel!: (event: WheelEvent) => void;

  static override register(logger: LimitsTrendLogger, localisation: SorvikTsLocalisation): void {
    LimitsTrend.logger = logger;
    Trend.register(logger, localisation);
    // `define` throws for a name that is taken, so a second registration only renews the logger
    // and the base class's registration. Defining also upgrades matching elements that are already
    // in the page, which is why the logger is set first.
    if (!customElements.get('zk-limits-trend')) customElements.define('zk-limits-trend', LimitsTrend);
  }

  override createdCallback(): void {
    const { logger } = LimitsTrend;
    const { localisation } = Trend;
    this.createdAt = logger.measureStart();
    const factories = this.measure('createdCallback .. create factories and helper objects', () => {
      const dataModels = new LimitsTrendDataModelFactory(logger, localisation, null);
      const viewModels = new LimitsTrendViewModelFactory(logger, localisation);
      const plugins = new LimitsTrendTrazelsPluginFactory(logger, localisation);
      this.dataObjectHelper = new LimitsTrendDataObjectHelper(logger);
      this.customProperties = new LimitsTrendCustomProperties(logger);
      // The tuple is spread into the base class's `createdCallback`, so its order has to be that
      // of the parameters there.
      return [dataModels, viewModels, plugins] as const;
    });
    // The view models are used right after this step, so it can't move further down.
    this.measure('createdCallback .. core trend createdCallback', () => super.createdCallback(...factories));
    // Read when the trend starts.
    this._viewModels.plotInteraction.participateInCopyEvent = true;
    trendLog(logger).info`LimitsTrend::createdCallback .. constructed`;
  }

  /** The element's host functions exist from now on; the views follow with the first complete settings. */
  override initialize(): void {
    const { logger } = LimitsTrend;
    const { limitsTrendDataModel: dataModel, limitsTrendElement: element } = this;
    this.isPasteThrottled = false;
    this.onWheel = (event) => keepPageInPlace(event);
    element.classList.add('zk-limits-trend');
    applyTheme(element);
    if (SorvikUtils.onOTP()) {
      for (const { classList } of [element, document.body]) classList.add('touch-panel');
      trendLog(logger).debug`LimitsTrend::initialize .. running on a touch panel`;
    }
    // Both listeners are attached before the steps below, so a signal that is sent while these run
    // is not missed.
    dataModel.addSignalListener('configurationDataReceived', () => this.startCoreTrend());
    dataModel.addSignalListener('firstDataRendered', () => this.logLoadTime('First data rendered'));
    this.listenToClipboard();
    // Has to be known before the custom properties load, because a system trend may lack
    // `data-trendproperties` without an error being logged. Case doesn't matter: "TRUE" counts as
    // true, and a missing attribute as false.
    dataModel.systemTrend = this.getAttributeOrDefault('data-system-trend', 'false').toLowerCase() === 'true';

    // The display's settings go into the model before the core trend is initialized, so that it
    // starts with them and not with the model's own values.
    this.measure('initialize .. initialize and load custom properties', () => {
      this.customProperties.initialize(dataModel, element);
      this.customProperties.loadAndApplyToDataModel();
    });
    this.measure('initialize .. create plotters', () => {
      this.plotters = new TrazelsLimitsTrendPlotters(dataModel, logger);
    });
    this.measure('initialize .. initialize data object helper', () =>
      this.dataObjectHelper.initialize(dataModel, element),
    );
    this.measure('initialize .. initialize core trend', () => super.initialize());
    // Browsers may treat wheel listeners on the body as passive, and `preventDefault` does nothing
    // in those; hence the explicit `passive: false`.
    if (dataModel.systemTrend) document.body.addEventListener('wheel', this.onWheel, { passive: false });
    trendLog(logger).info`LimitsTrend::initialize .. initialized`;
  }

  /** The trend starts with its first complete settings. */
  override start(): void {}

  override dispose(): void {
    // The body outlives the element, so its listener has to be taken off by hand, with the same
    // function object that was added. For a trend that is no system trend nothing was added, and
    // the call does nothing.
    document.body.removeEventListener('wheel', this.onWheel);
    this.dataObjectHelper.dispose();
    super.dispose();
  }

  get limitsTrendElement(): HTMLElement {
    return this.hostElement;
  }

  get limitsTrendDataModel(): LimitsTrendDataModel {
    return this._dataModel;
  }

  get limitsTrendViewModels(): LimitsTrendViewModelSet {
    return this._viewModels;
  }

  get limitsTrendTrazelsPlugins(): LimitsTrendPluginSet {
    return this._trazelsPlugins;
  }

  // What the chart is made of

  override get activeTrazelsPlugins(): TrendPlugin[] {
    const { hairlines, canvasFloatingToolbar, scrollbar, axes, events, time, plotInteraction } =
      this._trazelsPlugins;
    return [hairlines, canvasFloatingToolbar, scrollbar, axes, events, time, plotInteraction];
  }

  /**
   * The arrow functions look up `this.plotters` only when they are called, so this list may be
   * asked for before `initialize` has made the plotters.
   */
  override get trazelsPlotters(): Plotter[] {
    return [
      (series) => this.plotters.exceedanceLinePlotter(series),
      (series) => this.plotters.exceedanceShadingPlotter(series),
      (series) => this.plotters.limitLinePlotter(series),
      (series) => this.plotters.linePlotter(series),
    ];
  }

  /** The target range lies under the grid. */
  override get trazelsPrePlotters(): Plotter[] {
    return [(series) => this.plotters.targetRangePlotter(series)];
  }

  /**
   * Gives the class itself and no instance, as the renderer getter below does.
   */
  override get trazelsDataHandlerType(): typeof TrazelsLimitsTrendCustomDataHandler {
    return TrazelsLimitsTrendCustomDataHandler;
  }

  override get trazelsCanvasRendererType(): typeof TrazelsLimitsTrendCanvasRendererExtended {
    return TrazelsLimitsTrendCanvasRendererExtended;
  }

  /** Lets one paste through in so many milliseconds. */
  throttlePaste(event: Event, limit: number): void {
    // With a limit of 500, a paste at 0 ms passes, one at 200 ms is cancelled, and one at 600 ms
    // passes again. A cancelled paste doesn't prolong the wait, because the timer is set only for
    // a paste that passes.
    if (this.isPasteThrottled) {
      event.preventDefault();
      trendLog(LimitsTrend.logger).error`LimitsTrend::Preventing Paste Event`;
      return;
    }
    this.isPasteThrottled = true;
    setTimeout(() => {
      this.isPasteThrottled = false;
    }, limit);
  }

  private startCoreTrend(): void {
    this.measure('start .. start core trend', () => {
      // The public `start` is overridden to do nothing, so the base class's version is reached
      // only through this call.
      super.start();
      this.logLoadTime('Config data received');
      // Looked up after the core start; without an input no listener is attached, and the trend
      // runs on.
      this._viewModels.plotInteraction.hiddenCopyInput?.addEventListener('copy', (event) =>
        this.copyVisibleData(event),
      );
    });
    this._viewModels.workspace.setTraceCanvasSize(true);
  }

  private copyVisibleData(event: ClipboardEvent): void {
    trendLog(LimitsTrend.logger).debug`Copy from canvas occurred`;
    const dataModel = this.limitsTrendDataModel;
    dataModel.copyStringToClipboard(dataModel.getVisibleDataAsSingleString(true, true), event);
    // Otherwise the browser would put its own selection on the clipboard. Stopping the event also
    // keeps copy listeners further up from handling it again.
    event.preventDefault();
    event.stopPropagation();
  }

  /** Points that are dropped on the trend fill its free plots. */
  private listenToClipboard(): void {
    const element = this.limitsTrendElement;
    // A browser fires `drop` only on a target that has cancelled `dragover`.
    for (const type of ['dragover', 'dragend']) {
      element.addEventListener(type, (event) => event.preventDefault());
    }
    // Cancelled so that the browser doesn't open what was dropped. The points are asked of the
    // station and not read from the event.
    element.addEventListener('drop', (event) => {
      event.preventDefault();
      this.limitsTrendDataModel.limitsTrendTraces.addTracesFromClipboard(
        askStation('GetClipboardCustomDataJSON', (station) => station.getClipboardCustomDataJSON(), ''),
      );
    });
    element.addEventListener('paste', (event) => this.throttlePaste(event, PASTE_LIMIT));
  }

  /**
   * Gives two spans: one from `createdCallback` by the logger's clock, and one from the time
   * origin of the page, which is where `performance.now` starts.
   */
  private logLoadTime(milestone: string): void {
    const { logger } = LimitsTrend;
    const sinceCreation = (logger.measureStart() - this.createdAt).toFixed(2);
    const sinceCallup = performance.now().toFixed(2);
    trendLog(logger)
      .warn`PERF LOAD ${milestone}. Time from create: ${sinceCreation}ms, time from callup: ${sinceCallup}ms.`;
  }

  /**
   * Hands back what the work returns, so a step can be wrapped without changing its result. If the
   * work throws, the error passes through and no end is logged; of asynchronous work only the
   * synchronous part would be timed.
   */
  private measure<Result>(step: string, work: () => Result): Result {
    const { logger } = LimitsTrend;
    const start = logger.measureStart();
    const result = work();
    logger.measureEnd(LogGroups.Trend, `LimitsTrend::${step}`, start);
    return result;
  }
}

/** Keeps a pinch from zooming the page of a system trend and the wheel from moving it; lists in the page still scroll. */
function keepPageInPlace(event: WheelEvent): void {
  // The composed path also holds the document and the window, which are no elements and have no
  // computed style. The body is left out, or a page that scrolls would itself count as a list.
  const isInList = event
    .composedPath()
    .some((node) => node instanceof Element && node !== document.body && scrolls(node));
  // Browsers report a pinch on a touchpad as a wheel event with `ctrlKey` set. So a plain wheel
  // turn over a list passes, while a pinch there, or a plain turn beside it, is cancelled.
  if (event.ctrlKey || !isInList) event.preventDefault();
}

function scrolls(element: Element): boolean {
  // Both halves are needed: content of 300 pixels in a box of 100 scrolls with `auto`, but not
  // with `hidden`. Only the vertical direction counts.
  return (
    element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY)
  );
}
