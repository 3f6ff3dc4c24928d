/*
 * Keeps one knockout row for each value plot of a limits trend and passes changes both ways
 * between the rows and the data model. `initialize` fills the rows first, then binds the `legend`
 * template and only then subscribes to the model's signals. From there, model signals refresh the
 * rows, while the `on...` methods carry an operator's edits back to the plots. One flag,
 * `_updateInProgress`, is shared by both directions, so an update that starts inside another is
 * dropped instead of circling.
 */
import ko from 'knockout';
import { askStation } from '#core/interop/askStation.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { LogLevel } from '#core/logging/LogLevel.ts';
import { installDropDown } from '#limitstrend/bindings/installDropDown.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import type { LimitsTrendTraceCollectionData } from '#limitstrend/models/LimitsTrendTraceCollectionData.ts';
import type { LimitsTrendTraceData } from '#limitstrend/models/LimitsTrendTraceData.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import { LogGroups } from '#trend/models/LogGroups.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { trendLog } from '#trend/models/trendLog.ts';
import { AlarmUtils } from './AlarmUtils.ts';
import { ColorPicker } from './ColorPicker.ts';
import { type LegendCurrentValue, LegendTrace } from './LegendTrace.ts';
import { LimitsTrendPointBrowserWrapper } from './LimitsTrendPointBrowserWrapper.ts';
import { refuseScaleEnd } from './refuseScaleEnd.ts';

/** The station's task that shows the details of a point. */
const POINT_DETAIL_TASK = [21, '73', '0', '0', '0'] as const;

/** The legend: one row for each value plot. */
export class LimitsTrendLegendViewModel {
  /**
   * Rows stand in the order of `valueTraces()`; `rebuildLegendTraces` relies on that when it
   * compares the two by index.
   */
  readonly legendTraces = ko.observableArray<LegendTrace>();
  readonly unitsInPercentage = ko.observable(false);
  /** Null without a reference line. */
  readonly referenceValueDateTime = ko.observable<{ date: string; time: string } | null>(null);
  /** Docked at the side, the legend has room for few columns. */
  readonly showAllColumns = ko.observable(true);
  readonly multiScale = ko.observable(false);
  readonly showTargetRangeColumns = ko.observable(true);
  /**
   * Scale columns need both conditions: a legend docked at the side hides them even with several
   * scales.
   */
  readonly showScaleColumns = ko.pureComputed(() => this.showAllColumns() && this.multiScale());
  /** The phase in which blinking things show; without a host that blinks, they show all the time. */
  readonly blinkOn = ko.observable(true);

  /** Set while a change passes between rows and model, so that it doesn't come back. */
  private _updateInProgress = false;
  private _colorPicker: ColorPicker | null = null;
  private _pointBrowser: LimitsTrendPointBrowserWrapper | null = null;
  private legendElement: HTMLElement | null = null;
  private readonly log = trendLog(this._logger);

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {}

  /** A hidden legend is built when it is shown for the first time, before anything else learns of that. */
  initialize(parentDiv: HTMLElement): void {
    const { legend, limitsLegend } = this._dataModel;
    if (!legend.visible) {
      // The listener runs `initialize` from the top, so a legend that is still hidden at that
      // signal simply goes on waiting. Nothing below has run by then: there are no rows, no
      // element and no other listeners.
      legend.addSignalListener('position', () => this.initialize(parentDiv), null, 99, true);
      return;
    }
    this.unitsInPercentage(this._dataModel.unitsInPercentage);
    this.multiScale(this._dataModel.multiScale);
    this.showTargetRangeColumns(limitsLegend.showTargetRangeColumns);
    this.setColumns();
    // The rows must exist before the next three calls, because each of them only walks over
    // `legendTraces`.
    this.rebuildLegendTraces();
    this.selectTrace();
    this.setCurrentValues();
    this.setReferenceLineValues();

    installDropDown();
    const element = document.createElement('div');
    element.className = 'legend';
    element.addEventListener('contextmenu', (event) => event.preventDefault());
    parentDiv.append(element);
    // `afterRender` is handed over without its object, so it must not use `this`.
    ko.applyBindingsToNode(element, { template: { name: 'legend', afterRender: this.afterRender } }, this);
    this.legendElement = element;
    // Subscribing comes last, so signals find rows that are already filled and an element that is
    // already bound.
    this.listen();
  }

