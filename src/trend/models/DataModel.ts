import type { ChartDataRow } from '#chart/DataTable.ts';
import { sharpenHalfDown, sharpenHalfUp } from '#chart/sharpen.ts';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { AnnotationCollectionData } from './AnnotationCollectionData.ts';
import type { AxisCollectionData } from './AxisCollectionData.ts';
import { announced } from './announced.ts';
import type { EventCollectionData } from './EventCollectionData.ts';
import type { EventDetailCollectionData } from './EventDetailCollectionData.ts';
import type { FlagPoleCollection } from './FlagPole.ts';
import type { HairlineCollectionData } from './HairlineCollectionData.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import type { LegendData } from './LegendData.ts';
import { ScaleMode } from './ScaleMode.ts';
import { SignalBase } from './SignalBase.ts';
import type { TimeData } from './TimeData.ts';
import type { TraceCanvasData } from './TraceCanvasData.ts';
import type { TraceCollectionDefaults } from './TraceCollectionBase.ts';
import type { TraceCollectionData } from './TraceCollectionData.ts';
import type { TraceData } from './TraceData.ts';
import type { ChartDataRows, ChartOptions, TrendChart, TrendRange } from './TrendChart.ts';
import type { TrendEvent } from './TrendEventSource.ts';
import type { TrendLayoutData } from './TrendLayoutData.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';
import { YAxisMode } from './YAxisMode.ts';

export const TrendTheme = { Default: 0, Dark: 1 } as const;
export type TrendTheme = (typeof TrendTheme)[keyof typeof TrendTheme];

/** Keeps a user's settings beyond the page. */
export interface UserPreferenceStore {
  savePreference(key: string, value: object | null): void;
}

/** The settings of a trend: one section for each part under its `persistName`, and those of the root. */
export interface TrendConfiguration {
  [section: string]: unknown;
  theme?: TrendTheme;
}

/** What a user prefers for every new trend. */
export interface TrendDefaults {
  traceCollection: TraceCollectionDefaults;
  theme: TrendTheme;
}

const DEFAULTS_KEY = 'trendDefaults';

/**
 * The root of a trend's models: it starts the chart, feeds it, exports what it shows and keeps the settings.
 *
 * Raises `trendTitle`, `unitsInPercentage` and `trendThemeChange` with the new value, `dataChanged` with the visible
 * window or, when the last trace went away, null, and `userPreferenceStoreAvailable`.
 */
export class DataModel extends SignalBase implements IPersistConfiguration {
  @announced trendTitle: string | null = null;
  readonly showPercentOption = true;
  /** Chooses the text for a value that is not a number. */
  readonly showUnknownForNaN: boolean = false;
  /** Indexed by `FlagPoleType`. */
  readonly flagPoleDataModels: readonly (FlagPoleCollection | undefined)[];

  protected readonly log = trendLog(this._logger);
  private _trazel: TrendChart | null = null;
  private _unitsInPercentage = false;
  private _theme: TrendTheme = TrendTheme.Default;
  private _userDefaultTheme: TrendTheme = TrendTheme.Default;
  private previousDataTraceCount = 0;
  /** Whose values the chart's rows hold, in their order; some may have gone since. */
  private tracesOfRows: readonly TraceData[] = [];
  private userPreferenceStore: UserPreferenceStore | null = null;

  constructor(
    readonly traceCanvas: TraceCanvasData,
    readonly traces: TraceCollectionData,
    readonly axes: AxisCollectionData,
    readonly hairlines: HairlineCollectionData,
    readonly annotations: AnnotationCollectionData,
    readonly eventDetails: EventDetailCollectionData,
    readonly legend: LegendData,
    readonly timeData: TimeData,
    readonly trendLayout: TrendLayoutData,
    readonly events: EventCollectionData,
    protected readonly _logger: TrendLogger,
    protected readonly _localisation: SorvikTsLocalisation,
  ) {
    super();
    this.flagPoleDataModels = [undefined, annotations, eventDetails];
  }

  initialize(trazel: TrendChart): void {
    this._trazel = trazel;
  }

