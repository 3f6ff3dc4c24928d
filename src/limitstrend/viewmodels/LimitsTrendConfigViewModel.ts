import ko from 'knockout';
import { StationAutomation } from '#core/interop/StationAutomation.ts';
import { StationServices } from '#core/interop/StationServices.ts';
import { installDropDown } from '#limitstrend/bindings/installDropDown.ts';
import type { SelectionContextEntry } from '#limitstrend/bindings/SelectionContextData.ts';
import { SelectionContextImpl } from '#limitstrend/bindings/SelectionContextImpl.ts';
import { ViewLimitsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTimeData } from '#limitstrend/models/LimitsTrendTimeData.ts';
import type { LimitsTrendTraceCollectionData } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { MenuEntry } from './MenuEntry.ts';
import { listScales, nameOfScale, type ScaleEntry, ScaleIDs } from './scaleMenu.ts';

type TrendNumber = number | string | null | undefined;

const LOADING = 'Loading...';
const ALL_PLOTS = 'All plots';

/** In the order of their ids. */
const LEGEND_POSITIONS = [
  { value: null, label: 'Close legend', icon: 'icon-font-legend-no' },
  { value: TrendConstants.LegendPosition.bottom, label: 'Bottom legend', icon: 'icon-font-legend-bottom' },
  { value: TrendConstants.LegendPosition.left, label: 'Left legend', icon: 'icon-font-legend-left' },
] as const;

const LIMIT_TYPES = [
  { id: ViewLimitsEnum.Standard, label: 'Default limits', icon: 'icon-font-limits-default' },
  { id: ViewLimitsEnum.Advanced, label: 'Advanced limits', icon: 'icon-font-limits-advanced' },
] as const;

/** The configuration toolbar above the chart. */
export class LimitsTrendConfigViewModel {
  /** A text once the operator has entered one. */
  readonly trendNumber = ko.observable<TrendNumber>(0);
  readonly trendTitles = ko.observableArray<MenuEntry>();
  readonly selectedTrendTitle = ko.observable<string | null>(null);
  readonly traces = ko.observableArray<MenuEntry>();
  /** May be a hidden plot, which the menu doesn't list. */
  readonly selectedTrace = ko.observable(this.createBindableTrace(ALL_PLOTS));
  readonly anyTraceSelected = ko.observable(false);
  readonly isSystemTrend = ko.observable(false);
  readonly isPersistableTrend = ko.observable(false);
  readonly configurationSaveEnabled = ko.observable(false);
  readonly individualScales = ko.observable(false);
  readonly unitsInPercentage = ko.observable(false);
  /** Off while the chart is zoomed along its values. */
  readonly axisMenuEnabled = ko.observable(true);
  readonly scales = ko.observableArray<ScaleEntry>();
  readonly selectedScale = ko.pureComputed(() => this.scales().find(({ selected }) => selected));
  readonly selectedPeriod = ko.observable('');
  readonly periods = ko.observableArray<MenuEntry>();
  readonly selectedInterval = ko.observable('');
  readonly intervals = ko.observableArray<MenuEntry>();
  readonly limitTypes = ko.observableArray<MenuEntry>();
  readonly selectedLimitType = ko.pureComputed(() => this.limitTypes().find(({ selected }) => selected));
  readonly legendPositions = ko.observableArray<MenuEntry>();
  readonly selectedLegendPosition = ko.pureComputed(() =>
    this.legendPositions().find(({ selected }) => selected),
  );

