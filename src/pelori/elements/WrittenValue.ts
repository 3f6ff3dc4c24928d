import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { REQUEST_TIMEOUT } from '#pelori/data/ServerDataProxy.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import type { PointValue } from './PropertyGroup.ts';

/** A value and what the server calls it. */
interface Reading {
  value: PointValue;
  text: string | null;
}

/** How long the server's next update may take after it has accepted a value, in ms. */
const SETTLING_TIME = 5000;

/**
 * A value that the operator has entered, until the server tells what became of it. An update that comes before the
 * answer may be older than the write, so it is kept back. One that only repeats the last, such as the answer to a lock
 * of the table, is no news. The answer decides what is shown then:
 *
 *     refused                       what was there before: the server's last, kept back or not, or a value on its way
 *     accepted, no news kept back   the written value, marked as on its way until an update tells the plant's own: the
 *                                   plant may not have taken it, and the server only sends what has changed
 *     accepted, news kept back      the written value until the next update; if none comes, what was kept back
 */
export class WrittenValue {
  /** The values that the server hasn't answered yet, in the order in which they were entered. */
  private readonly unanswered: (Reading & { time: number })[] = [];
  /** What the server has accepted since its last news. */
  private accepted: Reading | null = null;
  private newsCount = 0;
  private settling: ReturnType<typeof setTimeout> | undefined;

  /**
   * @param told what the server's last update had
   * @param show told whether the reading is still on its way to the plant
   */
  constructor(
    private told: Reading,
    private readonly show: (reading: Reading, isWaiting: boolean) => void,
  ) {}

  /** Shows a value that is on its way. What this gives must hear whether the server took it. */
  write(value: PointValue): (isAccepted: boolean) => void {
    const written = { value, text: null, time: Date.now() };
    const { newsCount } = this;
    clearTimeout(this.settling);
    this.unanswered.push(written);
    this.show(written, true);
    return (isAccepted) => {
      const index = this.unanswered.indexOf(written);
      if (index < 0) return;
      // An accepted value has replaced those that were entered before it.
      if (isAccepted) this.unanswered.splice(0, index + 1);
      else this.unanswered.splice(index, 1);
      const hasNews = newsCount !== this.newsCount;
      if (isAccepted && !hasNews) this.accepted = written;
      const next = this.unanswered.at(-1);
      if (next) this.show(next, true);
      else if (isAccepted && hasNews) this.settling = setTimeout(() => this.showLast(), SETTLING_TIME);
      else this.showLast();
    };
  }

  /**
   * Whether an update has to wait. One with the written value itself can't be older than the write, nor what follows. Of two
   * writes that switch on and off again, though, "off" may also be the state before.
   */
  keepsBack(update: Reading): boolean {
    const latest = this.unanswered.at(-1);
    if (!latest || (this.unanswered.length === 1 && isSame(latest.value, update.value))) return false;
    // The mobile app asks the operator once more, which may take any time, and the plant goes on.
    if (Date.now() - latest.time > REQUEST_TIMEOUT) return false;
    if (!isDeepEqual(update.value, this.told.value)) {
      this.accepted = null;
      this.newsCount++;
    }
    this.told = update;
    return true;
  }

  /** The element is another parameter's now. An update that leaves the value out means the server's last. */
  takeBack(): void {
    this.show(this.told, false);
  }

  /** Gives the written values up: answers that are still to come change nothing more. */
  end(): void {
    clearTimeout(this.settling);
    this.unanswered.length = 0;
  }

  private showLast(): void {
    const { accepted, told } = this;
    // No update comes of a value that the plant had before.
    if (accepted && !isSame(accepted.value, told.value)) this.show(accepted, true);
    else this.show(told, false);
  }
}

/** Values come back in other types than they were sent in: times as FILETIMEs, numbers with the digits of a "real4". */
function isSame(written: PointValue, told: PointValue): boolean {
  if (written == null || told == null) return false;
  const time = DateTimeUtils.fileTimeToJsDate(told);
  if (time) return Number(written) === time.getTime() / Constants.MILLSEC_IN_SEC;
  if (String(written) === String(told)) return true;
  if (typeof written === 'string' && typeof told === 'string') return false;
  // Whole numbers keep their digits: batch 20261228 isn't batch 20261227.
  const round = Number.isInteger(Number(told)) ? Number : Math.fround;
  return round(Number(written)) === round(Number(told));
}
