import ko from 'knockout';
import { ViewLimitsEnum } from '#limitstrend/models/LimitsTrendConstants.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTimeData } from '#limitstrend/models/LimitsTrendTimeData.ts';
import type { LimitsTrendTraceCollectionData } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import type { MenuEntry } from './MenuEntry.ts';
import {
  listScales,
  nameOfScale,
  type ScaleEntry,
  ScaleIDs,
  ScaleLabels,
  ScaleLabelsFull,
} from './scaleMenu.ts';

const { bottom, left } = TrendConstants.LegendPosition;
/** By the ids of the legend's menu; null closes the legend. */
const LEGEND_POSITIONS = [null, bottom, left] as const;
const LIMIT_TYPES = [ViewLimitsEnum.Standard, ViewLimitsEnum.Advanced] as const;

type LegendPosition = (typeof LEGEND_POSITIONS)[number];

interface LegendEntry extends MenuEntry {
  value: LegendPosition;
}

/**
 * The menus of the configuration toolbar that change how the chart shows its data. A page may bring a template of its own
 * for the toolbar: what is public here and in the toolbar itself is there for it, also where ours has no use for it.
 * What the station calls, too, keeps its view model without being called on it.
 */
export abstract class LimitsTrendConfigMenus {
  readonly ScaleLabels = ScaleLabels;
  readonly ScaleLabelsFull = ScaleLabelsFull;
  readonly LegendPositionLabels = ['Close legend', 'Bottom legend', 'Left legend'] as const;
  readonly LegendPositionIcons = [
    'icon-font-legend-no',
    'icon-font-legend-bottom',
    'icon-font-legend-left',
  ] as const;
  readonly LimitTypeLabels = ['Default limits', 'Advanced limits'] as const;
  readonly LimitTypeIcons = ['icon-font-limits-default', 'icon-font-limits-advanced'] as const;

  readonly individualScales = ko.observable(false);
  readonly unitsInPercentage = ko.observable(false);
  /** Off while the chart is zoomed along its values. */
  readonly axisMenuEnabled = ko.observable(true);
  readonly scales = ko.observableArray<ScaleEntry>();
  readonly selectedScale = ko.observable<ScaleEntry>();
  readonly selectedPeriod = ko.observable('');
  readonly periods = ko.observableArray<MenuEntry>();
  readonly selectedInterval = ko.observable('');
  readonly intervals = ko.observableArray<MenuEntry>();
  readonly limitTypes = ko.observableArray<MenuEntry>();
  readonly selectedLimitType = ko.observable<MenuEntry>();
  readonly legendPositions = ko.observableArray<LegendEntry>();
  readonly selectedLegendPosition = ko.observable<LegendEntry>();

  protected readonly log = trendLog(this._logger);
  /** By `ScaleIDs`. The actions of either mode also work in the other one. */
  private readonly scaleActions: readonly (() => void)[] = [
    () => this.singleYClicked(),
    () => {
      this.multiYClicked();
      this.unitsInEuClicked();
    },
    () => {
      // The units first: the scales that come with the mode are told in them.
      this.unitsInPercClicked();
      this.multiYClicked();
    },
    () => this.autoScale(),
    () => this.scaleToPointRange(),
    () => this.revertScales(),
    () => this.autoScale(),
    () => this.autoScaleSelected(),
    () => this.stackScales(),
    () => this.scaleToPointRange(),
    () => this.scaleSelectedToPointRange(),
    () => this.revertScales(),
  ];

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {}

  // Scales

  setScales(): void {
    const { multiScale, unitsInPercentage } = this._dataModel;
    this.individualScales(multiScale);
    this.unitsInPercentage(unitsInPercentage);
    this.log.info`LimitsTrendConfigViewModel::setScales .. individualScales${multiScale}`;
    this.scales(listScales(this.scaleMode));
    this.setSelectedScale();
  }

  setSelectedScale(): void {
    this.selectedScale(this.scales()[this.scaleMode]);
  }

  readonly scaleClicked = (id: number): void => {
    const name = nameOfScale(id);
    if (name) this.log.info`LimitsTrendConfigViewModel::scaleClicked .. ${name}`;
    else this.log.error`LimitsTrendConfigViewModel::scaleClicked .. Invalid option id = ${id}`;
    this.scaleActions[id]?.();
  };

  singleYClicked(): void {
    this._dataModel.multiScale = false;
  }

  multiYClicked(): void {
    this._dataModel.multiScale = true;
  }

  unitsInEuClicked(): void {
    this._dataModel.unitsInPercentage = false;
  }

  unitsInPercClicked(): void {
    this._dataModel.unitsInPercentage = true;
  }

  autoScale(): void {
    this.scale(() => this.plots.scaleToDataRange());
  }

  autoScaleSelected(): void {
    const selected = this.plots.firstSelected;
    if (selected) this.scale(() => this.plots.scaleToDataRange([selected.id]));
  }

  scaleToPointRange(): void {
    this.scale(() => this.plots.scaleToSourceRange());
  }

  scaleSelectedToPointRange(): void {
    const selected = this.plots.firstSelected;
    if (selected) this.scale(() => this.plots.scaleToSourceRange([selected.id]));
  }

  stackScales(): void {
    this.scale(() => this.plots.autoScaleToVisibleDataRangeStacked());
  }