  /** The chart, once there is one. */
  get trazel(): TrendChart | null {
    return this._trazel;
  }

  start(): void {
    this.tracesOfRows = this.traces.trazelsTraces();
    const options: ChartOptions = {
      underlay: (context, plotArea) => this.paintBackgrounds(context, plotArea),
      rightGap: 0,
      labels: this.traces.trazelsLabels,
      visibility: this.traces.trazelsVisibility,
      ...windowOptions(this.timeData.visibleDateWindow),
    };
    this._trazel?.start(
      [options, this.traceCanvas.trazelOptions, this.traces.trazelOptions, this.axes.trazelOptions],
      this.traceCanvas.getWidth(),
      this.traceCanvas.getHeight(),
    );
    this.log.info`DataModel::start .. started.`;
  }

  /**
   * Hands new rows to the chart, which draws once, after the time window and the traces' ranges have followed them.
   * Rows that don't match the traces are dropped: a trace has just come or gone, and newer rows will match.
   */
  updateData(rows: ChartDataRows | null | undefined): void {
    const chart = this._trazel;
    if (!chart?.trazelsReady) {
      this.debug('trazels not ready.');
      return;
    }
    if (rows == null) {
      this.debug('data is null or undefined.');
      return;
    }
    if (!Array.isArray(rows)) {
      this.log.error`Value passed in is not an recognizable array`;
      return;
    }

    const labels = this.traces.trazelsLabels;
    const firstRow = rows[0];
    // Rows that don't begin with a time carry no data; 0 and not-a-number are no times.
    const columns = firstRow?.[0] ? firstRow.length - 1 : null;
    if (columns != null && columns !== labels.length - 1) {
      this.log
        .warn`DataModel::updateData .. trace counts in data (${columns}) not expected (${labels.length - 1}). Possibly just added/removed trace.`;
      return;
    }

    const window = columns == null ? null : this.followData(chart, rows, columns);
    const count = columns ?? 0;
    // One trace may have taken the place of another.
    const isMatchingChart = this.dataTraceCountMatchsTrazelsTraceCount(count) && this.hasRowsOfAllTraces();
    if (!isMatchingChart && !this.traces.areAllTracesInAutoScale) {
      // Listeners look again whether the scales are the source ranges, which may be known only now.
      this.traces.notifyScaleModeChanged(ScaleMode.Custom);
    }
    this.tracesOfRows = this.traces.trazelsTraces();
    chart.updateOptions({
      labels,
      visibility: this.traces.trazelsVisibility,
      data: rows,
      ...(window && windowOptions(window)),
      ...(!isMatchingChart && this.axes.trazelOptions),
    });

    const previousCount = this.previousDataTraceCount;
    this.previousDataTraceCount = count;
    if (window || previousCount !== 0) this.signalChanged('dataChanged', window);
    if (this.axes.isStackedYAxis) this.traces.stackScales();
  }

  /** Whether the chart has values of a trace: not before the next rows if the trace has just come. */
  hasRowsOf(trace: TraceData): boolean {
    return this.tracesOfRows.includes(trace);
  }

  /** Each of the chart's rows as its time and the values of the visible traces. */
  convertDataToStrings(rows: ChartDataRows | null | undefined, useLocalDateTimeFormat = false): string[][] {
    if (!Array.isArray(rows)) return [];
    const { tracesOfRows } = this;
    const shown = this.shownTracesOfRows();
    return rows.map((row) => {
      if (!Array.isArray(row) || row.length === 0) return [];
      const [time, ...values] = row as ChartDataRow;
      const cells = [time == null ? '' : this.timeText(time, useLocalDateTimeFormat)];
      for (const [index, value] of values.entries()) {
        const trace = tracesOfRows[index];
        if (trace && shown.includes(trace)) cells.push(this.valueText(trace, value));
      }
      return cells;
    });
  }

  convertEventDataToStrings(events: readonly TrendEvent[] | null | undefined): string[][] {
    if (!Array.isArray(events)) return [];
    return events.map(({ timestamp, description }) => [
      this.timeText(timestamp, false),
      `"${description.replaceAll('"', '""')}"`,
    ]);
  }

