import type { DataModel } from './DataModel.ts';
import type { IPersistConfiguration } from './IPersistConfiguration.ts';
import { SignalBase } from './SignalBase.ts';
import type { ChartDataRows, TrendRange } from './TrendChart.ts';
import type { TrendLogger } from './TrendLogger.ts';
import { trendLog } from './trendLog.ts';

/**
 * The trend's time window: the unzoomed one, which follows the newest data in real time, and the zoomed one on
 * top of it. Times are in milliseconds since 1970 UTC, so a day's period is 24 hours on every date.
 *
 * Raises `dateWindow` (left, right and period changed), `visibleDateWindow` (start, end) and `realtime`.
 */
export class TimeData extends SignalBase implements IPersistConfiguration {
  /**
   * Without one, a trend that the operator has paused goes on once the zoom is reset, or the view is panned back to the
   * newest sample.
   */
  protected readonly hasResumeButton: boolean = false;
  protected readonly log = trendLog(this._logger);
  protected _dataModel!: DataModel;
  private _realtime = true;
  private isPausedByZoom = false;
  private left: number | null = null;
  private right: number | null = null;
  private _zoomedDateWindow: TrendRange = [null, null];
  private eventsSuppressed = false;

  constructor(protected readonly _logger: TrendLogger) {
    super();
  }

  initialize(dataModel: DataModel): void {
    this._dataModel = dataModel;
    const { traceCanvas } = dataModel;
    // The chart stays marked as panned long after a pan. So the mark only counts when a pan is announced: a zoom of
    // the values that comes later must not pause the trend.
    traceCanvas.addSignalListener(['zoomed', 'panned'], (name) => {
      const chart = dataModel.trazel;
      if (name === 'panned' && !chart?.isZoomed('x') && !this.hasResumeButton && this.showsNewestSample()) {
        this.realtime = true;
      } else if (chart?.isZoomed('x') || (name === 'panned' && chart?.isPanned('x'))) {
        const isPausing = this._realtime && !this.hasResumeButton && name === 'zoomed';
        this.realtime = false;
        this.isPausedByZoom ||= isPausing;
      } else if (this.isPausedByZoom && name === 'zoomed' && !chart?.isZoomed()) {
        this.realtime = true;
      }
    });
  }

  /** Whether new data move the window. */
  get realtime(): boolean {
    return this._realtime;
  }

  set realtime(realtime: boolean) {
    if (realtime === this._realtime) return;
    this._realtime = realtime;
    this.isPausedByZoom = false;
    this.fireRealtimeChanged();
  }

  get period(): number | null {
    return span(this.dateWindow);
  }

  /** Keeps the right date, which must be set. */
  set period(period: number | null) {
    this.setDateWindow(null, null, period);
  }

  get rightDate(): number | null {
    return this.right;
  }

  set rightDate(date: number | null) {
    this.setDateWindow(null, date);
  }

  get leftDate(): number | null {
    return this.left;
  }

  set leftDate(date: number | null) {
    this.setDateWindow(date, null);
  }

  get centerDate(): number | null {
    const { period } = this;
    return this.right == null || period == null ? null : this.right - Math.floor(period / 2);
  }

  /** The unzoomed window. */
  get dateWindow(): TrendRange {
    return [this.left, this.right];
  }

  set dateWindow(window: TrendRange | null) {
    if (window) this.setDateWindow(window[0], window[1]);
  }

  get zoomedDateWindow(): TrendRange {
    return [...this._zoomedDateWindow];
  }

  set zoomedDateWindow(window: TrendRange | null) {
    if (!window) return;
    this._zoomedDateWindow = [...window];
    this.fireVisibleDateWindowChanged(...window);
  }

  /** What the chart shows. An animated zoom counts once it has ended, the reset of a zoom from its start. */
  get visibleDateWindow(): TrendRange {
    const zoomed = this.zoomedDateWindow;
    return span(zoomed) != null && this._dataModel.traceCanvas.isZoomed('x') ? zoomed : this.dateWindow;
  }

  get visiblePeriod(): number | null {
    return span(this.visibleDateWindow);
  }

  /** In real time, moves the window forward to the newest row; a missing period is taken from the rows. */
  updateDateWindowFromData(rows: ChartDataRows): void {
    const oldest = rows[0]?.[0];
    const newest = rows.at(-1)?.[0];
    if (!this._realtime || rows.length < 2 || !isTime(oldest) || !isTime(newest)) return;
    const isNewer = this.right == null || this.right < newest;
    this.setDateWindow(null, isNewer ? newest : null, this.period == null ? newest - oldest : null);
  }

  getDateWindow(): TrendRange {
    return this.dateWindow;
  }

