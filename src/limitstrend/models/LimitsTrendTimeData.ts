import { announced } from '#trend/models/announced.ts';
import { TimeData } from '#trend/models/TimeData.ts';
import type { TrendRange } from '#trend/models/TrendChart.ts';
import {
  AxisRangeEditingPositionEnum,
  DAY_IN_MILLISEC,
  HOUR_IN_MILLISEC,
  MINUTE_IN_MILLISEC,
  MONTH_IN_MILLISEC,
  SECOND_IN_MILLISEC,
  TrendPersistTypeEnum,
  WEEK_IN_MILLISEC,
  YEAR_IN_MILLISEC,
} from './LimitsTrendConstants.ts';
import type { LimitsTrendContext } from './LimitsTrendContext.ts';

export interface SampleIntervalDetails {
  label: string;
  /** In milliseconds. */
  value: number;
  isAverage: boolean;
}

export interface PeriodDetails {
  label: string;
  /** In milliseconds. */
  value: number;
}

export interface TimeEditPositionDetails {
  label: string;
  value: AxisRangeEditingPositionEnum;
}

const PERIOD_UNITS: readonly [milliseconds: number, name: string][] = [
  [YEAR_IN_MILLISEC, 'year'],
  [MONTH_IN_MILLISEC, 'month'],
  [WEEK_IN_MILLISEC, 'week'],
  [DAY_IN_MILLISEC, 'day'],
  [HOUR_IN_MILLISEC, 'hour'],
  [MINUTE_IN_MILLISEC, 'min'],
];

/**
 * The time window together with the sample intervals and periods that the server offers.
 *
 * Raises, beyond the signals of `TimeData`, `sampleInterval` (interval, averaged), `availableSampleIntervals`,
 * `availablePeriods` and `availableTimeEditPositions` (list), and `timeEditPosition` (position).
 */
export class LimitsTrendTimeData extends TimeData {
  @announced timeEditPosition: AxisRangeEditingPositionEnum = AxisRangeEditingPositionEnum.Right;
  showTimeSlider = true;
  protected override readonly hasResumeButton = true;

  declare protected _dataModel: LimitsTrendContext;
  private sampleInterval = 0;
  private averagedSamples = false;
  private availableSampleIntervals: SampleIntervalDetails[] = [];
  private availablePeriods: PeriodDetails[] = [];
  private availableTimeEditPositions = listTimeEditPositions();

  get limitsTrendDataModel(): LimitsTrendContext {
    return this._dataModel;
  }

  /** Whether the window begins after all samples, and after the next one that is due. */
  get isPastNewestSample(): boolean {
    const [, newest] = this._dataModel.dataCache.getDateRange();
    return newest != null && this.leftDate != null && this.leftDate > newest + this.sampleInterval;
  }

  /** Moved wholly past its newest sample, a live trend would stay empty and look live. */
  override setDateWindow(left: number | null, right: number | null, period: number | null = null): void {
    const { rightDate } = this;
    super.setDateWindow(left, right, period);
    // A late history from before a resume has an earlier newest sample, and moves nothing.
    if (!this.realtime || this.rightDate === rightDate || !this.isPastNewestSample) return;
    this.realtime = false;
    // The window of a live trend concerns nobody else, that of a paused one does.
    this.fireDateWindowChanged(false, true, false);
  }

  /** In milliseconds; 0 until the server has told it. */
  getSampleInterval(): number {
    return this.sampleInterval;
  }

  /** Marked with an asterisk if the server doesn't offer the interval. */
  getSampleIntervalLabel(): string {
    const { sampleInterval, averagedSamples } = this;
    const offered = this.availableSampleIntervals.find(
      ({ value, isAverage }) => value === sampleInterval && isAverage === averagedSamples,
    );
    return offered?.label ?? `*${this.stringifySampleIntervalValue(sampleInterval, averagedSamples)}`;
  }

  areSamplesAveraged(): boolean {
    return this.averagedSamples;
  }

  /** Returns whether anything changed. */
  setSampleInterval(sampleInterval: number, averagedSamples: boolean): boolean {
    if (sampleInterval === this.sampleInterval && averagedSamples === this.averagedSamples) return false;
    this.sampleInterval = sampleInterval;
    this.averagedSamples = averagedSamples;
    this.signalChanged('sampleInterval', sampleInterval, averagedSamples);
    return true;
  }

  /** How many samples a range has, by default the time window; there is one at either end. */
  getNumberOfSamples(range: TrendRange | null = this.dateWindow): number {
    const [start, end] = range ?? [];
    if (this.sampleInterval === 0 || start == null || end == null) return 0;
    return Math.floor((end - start) / this.sampleInterval) + 1;
  }

