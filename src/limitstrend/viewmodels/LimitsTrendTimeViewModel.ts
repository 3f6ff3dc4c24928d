import ko from 'knockout';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { TimeSlider } from '#limitstrend/timeslider/TimeSlider.ts';
import { type TimeRange, widen } from '#limitstrend/timeslider/timeScale.ts';
import { chartOf } from '#trend/extras/chartOf.ts';
import { trendLog } from '#trend/models/trendLog.ts';

/** Shown until the trend has a window, in milliseconds. */
const FIRST_PERIOD = 60_000;

/** Moves the time window by the time slider, and pauses and resumes the trend. */
export class LimitsTrendTimeViewModel {
  /** The trend follows the newest data. */
  readonly realtime = ko.observable(false);
  private timeSlider: TimeSlider | null = null;
  /** The unzoomed window when the operator began to move the slider. */
  private windowBefore: { left: number | null; right: number | null; period: number | null } | null = null;
  private isEndMoved = false;
  private readonly log = trendLog(this._logger);

  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {}

  initialize(): void {
    if (this.bottomToolBarHeight === 0) return;
    const { hairlines, timeData, traceCanvas } = this._dataModel;
    this.realtime(timeData.realtime);
    timeData.addSignalListener('realtime', () => this.realtime(timeData.realtime));
    timeData.addSignalListener('dateWindow', () => this.setTimeSliderWindow());
    traceCanvas.addSignalListener(['zoomed', 'panned'], () => this.setTimeSliderWindow());
    hairlines.addSignalListener(['added', 'removed', 'changed'], () => this.setReferenceLine());
  }

  /** In pixels; 0 is no toolbar. */
  get bottomToolBarHeight(): number {
    return this._dataModel.trendLayout.bottomToolBarHeight;
  }

  get showTimeSlider(): boolean {
    return this._dataModel.limitsTrendTimeData.showTimeSlider;
  }

  createTimeSlider(element: HTMLElement): void {
    const now = Date.now();
    this.timeSlider = new TimeSlider(element, now - FIRST_PERIOD, now, {
      onChange: (window) => this.onTimeSliderChanged(window),
      onFinish: () => this.onTimeSliderFinished(),
    });
    this.setTimeSliderWindow();
    this.setReferenceLine();
  }

  /** The slider shows the chart's window on a scale with all data, and stands still under the operator's hand. */
  setTimeSliderWindow(): void {
    const { dataCache, timeData } = this._dataModel;
    const [from, to] = timeData.visibleDateWindow;
    if (this.windowBefore || from == null || to == null) return;
    const [oldest, newest] = dataCache.getDateRange();
    const scale: TimeRange = [Math.min(oldest ?? from, from), Math.max(newest ?? to, to)];
    this.timeSlider?.setDateWindow([from, to], widen(scale, (timeData.period ?? 0) / 2));
  }

  setReferenceLine(): void {
    const [date = null] = this._dataModel.hairlines.hairlines.keys();
    this.timeSlider?.setReferenceLine(date);
  }

  resumeOrPauseClicked(): void {
    const { timeData, traceCanvas } = this._dataModel;
    const realtime = !this.realtime();
    this.realtime(realtime);
    this.log.info`LimitsTrendTimeConfigViewModel::resumeOrPauseClicked .. changing realtime to ${realtime}`;
    if (realtime && traceCanvas.isZoomed()) {
      // A second click in the meantime pauses again.
      traceCanvas.resetZoom(() => {
        timeData.realtime = this.realtime();
      });
    } else {
      timeData.realtime = realtime;
    }
  }

  /** The host hears of the move when it is over. */
  private onTimeSliderChanged(window: TimeRange): void {
    const { timeData } = this._dataModel;
    if (!this.windowBefore) {
      const { leftDate: left, rightDate: right, period } = timeData;
      this.windowBefore = { left, right, period };
      this.isEndMoved = false;
      this.log.info`LimitsTrendTimeConfigViewModel::onTimeSliderStarted .. time ${window.join(', ')}`;
    }
    this.log.debug`LimitsTrendTimeConfigViewModel::onTimeSliderChanged .. time ${window.join(', ')}`;
    const [from, to] = window;
    this.isEndMoved ||= to !== this.windowBefore.right;
    this._dataModel.withoutUpdatesToTrendDataObject(() => {
      if (this.isZoomed) {
        chartOf(this._dataModel).zoomX([from, to]);
        this._dataModel.traceCanvas.fireZoomed([from, to]);
      } else {
        // The end of a live window moves on while the operator moves its beginning.
        timeData.setDateWindow(from, this.isEndMoved ? to : timeData.rightDate);
      }
    });
  }

  private onTimeSliderFinished(): void {
    const { windowBefore: before } = this;
    if (!before) return;
    const { timeData } = this._dataModel;
    const { leftDate, rightDate, period, visibleDateWindow } = timeData;
    this.log
      .info`LimitsTrendTimeConfigViewModel::onTimeSliderFinished .. time ${visibleDateWindow.join(', ')}`;
    this.windowBefore = null;
    if (this.isZoomed) {
      this._dataModel.traceCanvas.fireZoomed(visibleDateWindow);
      return;
    }
    const changes = [leftDate !== before.left, rightDate !== before.right, period !== before.period] as const;
    if (changes.includes(true)) timeData.fireDateWindowChanged(...changes);
    else this.setTimeSliderWindow();
  }

  private get isZoomed(): boolean {
    return this._dataModel.traceCanvas.isZoomed('x');
  }
}
