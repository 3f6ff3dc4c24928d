import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { installDropDown } from '#limitstrend/bindings/installDropDown.ts';
import { installSelectionContext } from '#limitstrend/bindings/installSelectionContext.ts';
import { getListEntries, type SelectionContextEntry } from '#limitstrend/bindings/SelectionContextData.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { LimitsTrendConfigMenus } from './LimitsTrendConfigMenus.ts';
import type { MenuEntry } from './MenuEntry.ts';

type TrendNumber = number | string | null | undefined;

const LOADING = 'Loading...';
const ALL_PLOTS = 'All plots';

/** The configuration toolbar above the chart. */
export class LimitsTrendConfigViewModel extends LimitsTrendConfigMenus {
  /** A text once the operator has entered one. */
  readonly trendNumber = ko.observable<TrendNumber>(0);
  readonly trendTitles = ko.observableArray<MenuEntry>();
  /** Without a title, its label is null. */
  readonly selectedTrendTitle = ko.observable<Omit<MenuEntry, 'label'> & { label: string | null }>();
  readonly traces = ko.observableArray<MenuEntry>();
  /** May be a hidden plot, which the menu doesn't list. */
  readonly selectedTrace = ko.observable(this.createBindableTrace(ALL_PLOTS));
  readonly anyTraceSelected = ko.observable(false);
  readonly isSystemTrend = ko.observable(false);
  readonly isPersistableTrend = ko.observable(false);
  readonly configurationSaveEnabled = ko.observable(false);
  readonly inTouchPanel = ko.observable(SorvikUtils.onOTP());

  private element: HTMLElement | null = null;

  constructor(dataModel: LimitsTrendDataModel, logger: LimitsTrendLogger) {
    super(dataModel, logger);
    // Other views need it too, also when the toolbar stays hidden.
    installSelectionContext(logger);
  }

  /** A trend without room for the toolbar has none. */
  initialize(parentDiv: HTMLElement): void {
    const { limitsTrendTrendLayout, trendId, systemTrend } = this._dataModel;
    if (limitsTrendTrendLayout.topToolBarHeight === 0) return;
    this.isSystemTrend(systemTrend);
    this.trendNumber(trendId);
    this.setTrendTitles();
    this.setSaving();
    this.setScales();
    this.setAxisMenuEnabledOrDisabled();
    this.setTraces();
    this.setPeriods();
    this.setIntervals();
    this.setLimitTypes();
    this.setLegendPositions();
    this.listen();

    installDropDown();
    const element = document.createElement('div');
    element.className = 'trendconfig';
    element.addEventListener('contextmenu', (event) => event.preventDefault());
    parentDiv.append(element);
    ko.applyBindingsToNode(element, { template: { name: 'trendconfig' } }, this);
    this.element = element;
  }

  dispose(): void {
    if (this.element) ko.removeNode(this.element);
  }

  // The trend

  setTrendTitles(): void {
    const { trendTitle, trendTitles } = this._dataModel;
    const titles = (trendTitles ?? [LOADING]).map((title) => title ?? '');
    titles.sort((one, other) => one.toLowerCase().localeCompare(other.toLowerCase()));
    this.trendTitles(titles.map((label, id) => ({ id, label, selected: label === trendTitle })));
    this.setSelectedTrendTitle();
  }

  setSelectedTrendTitle(): void {
    const { trendTitle, systemTrend } = this._dataModel;
    this.selectedTrendTitle({ id: -1, label: trendTitle || (systemTrend ? '...' : null), selected: false });
  }

  readonly trendTitleSelectedViaId = (id: number): void => {
    this.log.info`LimitsTrendConfigViewModel::trendTitleSelectedViaId .. ${id}`;
    const title = this.trendTitles()[id]?.label;
    if (title != null) this.trendTitleSelected(title);
  };

  trendTitleSelected(title: string): void {
    if (title === LOADING) return;
    this.log.info`LimitsTrendConfigViewModel::trendTitleSelected .. ${title}`;
    this._dataModel.fireRequestTrendNumberForName(title, (trendNumber) =>
      this.navigateToOtherTrend(trendNumber),
    );
  }

  navigateToOtherTrend(trendNumber: number | null | undefined): void {
    if (!Number.isFinite(trendNumber)) return;
    this.log.info`LimitsTrendConfigViewModel::navigateToOtherTrend .. navigating to trend ${trendNumber}`;
    askStation('ExecuteOperatorCommand', (station) => station.executeOperatorCommand(`rec ${trendNumber}`));
  }

  navigateToConfig(): void {
    this.navigateToUrl(`systndconfig.htm?KyvRecord=${this._dataModel.trendId}`);
  }

  navigateToUrl(url: string): void {
    const isShown = askStation('currentpage', (station) => {
      station.getApplication().currentpage = url;
      return true;
    });
    if (isShown) return;
    this.log.error`LimitsTrendConfigViewModel::navigateToUrl .. failed to navigate to url: ${url}`;
  }

  saveConfiguration(): void {
    if (this.configurationSaveEnabled.peek()) this._dataModel.saveConfigurationToServer();
  }

  // The plots