  /** Marks each cell whose menu is open. */
  afterRender(elements: readonly Node[]): void {
    // The menu is the target of the event and its cell is looked up from there; a menu outside a
    // table cell marks nothing.
    const mark = ({ target, newState }: ToggleEvent) =>
      (target as Element).closest('td')?.classList.toggle('dropdown-open', newState === 'open');
    // The event doesn't bubble.
    for (const element of elements) element.addEventListener('toggle', mark as EventListener, true);
  }

  dispose(): void {
    // There is no element if the legend was never shown. `ko.removeNode` also disposes of the
    // bindings below the element, which a plain DOM removal would leave alive.
    if (this.legendElement) ko.removeNode(this.legendElement);
    // The fields are read here and not the getters, as a getter would create the object just to
    // dispose of it.
    this._colorPicker?.destroy();
    this._pointBrowser?.dispose();
  }

  get colorPicker(): ColorPicker {
    this._colorPicker ??= new ColorPicker();
    return this._colorPicker;
  }

  get pointBrowser(): LimitsTrendPointBrowserWrapper {
    // Made on first use because its constructor already attaches to the page's events, and logs an
    // error where there is no station.
    this._pointBrowser ??= new LimitsTrendPointBrowserWrapper(this._logger);
    return this._pointBrowser;
  }

  legendTrace(traceId: number): LegendTrace | null {
    return this.legendTraces().find((row) => row.traceId === traceId) ?? null;
  }

  // From the model to the rows

  rebuildLegendTraces(): void {
    const plots = this.traces.valueTraces();
    const present = this.legendTraces();
    // With the same ids in the same order the row objects stay and are only refreshed. Rows 3, 5
    // against plots 3, 5 are updated in place; against plots 5, 3 or 3, 5, 8 all rows are made
    // anew.
    if (plots.length === present.length && plots.every(({ id }, index) => id === present[index]?.traceId)) {
      for (const plot of plots) this.updateLegendTrace(this.legendTrace(plot.id), plot);
      return;
    }
    const rows = plots.map((plot) => new LegendTrace(this, plot));
    // Values go in before the rows are published, so the template gets the finished list in a
    // single change. Selection and reference values are not set here; whoever rebuilds must call
    // `selectTrace` and `setReferenceLineValues` afterwards.
    for (const row of rows) this.setCurrentValueToLegendTrace(row);
    this.legendTraces(rows);
  }

  updateLegendTrace(row: LegendTrace | null, plot: LimitsTrendTraceData | null): void {
    if (!row || !plot) return;
    row.update(plot);
    this.setCurrentValueToLegendTrace(row);
  }

  selectTrace(): void {
    const selected = this.traces.firstSelected;
    // At most the first selected plot is marked. With no selection the comparison is with
    // undefined, which no row id equals, so every row is cleared.
    for (const row of this.legendTraces()) row.selected(row.traceId === selected?.id);
  }

  updateScale(traceId: number | null = null): void {
    for (const row of this.legendTraces()) {
      const plot = this.traces.trace(row.traceId);
      // Without an id all rows are updated. The test is for null, so a trace with the id 0 can
      // still be addressed alone.
      if (plot && (traceId == null || row.traceId === traceId)) row.setScale(this.getScale(plot));
    }
  }

  /** As the legend shows it, maybe in percent. */
  getScale({ yAxisInfo }: LimitsTrendTraceData): TrendRange {
    return this._dataModel.unitsInPercentage
      ? yAxisInfo.getCurrentVisibleRangeInPerc()
      : yAxisInfo.getCurrentVisibleRange();
  }