  /** Copies of the rows in the window, both ends included. */
  trimDataToDateWindow(rows: ChartDataRows | null | undefined, [left, right]: TrendRange): ChartDataRows {
    if (!Array.isArray(rows) || left == null || right == null) return [];
    return rows
      .filter((row) => Array.isArray(row) && row[0] != null && left <= row[0] && row[0] <= right)
      .map((row) => [...row]);
  }

  /** A header and one row for each row of the chart in the visible window; empty without data. */
  getVisibleDataAsStrings(useLocalDateTimeFormat = false): string[][] {
    const rows = this._trazel?.rows;
    if (!rows?.length) return [];
    const visibleRows = this.trimDataToDateWindow(rows, this.timeData.visibleDateWindow);
    return [
      ['Timestamp', ...this.shownTracesOfRows().map(({ label }) => label)],
      ...this.convertDataToStrings(visibleRows, useLocalDateTimeFormat),
    ];
  }

  /** A header and one row for each event in the visible window; empty without events. */
  getVisibleEventDataAsStrings(): string[][] {
    const [left, right] = this.timeData.visibleDateWindow;
    const events = left == null || right == null ? [] : this.events.eventsInRange([left, right]);
    return events.length > 0 ? [['Timestamp', 'Description'], ...this.convertEventDataToStrings(events)] : [];
  }

  /** Whether the chart is set up for that many series. */
  dataTraceCountMatchsTrazelsTraceCount(count: number): boolean {
    return count === (this.multiScale ? this._trazel?.yAxisCount : this.previousDataTraceCount);
  }

  /** Values are shown in percent of each trace's source range. */
  get unitsInPercentage(): boolean {
    return this._unitsInPercentage;
  }

  set unitsInPercentage(unitsInPercentage: boolean) {
    if (unitsInPercentage === this._unitsInPercentage) return;
    this._unitsInPercentage = unitsInPercentage;
    this.signalChanged('unitsInPercentage', unitsInPercentage);
    // Makes the chart compute its points and ticks again.
    if (this.hasRowsOfAllTraces()) this.updateData(this._trazel?.rows);
    else this._trazel?.redrawGraph();
  }

  /** Whether each trace has a value axis of its own. */
  get multiScale(): boolean {
    return this.axes.yAxisMode !== YAxisMode.Single;
  }

  set multiScale(multiScale: boolean) {
    if (multiScale !== (this.axes.requestedYAxisMode !== YAxisMode.Single)) {
      this.axes.yAxisMode = multiScale ? YAxisMode.Multi : YAxisMode.Single;
    }
  }

  get theme(): TrendTheme {
    return this._theme;
  }

  set theme(theme: TrendTheme) {
    if (theme === this._theme) return;
    this._theme = theme;
    this.signalChanged('trendThemeChange', theme);
  }

  get userDefaultTheme(): TrendTheme {
    return this._userDefaultTheme;
  }

  set userDefaultTheme(theme: TrendTheme) {
    this._userDefaultTheme = theme === TrendTheme.Dark ? TrendTheme.Dark : TrendTheme.Default;
  }

  /** Applies the annotations, the event details, the layout and the theme; the other parts restore nothing. */
  loadConfiguration(configuration: TrendConfiguration): void {
    const parts: IPersistConfiguration[] = [this.annotations, this.eventDetails, this.trendLayout];
    for (const part of parts) {
      const section = configuration[part.persistName];
      if (section != null) part.loadConfiguration(section as never);
    }
    if (configuration.theme != null) this.theme = configuration.theme;
  }

  saveConfiguration(): TrendConfiguration {
    const parts: IPersistConfiguration[] = [
      this.traces,
      this.traceCanvas,
      this.axes,
      this.legend,
      this.timeData,
      this.trendLayout,
      this.hairlines,
      this.annotations,
      this.eventDetails,
    ];
    return {
      ...Object.fromEntries(parts.map((part) => [part.persistName, part.saveConfiguration()])),
      multiScale: this.multiScale,
      unitsInPercentage: this._unitsInPercentage,
      theme: this._theme,
    };
  }