  private element: HTMLElement | null = null;
  /** By `ScaleIDs`. The actions of either mode also work in the other one. */
  private readonly scaleActions: Readonly<Record<number, () => void>> = {
    [ScaleIDs.ScaleMode_Single]: () => this.setScaleMode(false, false),
    [ScaleIDs.ScaleMode_Individual_EU]: () => this.setScaleMode(true, false),
    [ScaleIDs.ScaleMode_Individual_Perc]: () => this.setScaleMode(true, true),
    [ScaleIDs.ScaleAction_Single_Auto]: () => this.plots.scaleToDataRange(),
    [ScaleIDs.ScaleAction_Single_PointRange]: () => this.plots.scaleToSourceRange(),
    [ScaleIDs.ScaleAction_Single_Revert]: () => this.plots.revertToSavedScales(),
    [ScaleIDs.ScaleAction_Individual_Auto_All]: () => this.plots.scaleToDataRange(),
    [ScaleIDs.ScaleAction_Individual_Auto_Selected]: () =>
      this.withSelected((id) => this.plots.scaleToDataRange([id])),
    [ScaleIDs.ScaleAction_Individual_Stack_All]: () => this.plots.autoScaleToVisibleDataRangeStacked(),
    [ScaleIDs.ScaleAction_Individual_PointRange_All]: () => this.plots.scaleToSourceRange(),
    [ScaleIDs.ScaleAction_Individual_PointRange_Selected]: () =>
      this.withSelected((id) => this.plots.scaleToSourceRange([id])),
    [ScaleIDs.ScaleAction_Individual_Revert]: () => this.plots.revertToSavedScales(),
  };
  private readonly log = trendLog(this._logger);

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {
    // Other views need its binding too, also when the toolbar stays hidden.
    new SelectionContextImpl(_logger);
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
    const { trendTitle, trendTitles, systemTrend } = this._dataModel;
    const titles = (trendTitles ?? [LOADING]).map((title) => title ?? '');
    titles.sort((one, other) => one.toLowerCase().localeCompare(other.toLowerCase()));
    this.trendTitles(titles.map((label, id) => ({ id, label, selected: label === trendTitle })));
    this.selectedTrendTitle(trendTitle || (systemTrend ? '...' : null));
  }