  setCurrentValues(): void {
    for (const row of this.legendTraces()) this.setCurrentValueToLegendTrace(row);
  }

  setCurrentValueToLegendTrace(row: LegendTrace | null): void {
    // A row that is not valid, or whose plot is hidden or gone, keeps the value it had last.
    if (!row?.valid || !this.traces.trace(row.traceId)?.visible) return;
    const { dataCache } = this._dataModel;
    // A new object each time, so a part that has no data now stays unset and doesn't linger from
    // the previous value.
    const current: LegendCurrentValue = {};
    const samples = dataCache.getTraceDataCache(row.traceId);
    const word = samples?.getCurrentMostImportantAlarm();
    if (samples) {
      current.value = samples.getCurrentValue();
      current.alarm = AlarmUtils.decodeMostImportantAlarm(word);
    }
    // The ends of the target range are traces of their own, so their current values come from the
    // same cache under their own ids.
    const { lo, hi } = this.traces.getTargetRangeLoHiForTrace(row.traceId);
    if (lo) current.low = dataCache.getTraceDataCache(lo.id)?.getCurrentValue();
    if (hi) current.high = dataCache.getTraceDataCache(hi.id)?.getCurrentValue();
    // This runs for each row at every refresh, so the alarm is turned into text only when the
    // message will be logged.
    if (this._logger.passesFilter(LogGroups.Trend, LogLevel.debug)) {
      const alarm = JSON.stringify(current.alarm);
      this.log
        .debug`LimitsTrendLegendViewModel::setCurrentValues .. legendTraceId=${row.traceId}, miAlarm=${word}, decoded alarmData=${alarm}`;
    }
    row.currentValue(current);
  }

  /** The first read of a plot's parameters asks the host for them. */
  setAvailableParamsToLegendTrace(row: LegendTrace | null): void {
    const plot = row && this.traces.trace(row.traceId);
    if (!plot) return;
    const params = plot.availableParams;
    // The id of a parameter is its index in the full list, taken before empty entries drop out. A
    // null entry marks the end of a section: 'PV', null, 'SP' gives PV with id 0 and a separator,
    // and SP with id 2 and none. The last entry has undefined after it, so it gets no separator.
    row.availableParams(
      params.flatMap((label, id) =>
        label
          ? [{ id, label, selected: label === plot.param, hasSectionSeparator: params[id + 1] === null }]
          : [],
      ),
    );
  }

  setReferenceLineValues(): void {
    // Only the first hairline counts as the reference line. One that has no values yet is treated
    // like none at all.
    const [line] = this._dataModel.hairlines.hairlines.values();
    const date = line?.values ? line.date : null;
    this.referenceValueDateTime(
      date == null
        ? null
        : {
            date: this._localisation.getLocalisedDateStringFromDate(date),
            time: this._localisation.getLocalisedTimeStringFromDate(date),
          },
    );
    for (const row of this.legendTraces()) {
      const isShown = date != null && row.valid && row.visible();
      // Undefined is written as well, which wipes the old value from rows that are hidden or when
      // the line is gone.
      row.referenceValue(isShown ? line?.getValue(row.traceId) : undefined);
    }
  }

  getAlarmColor(priority: number | null): string | null {
    return this._dataModel.alarmData.getAlarmColor(priority);
  }

  getExceedanceColor(): string {
    return this._dataModel.alarmData.getExceedanceColor();
  }

  // From the rows to the model

  onTraceVisibilityChanged(traceId: number, visible: boolean): void {
    this.changePlot(traceId, (plot) => {
      // Setting a property may make the model signal back at once; inside `changePlot` the guarded
      // listeners ignore that.
      plot.visible = visible;
    });
  }