  get persistName(): string {
    return 'DataModel';
  }

  setDefaults(defaults: TrendDefaults | null | undefined): void {
    if (!defaults) {
      this.log.info`No trend defaults defined`;
      return;
    }
    this.traces.setDefaults(defaults.traceCollection);
    this.userDefaultTheme = defaults.theme;
  }

  getDefaults(): TrendDefaults {
    return { traceCollection: this.traces.getDefaults(), theme: this._userDefaultTheme };
  }

  /** Makes the looks of the present traces, and the theme, the user's defaults. */
  saveDefaults(): void {
    this.traces.saveDefaults();
    this.userDefaultTheme = this._theme;
    this.userPreferenceStore?.savePreference(DEFAULTS_KEY, this.getDefaults());
  }

  clearDefaults(): void {
    this.traces.clearDefaults();
    this.userDefaultTheme = TrendTheme.Default;
    this.userPreferenceStore?.savePreference(DEFAULTS_KEY, null);
  }

  setUserPreferenceStore(store: UserPreferenceStore): void {
    this.userPreferenceStore = store;
    this.signalChanged('userPreferenceStoreAvailable');
  }

  hasUserPreferenceStore(): boolean {
    return this.userPreferenceStore != null;
  }

  /** Lets the window and the ranges follow the rows without a redraw for each; returns the visible window. */
  private followData(chart: TrendChart, rows: ChartDataRows, columns: number): TrendRange {
    chart.suspendRedraws();
    try {
      this.traces.reserve(columns);
      this.timeData.updateDateWindowFromData(rows);
      this.traces.updateRangesFromData(rows);
      const window = this.timeData.visibleDateWindow;
      this.debug(
        `pushing data to trazels: dateWindow=[${window}], num traces=${columns}, data.length=${rows.length}`,
      );
      return window;
    } finally {
      chart.resumeRedraws(false);
    }
  }

  private paintBackgrounds(context: CanvasRenderingContext2D, { x, y, w, h }: TrendChart['plotArea']): void {
    const fill = (color: string | null, left: number, top: number, right: number, bottom: number) => {
      if (!color) return;
      context.fillStyle = color;
      context.fillRect(left, top, right - left, bottom - top);
    };
    fill(this.axes.xAxis.backgroundColor, 0, y + h, x + w, this.traceCanvas.getHeight());
    fill(this.axes.yAxis.backgroundColor, 0, y, x, y + h);
    fill(
      this.traceCanvas.backgroundColor,
      sharpenHalfDown(x, 1),
      sharpenHalfDown(y, 1),
      sharpenHalfUp(x + w, 1),
      sharpenHalfUp(y + h + 1, 1),
    );
  }

  private timeText(time: number, useLocalDateTimeFormat: boolean): string {
    const localisation = this._localisation;
    return useLocalDateTimeFormat
      ? `${localisation.getLocalisedDateStringFromDate(time)} ${localisation.getLocalisedTimeStringFromDate(time)}`
      : localisation.getLocalisedExcelDateTimeStringFromDate(time);
  }

  private valueText(trace: TraceData, value: number | null): string {
    if (value == null) return '';
    return (trace.enumerated && trace.getEnumString(value)) || this._localisation.toLocaleFloat(value);
  }

  private shownTracesOfRows(): TraceData[] {
    return this.traces.trazelsTraces().filter((trace) => trace.visible && this.hasRowsOf(trace));
  }

  /** Whether no trace has come or gone since the last rows. */
  private hasRowsOfAllTraces(): boolean {
    const traces = this.traces.trazelsTraces();
    return traces.length === this.tracesOfRows.length && traces.every((trace) => this.hasRowsOf(trace));
  }

  private debug(detail: string): void {
    this.log.debug`DataModel::updateData .. ${detail}`;
  }
}

/** A window that the trend sets itself, which the chart must not take for a user's zoom. */
function windowOptions(dateWindow: TrendRange): ChartOptions {
  const isComplete = dateWindow[0] != null && dateWindow[1] != null;
  return isComplete ? { dateWindow, isZoomedIgnoreProgrammaticZoom: true } : {};
}