  /**
   * Completes the window from what is given: a missing period is the present one, a missing end lies a period
   * away from the other. A right date earlier than the present one pauses the trend.
   */
  setDateWindow(left: number | null, right: number | null, period: number | null = null): void {
    this.debug(`leftDate ${isoText(left)}, rightDate ${isoText(right)}, period ${period}`);
    const previous = { left: this.left, right: this.right, period: this.period, realtime: this._realtime };
    const next = this.completeWindow(left, right, period);

    const leftChanged = next.left !== previous.left;
    const rightChanged = next.right !== previous.right;
    const periodChanged = next.period !== previous.period;
    if (this._realtime && previous.right != null && next.right < previous.right) {
      this.log
        .info`TimeData::setDateWindow .. pausing as the new date (${isoText(next.right)}) is older than the previous date (${isoText(previous.right)}).`;
      this._realtime = false;
    }
    // The operator has chosen another time: a reset of the zoom must not take the trend away from it.
    if (leftChanged || rightChanged) this.isPausedByZoom = false;
    this.left = next.left;
    this.right = next.right;

    if (leftChanged) this.debug(`leftDate changed (${isoText(previous.left)} -> ${isoText(next.left)}).`);
    if (rightChanged) this.debug(`rightDate changed (${isoText(previous.right)} -> ${isoText(next.right)}).`);
    if (periodChanged) this.debug(`period changed (${previous.period} -> ${next.period}).`);
    if (leftChanged || rightChanged || periodChanged) {
      this.fireDateWindowChanged(leftChanged, rightChanged, periodChanged);
    }
    if (this._realtime !== previous.realtime) this.fireRealtimeChanged();
  }

  /** Announces the unzoomed window and hands it to the chart. */
  fireDateWindowChanged(leftChanged: boolean, rightChanged: boolean, periodChanged: boolean): void {
    if (this.eventsSuppressed) return;
    this.signalChanged('dateWindow', leftChanged, rightChanged, periodChanged);
    const { dateWindow } = this;
    this.fireVisibleDateWindowChanged(...dateWindow);
    this.log
      .debug`New date window on trend = ${dateWindow.map((date) => date != null && new Date(date)).join()}`;
    this._dataModel.trazel?.updateOptions({ isZoomedIgnoreProgrammaticZoom: true, dateWindow });
  }

  fireRealtimeChanged(): void {
    if (!this.eventsSuppressed) this.signalChanged('realtime', this._realtime);
  }

  fireVisibleDateWindowChanged(start: number | null, end: number | null): void {
    this.signalChanged('visibleDateWindow', start, end);
  }

  /** What was suppressed is not made up for afterwards. */
  suppressEventsAndRedraws(on: boolean): void {
    this.eventsSuppressed = on;
    if (on) {
      this._dataModel.trazel?.suspendRedraws();
    } else {
      this._dataModel.trazel?.resumeRedraws(false);
    }
  }

  loadConfiguration(): void {}

  saveConfiguration(): object {
    if (this._realtime) return { realtime: true, period: this.period };
    const defaultDateWindow = this.dateWindow;
    const zoomedDateWindow = this.zoomedDateWindow;
    const isZoomed = zoomedDateWindow.some((date, end) => date !== defaultDateWindow[end]);
    return { realtime: false, defaultDateWindow, ...(isZoomed && { zoomedDateWindow }) };
  }

  get persistName(): string {
    return 'Time';
  }

  private showsNewestSample(): boolean {
    const newest = this._dataModel.trazel?.rows?.at(-1)?.[0];
    const { left, right } = this;
    return isTime(newest) && left != null && right != null && left <= newest && newest <= right;
  }

  /** Before the first period, a window collapses to the one date that is given. */
  private completeWindow(
    left: number | null,
    right: number | null,
    givenPeriod: number | null,
  ): { left: number; right: number; period: number | null } {
    if (left != null && right != null) {
      const period = right - left;
      if (givenPeriod != null && givenPeriod !== period) {
        this.log
          .warn`TimeData::setDateWindow .. period was set to ${givenPeriod} but it will be overwritten to ${period} because leftData and rightDate was set.`;
      }
      this.debug(`period calculated to ${period}`);
      return { left, right, period };
    }

    const period = givenPeriod ?? this.period;
    const length = period ?? 0;
    if (left != null) {
      this.debug(`rightDate calculated to ${isoText(left + length)}`);
      return { left, right: left + length, period };
    }
    if (right != null) {
      this.debug(`leftDate calculated to ${isoText(right - length)}`);
      return { left: right - length, right, period };
    }
    if (this.right == null) throw new Error('Right date must be set before calling this function.');
    this.debug(`set old rightDate, leftDate calculated to ${isoText(this.right - length)}`);
    return { left: this.right - length, right: this.right, period };
  }

  private debug(detail: string): void {
    this.log.debug`TimeData::setDateWindow .. ${detail}`;
  }
}

function span([start, end]: TrendRange): number | null {
  return start == null || end == null ? null : end - start;
}

function isTime(value: number | null | undefined): value is number {
  return value != null && !Number.isNaN(value);
}

/** Refuses a date that is none with a RangeError, before anything has changed. */
function isoText(date: number | null): string {
  return date == null ? 'null' : new Date(date).toISOString();
}