  onTraceColorChanged(traceId: number, color: string | null): void {
    this.changePlot(traceId, (plot) => {
      // An empty choice leaves the plot's colour as it is.
      if (color) plot.color = color;
    });
  }

  /** Returns whether the plot changed, as does the next one. */
  onTracePointChanged(traceId: number, point: string | null): boolean {
    return this.changePlot(traceId, (plot) => {
      // A plot's empty point counts as null, so clearing a plot that has no point is no change.
      // False also comes back when the plot doesn't exist or another update is under way.
      if (point === (plot.point || null)) return false;
      plot.point = point;
      return true;
    });
  }

  onTraceParamChanged(traceId: number, param: string | null): boolean {
    return this.changePlot(traceId, (plot) => {
      if (param === (plot.param || null)) return false;
      plot.param = param;
      return true;
    });
  }

  /** Why a text can't become the low or the high end of a plot's scale; null if it can. */
  refuseScaleEnd(traceId: number, text: string, isLow: boolean): string | null {
    const plot = this.traces.trace(traceId);
    // The call goes to the imported function, not to this method. The text is judged against the
    // range as displayed, in percent if the legend shows percent.
    return plot && refuseScaleEnd(text, isLow, this.getScale(plot), this._localisation);
  }

  /** Takes an end of the scale as the operator typed it; null leaves that end. The row then shows what came of it. */
  onTraceScaleChanged(traceId: number, low: number | string | null, high: number | string | null): void {
    const plot = this.traces.trace(traceId);
    // The flag is tested here because `setScale` below runs outside `withoutEcho`; otherwise a row
    // refreshed by `updateScale` could set the scale again.
    if (this._updateInProgress || !plot) return;
    const [presentLow, presentHigh] = this.getScale(plot);
    const newLow = this.readScaleEnd(low);
    const newHigh = this.readScaleEnd(high);
    const from = newLow ?? presentLow;
    const to = newHigh ?? presentHigh;
    // A script or a template of the site's own gets here without asking `refuseScaleEnd`.
    const isRange = from == null || to == null || from < to;
    if (isRange && (newLow != null || newHigh != null)) this.setScale(plot, newLow, newHigh);
    // Runs after a refusal too, so the row drops the rejected entry and shows the range that
    // really applies.
    this.withoutEcho(() => this.updateScale(traceId));
  }

  onSelectTrace(traceId: number, select: boolean): void {
    // Not wrapped in `withoutEcho`: the rows get their mark through the 'selection' listener,
    // which would be muted inside it.
    if (select) this.traces.select(traceId);
    else this.traces.unselect(traceId);
  }

  onSelectionChanged(traceId: number, toggleSelection: boolean): void {
    const plot = this.traces.trace(traceId);
    // A plot not yet selected becomes selected. One already selected stays so unless
    // `toggleSelection` is set, and an unknown id clears the selection.
    if (plot && !plot.selected) this.traces.select(traceId);
    else if (!plot || toggleSelection) this.traces.clearSelection();
  }

  onRemoveReferenceLine(): void {
    this._dataModel.hairlines.removeAll();
  }

  navigateToPointDetail(pointName: string | null): void {
    if (!pointName) return;
    this.log.info`LimitsTrendLegendViewModel::navigateToPointDetail .. navigating to point ${pointName}`;
    askStation('RequestTask', (station) => station.requestTask(...POINT_DETAIL_TASK, pointName));
  }

  private get traces(): LimitsTrendTraceCollectionData {
    return this._dataModel.limitsTrendTraces;
  }