  /** The menu's entry for a plot or, from a text, one that stands for no plot. */
  createBindableTrace(plot: LimitsTrendTraceData | string): MenuEntry {
    if (typeof plot === 'string') {
      return { id: -1, label: plot, tooltip: plot, icon: 'icon-font-circle', point: null, selected: true };
    }
    const { id, label, description, color, point, selected } = plot;
    const { showTraceLabelInSelectionDropdown, showTraceDescriptionInSelectionDropdown } = this._dataModel;
    const texts = [
      showTraceLabelInSelectionDropdown && label,
      showTraceDescriptionInSelectionDropdown && description,
    ];
    return {
      id,
      label: texts.filter(Boolean).join(' '),
      tooltip: `${label} ${description ?? ''}`,
      icon: 'icon-font-circle-filled',
      color,
      point,
      selected,
    };
  }

  setTraces(): void {
    const { plots } = this;
    const all = { ...this.createBindableTrace(ALL_PLOTS), selected: !plots.anyTraceSelected };
    const shown = plots.sortedTraces.flatMap((id) => {
      const plot = plots.trace(id);
      return plot?.visible && plot.trazelsTrace() ? [this.createBindableTrace(plot)] : [];
    });
    this.traces([all, ...shown]);
    this.anyTraceSelected(plots.anyTraceSelected);
    this.setSelectedTrace();
  }

  setSelectedTrace(): void {
    const { firstSelected } = this.plots;
    this.selectedTrace(this.createBindableTrace(this.plots.trace(firstSelected?.id) ?? ALL_PLOTS));
  }

  /** No plot has the id of the entry for all plots, so that none stays selected. */
  readonly traceClicked = (traceId: number): void => {
    this.log.info`LimitsTrendConfigViewModel::traceClicked .. traceId ${traceId}`;
    this.plots.select(traceId);
  };

  readonly getSelectedPoint = (): string | null => {
    const plot = this.plots.trace(this.selectedTrace().id);
    if (!plot) return null;
    this.log.info`LimitsTrendConfigViewModel::getSelectedPoint | Point = ${plot.point}`;
    return plot.point;
  };

  // For who reads the menus as the station does

  getTrendTitles(): SelectionContextEntry[] {
    this.log.info`LimitsTrendConfigViewModel::getTrendTitles .. called`;
    return getListEntries(this.trendTitles());
  }

  getTraces(): SelectionContextEntry[] {
    this.log.info`LimitsTrendConfigViewModel::getTraces .. called`;
    return getListEntries(this.traces());
  }

  getScales(): SelectionContextEntry[] {
    this.log.info`LimitsTrendConfigViewModel::getScales .. called`;
    return getListEntries(this.scales());
  }

  getLimitTypes(): SelectionContextEntry[] {
    this.log.debug`LimitsTrendConfigViewModel::getLimitTypes .. called`;
    return getListEntries(this.limitTypes());
  }

  getLegendPositions(): SelectionContextEntry[] {
    this.log.debug`LimitsTrendConfigViewModel::getLegendPositions .. called`;
    return getListEntries(this.legendPositions());
  }

  getPeriodSelectionContext(): SelectionContextEntry[] {
    return getListEntries(this.periods());
  }

  getIntervalSelectionContext(): SelectionContextEntry[] {
    return getListEntries(this.intervals());
  }

  private listen(): void {
    const { _dataModel: model, plots, time } = this;
    model.addSignalListener('trendId', () => this.trendNumber(model.trendId));
    this.trendNumber.subscribe((entry) => this.trendNumberEntered(entry));
    model.addSignalListener(['trendTitle', 'trendTitles'], () => this.setTrendTitles());
    model.addSignalListener('systemTrend', () => this.isSystemTrend(model.systemTrend));
    model.addSignalListener(['configurationChanged', 'configurationSaveAllowed', 'persistType'], () =>
      this.setSaving(),
    );
    model.legend.addSignalListener(['visible', 'position'], () => this.setLegendPositions());
    plots.addSignalListener(
      [
        'added',
        'removed',
        'traces',
        'updated',
        'selection',
        'visible',
        'visibility',
        'sortedTraces',
        'color',
        'colors',
      ],
      () => this.setTraces(),
    );
    time.addSignalListener('dateWindow', (_name, _left: boolean, _right: boolean, periodChanged: boolean) => {
      if (periodChanged) this.setPeriods();
    });
    time.addSignalListener('availablePeriods', () => this.setPeriods());
    time.addSignalListener(['sampleInterval', 'availableSampleIntervals'], () => this.setIntervals());
    model.traceCanvas.addSignalListener(['zoomed', 'panned'], () => {
      this.setPeriods();
      this.setAxisMenuEnabledOrDisabled();
    });
    model.axes.addSignalListener('axisMode', () => this.setScales());
    model.addSignalListener('unitsInPercentage', () => this.setScales());
  }

  /** The field goes on showing which trend this is, until the station shows the other one. */
  private trendNumberEntered(entry: TrendNumber): void {
    const { trendId } = this._dataModel;
    if (entry === trendId) return;
    const trendNumber = String(entry ?? '').trim() === '' ? Number.NaN : Number(entry);
    this.trendNumber(trendId);
    if (Number.isNaN(trendNumber) || trendNumber === trendId) return;
    this.log.info`LimitsTrendConfigViewModel::trendNumberEntered .. ${trendNumber}`;
    this.navigateToOtherTrend(trendNumber);
  }

  private setSaving(): void {
    const { configurationChanged, configurationSaveAllowed, persistType } = this._dataModel;
    this.configurationSaveEnabled(configurationChanged && configurationSaveAllowed);
    this.isPersistableTrend(persistType > 0);
  }
}