  revertScales(): void {
    this.scale(() => this.plots.revertToSavedScales());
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
      value,
      selected: value === time.period,
    }));
    this.periods(periods.slice(1));
  }

  readonly periodClicked = (id: number): void => {
    this.log.info`LimitsTrendConfigViewModel::periodClicked .. changing to ${id}`;
    this._dataModel.traceCanvas.unzoomToChange(() => this.time.setPeriod(id));
  };

  setIntervals(): void {
    const { time } = this;
    this.selectedInterval(time.getSampleIntervalLabel());
    this.intervals(
      time.getAvailableIntervals().map(({ label, value, isAverage }, id) => ({
        id,
        label,
        value,
        selected: value === time.getSampleInterval() && isAverage === time.areSamplesAveraged(),
      })),
    );
  }

  readonly intervalClicked = (id: number): void => {
    const interval = this.time.getAvailableIntervals()[id];
    if (!interval) return;
    this.log.info`LimitsTrendConfigViewModel::intervalClicked .. changing interval to ${interval.label}`;
    this.time.setSampleInterval(interval.value, interval.isAverage);
  };

  // Limits

  setLimitTypes(): void {
    this.log.debug`LimitsTrendConfigViewModel::setLimitTypes .. called`;
    const { visibleLimits } = this.plots;
    this.limitTypes(
      LIMIT_TYPES.map((id) => ({
        id,
        label: this.LimitTypeLabels[id],
        icon: this.LimitTypeIcons[id],
        selected: id === visibleLimits,
      })),
    );
    this.setSelectedLimitType();
  }

  setSelectedLimitType(): void {
    this.log.debug`LimitsTrendConfigViewModel::setSelectedLimitType .. called`;
    const type = this.limitTypes()[this.plots.visibleLimits];
    if (type) this.selectedLimitType(type);
  }

  readonly limitTypeSelected = (id: number): void => {
    const type = LIMIT_TYPES.find((limits) => limits === id);
    if (type === undefined) {
      this.log.error`LimitsTrendConfigViewModel::limitTypeSelected .. Invalid option id = ${id}`;
      return;
    }
    const name = type === ViewLimitsEnum.Advanced ? 'All' : 'Default';
    this.log.debug`LimitsTrendConfigViewModel::limitTypeSelected .. ${name}`;
    this.plots.visibleLimits = type;
    // The model doesn't announce it.
    this.setLimitTypes();
  };

  // The legend

  setLegendPositions(): void {
    const { visible, dockPosition } = this._dataModel.legend;
    const present = visible ? dockPosition : null;
    this.legendPositions(
      LEGEND_POSITIONS.map((value) => ({
        id: this.getIdForPosition(value),
        label: this.getLabelForPosition(value),
        icon: this.getIconForPosition(value),
        value,
        selected: value === present,
      })),
    );
    this.setSelectedLegendPosition();
  }

  /** The menu has no entry for a legend that a display's script has docked elsewhere. */
  setSelectedLegendPosition(): void {
    this.log.debug`LimitsTrendConfigViewModel::setSelectedLegendPosition .. called`;
    const position = this.legendPositions().find(({ selected }) => selected);
    if (position) this.selectedLegendPosition(position);
    else this.log.error`Cannot set selected legend position, as no legend position has been configured.`;
  }

  readonly legendPositionClicked = (id: number): void => {
    const value = this.getPositionForId(id);
    if (value !== undefined) this.onLegendPositionChanged({ value });
  };

  onLegendPositionChanged({ value }: Pick<LegendEntry, 'value'>): void {
    const { legend } = this._dataModel;
    legend.dockPosition = value;
    // A display's script may have hidden the legend where it is docked.
    if (value !== null) legend.visible = true;
  }

  getIdForPosition(position: LegendPosition): number {
    return LEGEND_POSITIONS.indexOf(position);
  }

  getLabelForPosition(position: LegendPosition): string {
    return this.LegendPositionLabels[this.getIdForPosition(position)] ?? '';
  }

  getIconForPosition(position: LegendPosition): string {
    return this.LegendPositionIcons[this.getIdForPosition(position)] ?? '';
  }

  getPositionForId(id: number): LegendPosition | undefined {
    const position = LEGEND_POSITIONS[id];
    if (position === undefined) {
      this.log.error`LimitsTrendConfigViewModel::getPositionForId .. unsupported legend position id`;
    }
    return position;
  }

  protected get plots(): LimitsTrendTraceCollectionData {
    return this._dataModel.limitsTrendTraces;
  }

  protected get time(): LimitsTrendTimeData {
    return this._dataModel.limitsTrendTimeData;
  }

  private get scaleMode(): ScaleIDs {
    const { multiScale, unitsInPercentage } = this._dataModel;
    if (!multiScale) return ScaleIDs.ScaleMode_Single;
    return unitsInPercentage ? ScaleIDs.ScaleMode_Individual_Perc : ScaleIDs.ScaleMode_Individual_EU;
  }

  /** A view that a zoom or a pan has left would hide the new scales. */
  private scale(change: () => void): void {
    const { traceCanvas, trazel } = this._dataModel;
    traceCanvas.unzoomToChange(() => {
      trazel?.deleteValueWindow();
      change();
    }, 'y');
  }
}