  private listen(): void {
    const { alarmData, axes, dataCache, hairlines, limitsLegend: legend } = this._dataModel;
    const { traces, _dataModel: model } = this;
    // For listeners that write to rows which may report back. A signal that arrives while another
    // guarded update runs is dropped, not queued.
    const guarded = (update: (id: number) => void) => (_name: string, id: number) =>
      void this.withoutEcho(() => update(id));
    alarmData.blinkSignal.add((isOn) => this.blinkOn(isOn));
    axes.addSignalListener('axisMode', () => this.multiScale(model.multiScale));
    legend.addSignalListener('position', () => this.setColumns(), null, 1);
    legend.addSignalListener('showTargetRangeColumns', () =>
      this.showTargetRangeColumns(legend.showTargetRangeColumns),
    );
    traces.addSignalListener(
      'traces',
      guarded(() => {
        // A rebuild may replace every row, so selection and reference values have to follow it.
        this.rebuildLegendTraces();
        this.selectTrace();
        this.setReferenceLineValues();
      }),
    );
    traces.addSignalListener(
      'selection',
      guarded(() => this.selectTrace()),
    );
    traces.addSignalListener(
      'scale',
      guarded((id) => this.updateScale(id)),
    );
    model.addSignalListener(
      'unitsInPercentage',
      guarded(() => {
        this.unitsInPercentage(model.unitsInPercentage);
        // `getScale` reads the unit from the model, so this fetches each row's range anew in the
        // unit now in force.
        this.updateScale();
      }),
    );
    traces.addSignalListener(
      'updated',
      guarded((id) => {
        this.updateLegendTrace(this.legendTrace(id), traces.trace(id));
        // Whether a row shows a reference value depends on its visibility, which the update may
        // just have changed.
        this.setReferenceLineValues();
      }),
    );
    traces.addSignalListener(
      'colors',
      guarded(() => {
        for (const { id, color } of traces.valueTraces()) this.legendTrace(id)?.color(color);
      }),
    );
    // Left unguarded, so a list that arrives during another update still reaches its row.
    traces.addSignalListener('availableParams', (_name, id: number) =>
      this.setAvailableParamsToLegendTrace(this.legendTrace(id)),
    );
    dataCache.addSignalListener('currentValues', () => this.setCurrentValues());
    hairlines.addSignalListener(['added', 'removed', 'changed'], () => this.setReferenceLineValues());
  }

  /** A hidden legend keeps its columns. */
  private setColumns(): void {
    const { dockPosition } = this._dataModel.legend;
    if (dockPosition) this.showAllColumns(dockPosition === TrendConstants.LegendPosition.bottom);
  }

  /** Null for a text that is no number. */
  private readScaleEnd(end: number | string | null): number | null {
    const value = typeof end === 'string' ? this._localisation.parseLocaleFloat(end) : end;
    // Null, NaN and infinities all end as null, while 0 is a proper end. Callers therefore have to
    // compare with null and not test for truth.
    return Number.isFinite(value) ? value : null;
  }

  /** The scale of a zoomed plot stays; only the zoom changes. */
  private setScale(plot: LimitsTrendTraceData, low: number | null, high: number | null): void {
    const chart = chartOf(this._dataModel);
    // The zoom is asked of the chart's y direction as a whole, not of this plot. Both ways accept
    // null for an end, but the chart takes the plot's `stringId` and the collection its `id`.
    if (chart.isZoomed('y')) chart.doAnimatedZoomY([plot.stringId], low, high);
    else this.traces.setYAxisScale(low, high, [plot.id]);
  }

  private changePlot(traceId: number, change: (plot: LimitsTrendTraceData) => unknown): boolean {
    const plot = this.traces.trace(traceId);
    return plot != null && this.withoutEcho(() => change(plot));
  }

  /** Does nothing inside a change that is already on its way. Returns false for that, or if the change does. */
  private withoutEcho(change: () => unknown): boolean {
    if (this._updateInProgress) return false;
    this._updateInProgress = true;
    try {
      // Only an explicit false counts as no change; a callback that returns nothing yields true.
      // The callback must finish synchronously, as the flag falls as soon as it returns.
      return change() !== false;
    } finally {
      // Reset even if the change throws; a flag left set would silence every later guarded update.
      this._updateInProgress = false;
    }
  }
}