  getPeriodLabel(): string {
    const period = this.visiblePeriod;
    return period == null ? '' : this.stringifyPeriodValue(period);
  }

  /**
   * Takes a period that the server offers or, with id 0, the given one; the right date stays and must be set. Returns
   * whether the period changed.
   */
  setPeriod(periodId: number, period: number | null = null): boolean {
    const previous = this.period;
    const next = periodId === 0 ? period : this.availablePeriods[periodId]?.value;
    if (next != null) this.period = next;
    return this.period !== previous;
  }

  /** 0 for a period that the server doesn't offer. */
  getPeriodId(): number {
    return Math.max(
      0,
      this.availablePeriods.findIndex(({ value }) => value === this.period),
    );
  }

  isCustomPeriod(): boolean {
    return !this.availablePeriods.slice(1).some(({ value }) => value === this.period);
  }

  getTimeEditPositionLabel(): string {
    return this.availableTimeEditPositions.find(({ value }) => value === this.timeEditPosition)?.label ?? '';
  }

  /** The first one is the custom period. */
  getAvailablePeriods(): PeriodDetails[] {
    return this.availablePeriods;
  }

  getAvailableIntervals(): SampleIntervalDetails[] {
    return this.availableSampleIntervals;
  }

  getAvailableTimeEditPositions(): TimeEditPositionDetails[] {
    return this.availableTimeEditPositions;
  }

  /** The list has the intervals in milliseconds and then, for each of them, 1 if it averages. */
  setAvailableSampleIntervals(list: readonly unknown[]): void {
    this.availableSampleIntervals = pairHalves(list).map(([interval, average]) => {
      const value = Number(interval);
      const isAverage = average === 1;
      return { label: this.stringifySampleIntervalValue(value, isAverage), value, isAverage };
    });
    this.signalChanged('availableSampleIntervals', this.availableSampleIntervals);
  }

  /** The list has the server's labels, which are not used, and then the period of each in seconds. */
  setAvailablePeriods(list: readonly unknown[]): void {
    this.availablePeriods = pairHalves(list).map(([, seconds]) => {
      const value = Number(seconds) * SECOND_IN_MILLISEC;
      return { label: this.stringifyPeriodValue(value), value };
    });
    this.signalChanged('availablePeriods', this.availablePeriods);
  }

  setAvailableTimeEditPositions(): void {
    this.availableTimeEditPositions = listTimeEditPositions();
    this.signalChanged('availableTimeEditPositions', this.availableTimeEditPositions);
  }

  /** Whole units only. */
  stringifySampleIntervalValue(value: number, averaged: boolean): string {
    const count = (unit: number) => Math.floor(value / unit);
    let text = `${count(HOUR_IN_MILLISEC)} hour`;
    if (value < MINUTE_IN_MILLISEC) text = `${count(SECOND_IN_MILLISEC)} sec`;
    else if (value < HOUR_IN_MILLISEC) text = `${count(MINUTE_IN_MILLISEC)} min`;
    return averaged ? `${text} avg` : text;
  }

  /** How often the number holds the base, with at most one decimal. */
  roundNumber(number: number, base: number): string {
    return String(Math.round((number / base) * 10) / 10);
  }

  stringifyPeriodValue(value: number): string {
    const [unit, name] = PERIOD_UNITS.find(([milliseconds]) => value >= milliseconds) ?? [
      SECOND_IN_MILLISEC,
      'sec',
    ];
    return `${this.roundNumber(value, unit)} ${name}`;
  }

  /** A trend kept as a parameter saves no position in time, so moving or pausing it is no change. */
  override saveConfiguration(): object {
    const { period, sampleInterval, averagedSamples, timeEditPosition } = this;
    const isParam = this._dataModel.persistType === TrendPersistTypeEnum.InTrendParam;
    const window = isParam ? { period } : super.saveConfiguration();
    return { ...window, sampleInterval, averagedSamples, timeEditPosition };
  }
}

function listTimeEditPositions(): TimeEditPositionDetails[] {
  const { Hidden, Left, Right, Centre, LeftRight } = AxisRangeEditingPositionEnum;
  return [
    { label: 'no time selection', value: Hidden },
    { label: 'left time selection', value: Left },
    { label: 'right time selection', value: Right },
    { label: 'center time selection', value: Centre },
    { label: 'left and right time selection', value: LeftRight },
  ];
}

/** Each item of the first half with its counterpart in the second. */
function pairHalves(list: readonly unknown[]): [unknown, unknown][] {
  const length = Math.floor(list.length / 2);
  return list.slice(0, length).map((item, index) => [item, list[index + length]]);
}
