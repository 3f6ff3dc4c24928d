import { SECOND_IN_MILLISEC } from './LimitsTrendConstants.ts';

/** How long a request may still be answered, in milliseconds. */
const OVERDUE = 10_000;

/** What the operator and the trend data object may both change. Times are in milliseconds. */
export interface TimeSettings {
  isLive: boolean;
  /** The right end of the window. */
  date: number | null;
  period: number | null;
  interval: number;
  isAveraged: boolean;
}

/**
 * The time settings that the operator has asked for last, until the trend data object has them. That tells all its settings
 * with each answer, late maybe, and whenever it likes. So what it tells decides what it is about:
 *
 *     the settings asked for last          the answer
 *     settings that these have replaced    the answer to an earlier request, or to none: nothing to follow
 *     others within a sample of that date  the answer: the trend data object has corrected them
 *     others                               while an answer is due, nothing to follow; else a change of its own
 *
 * A trend data object that refuses a request tells the replaced settings, too. If it does so late, they count when nothing
 * else comes. It may also return to them by itself: when it tells them and no answer is due, it is asked once more, later.
 */
export class AskedTime {
  private isAwaiting = false;
  private isSending = false;
  private replaced: { settings: TimeSettings; until: number }[] = [];
  private overdueTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private settings: TimeSettings,
    /** Called when no answer has followed what was told first since the request, or since the answer. */
    private readonly onOverdue: (isAwaiting: boolean) => void,
  ) {}

  ask(settings: TimeSettings): void {
    this.replaced.push({ settings: this.settings, until: Date.now() + OVERDUE });
    // One step may be asked for twice: into the past, it pauses the trend, too.
    this.replaced = this.replaced.filter(
      (earlier) => (this.isAwaiting || Date.now() < earlier.until) && !isSame(earlier.settings, settings),
    );
    this.settings = settings;
    this.isAwaiting = true;
    this.stopTimer();
  }

  /** Sends the last request. What is told meanwhile can only be its answer, also if that refuses it. */
  send(request: () => void): void {
    this.isSending = true;
    try {
      request();
    } finally {
      this.isSending = false;
    }
  }

  judge(told: TimeSettings): 'answer' | 'outdated' | 'unasked' {
    const { isAwaiting, settings } = this;
    // What is settled may be told again, with the date of a sample.
    if (!isAwaiting && isSame(told, settings, told.interval)) return 'unasked';
    if (isAwaiting && (isSame(told, settings) || this.isSending)) return 'answer';
    if (this.isReplaced(told) || (isAwaiting && !hasSameDate(told, settings, told.interval))) {
      this.overdueTimer ??= setTimeout(() => this.onOverdue(this.isAwaiting), OVERDUE);
      return 'outdated';
    }
    if (isAwaiting) return 'answer';
    // From here on the trend data object leads.
    this.replaced = [];
    return 'unasked';
  }

  /** What the trend data object has told is in force. */
  settle(settings: TimeSettings): void {
    this.stopTimer();
    this.isAwaiting = false;
    this.settings = settings;
  }

  dispose(): void {
    this.stopTimer();
  }

  private stopTimer(): void {
    clearTimeout(this.overdueTimer);
    this.overdueTimer = undefined;
  }

  /** A trend that pauses keeps the newest sample that it has, and the trend data object its own. */
  private isReplaced(told: TimeSettings): boolean {
    return this.replaced.some(
      ({ settings, until }) =>
        (this.isAwaiting || Date.now() < until) && isSame(told, settings, told.interval),
    );
  }
}

/** The number of samples tells a period to one interval. */
function isSame(one: TimeSettings, other: TimeSettings, dateTolerance?: number): boolean {
  return (
    hasSameDate(one, other, dateTolerance) &&
    one.isLive === other.isLive &&
    one.interval === other.interval &&
    one.isAveraged === other.isAveraged &&
    Math.abs((one.period ?? 0) - (other.period ?? 0)) <= one.interval
  );
}

/** A live window goes on by itself; others are told to the second. */
function hasSameDate(one: TimeSettings, other: TimeSettings, tolerance = SECOND_IN_MILLISEC): boolean {
  return (one.isLive && other.isLive) || Math.abs((one.date ?? 0) - (other.date ?? 0)) <= tolerance;
}