  trendTitleSelectedViaId(id: number): void {
    this.log.info`LimitsTrendConfigViewModel::trendTitleSelectedViaId .. ${id}`;
    const title = this.trendTitles()[id]?.label;
    if (title != null) this.trendTitleSelected(title);
  }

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
    StationAutomation.executeOperatorCommand(`rec ${trendNumber}`);
  }

  navigateToConfig(): void {
    this.navigateToUrl(`systndconfig.htm?KyvRecord=${this._dataModel.trendId}`);
  }

  navigateToUrl(url: string): void {
    try {
      StationServices.getApplication().currentpage = url;
    } catch {
      this.log.error`LimitsTrendConfigViewModel::navigateToUrl .. failed to navigate to url: ${url}`;
    }
  }

  saveConfiguration(): void {
    if (this.configurationSaveEnabled.peek()) this._dataModel.saveConfigurationToServer();
  }

  // The plots

  /** A text stands for no plot. */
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
    const { firstSelected } = plots;
    const all = { ...this.createBindableTrace(ALL_PLOTS), selected: !plots.anyTraceSelected };
    const shown = plots.sortedTraces.flatMap((id) => {
      const plot = plots.trace(id);
      return plot?.visible && plot.trazelsTrace() ? [this.createBindableTrace(plot)] : [];
    });
    this.traces([all, ...shown]);
    this.anyTraceSelected(plots.anyTraceSelected);
    this.selectedTrace(this.createBindableTrace(plots.trace(firstSelected?.id) ?? ALL_PLOTS));
  }

  /** No plot has the id of the entry for all plots, so that none stays selected. */
  traceClicked(traceId: number): void {
    this.log.info`LimitsTrendConfigViewModel::traceClicked .. traceId ${traceId}`;
    this.plots.select(traceId);
  }

  getSelectedPoint(): string | null {
    const plot = this.plots.trace(this.selectedTrace().id);
    if (!plot) return null;
    this.log.info`LimitsTrendConfigViewModel::getSelectedPoint | Point = ${plot.point}`;
    return plot.point;
  }

  // Scales

  setScales(): void {
    const { multiScale, unitsInPercentage } = this._dataModel;
    this.individualScales(multiScale);
    this.unitsInPercentage(unitsInPercentage);
    this.log.info`LimitsTrendConfigViewModel::setScales .. individualScales${multiScale}`;
    this.scales(listScales(multiScale, unitsInPercentage));
  }

  scaleClicked(id: number): void {
    const name = nameOfScale(id);
    if (name) this.log.info`LimitsTrendConfigViewModel::scaleClicked .. ${name}`;
    else this.log.error`LimitsTrendConfigViewModel::scaleClicked .. Invalid option id = ${id}`;
    this.scaleActions[id]?.();
  }

  // Time

  setAxisMenuEnabledOrDisabled(): void {
    this.axisMenuEnabled(!this._dataModel.trazel?.isZoomed('y'));
  }

  /** The host's custom period, which is the first one, can't be chosen. */
  setPeriods(): void {
    const { time } = this;
    this.selectedPeriod(time.getPeriodLabel());
    const periods = time.getAvailablePeriods().map(({ label, value }, id) => ({
      id,
      label,
      selected: value === time.period,
    }));
    this.periods(periods.slice(1));
  }

  periodClicked(id: number): void {
    this.log.info`LimitsTrendConfigViewModel::periodClicked .. changing to ${id}`;
    this._dataModel.traceCanvas.unzoomToChange(() => this.time.setPeriod(id));
  }

  setIntervals(): void {
    const { time } = this;
    this.selectedInterval(time.getSampleIntervalLabel());
    this.intervals(
      time.getAvailableIntervals().map(({ label, value, isAverage }, id) => ({
        id,
        label,
        selected: value === time.getSampleInterval() && isAverage === time.areSamplesAveraged(),
      })),
    );
  }

  intervalClicked(id: number): void {
    const interval = this.time.getAvailableIntervals()[id];
    if (!interval) return;
    this.log.info`LimitsTrendConfigViewModel::intervalClicked .. changing interval to ${interval.label}`;
    this.time.setSampleInterval(interval.value, interval.isAverage);
  }

  // Limits and legend

  setLimitTypes(): void {
    const { visibleLimits } = this.plots;
    this.limitTypes(LIMIT_TYPES.map((type) => ({ ...type, selected: type.id === visibleLimits })));
  }

  limitTypeSelected(id: number): void {
    const type = LIMIT_TYPES.find((limits) => limits.id === id);
    if (!type) {
      this.log.error`LimitsTrendConfigViewModel::limitTypeSelected .. Invalid option id = ${id}`;
      return;
    }
    this.log
      .debug`LimitsTrendConfigViewModel::limitTypeSelected .. ${type.id === ViewLimitsEnum.Advanced ? 'All' : 'Default'}`;
    this.plots.visibleLimits = type.id;
    // The model doesn't announce it.
    this.setLimitTypes();
  }

  setLegendPositions(): void {
    const { visible, dockPosition } = this._dataModel.legend;
    const position = visible ? dockPosition : null;
    this.legendPositions(
      LEGEND_POSITIONS.map(({ value, label, icon }, id) => ({
        id,
        label,
        icon,
        selected: value === position,
      })),
    );
  }

  legendPositionClicked(id: number): void {
    const position = LEGEND_POSITIONS[id];
    if (position) this._dataModel.legend.dockPosition = position.value;
    else this.log.error`LimitsTrendConfigViewModel::getPositionForId .. unsupported legend position id`;
  }

  // For who reads the menus as the station does

  getTrendTitles(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.trendTitles());
  }

  getTraces(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.traces());
  }

  getScales(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.scales());
  }

  getLimitTypes(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.limitTypes());
  }

  getLegendPositions(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.legendPositions());
  }

  getPeriodSelectionContext(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.periods());
  }

  getIntervalSelectionContext(): SelectionContextEntry[] {
    return SelectionContextImpl.getListEntries(this.intervals());
  }

  private get plots(): LimitsTrendTraceCollectionData {
    return this._dataModel.limitsTrendTraces;
  }

  private get time(): LimitsTrendTimeData {
    return this._dataModel.limitsTrendTimeData;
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

  private withSelected(action: (traceId: number) => void): void {
    const selected = this.plots.firstSelected;
    if (selected) action(selected.id);
  }

  private setSaving(): void {
    const { configurationChanged, configurationSaveAllowed, persistType } = this._dataModel;
    this.configurationSaveEnabled(configurationChanged && configurationSaveAllowed);
    this.isPersistableTrend(persistType > 0);
  }

  /** Compares with what was last asked for: the model follows only once its zoom is undone. */
  private setScaleMode(isIndividual: boolean, inPercent: boolean): void {
    if (this.individualScales() !== isIndividual) {
      this.individualScales(isIndividual);
      this._dataModel.multiScale = isIndividual;
    }
    if (isIndividual && this.unitsInPercentage() !== inPercent) {
      this.unitsInPercentage(inPercent);
      this._dataModel.unitsInPercentage = inPercent;
    }
  }
}
