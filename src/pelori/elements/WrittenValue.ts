import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import type { PointValue } from './PropertyGroup.ts';

/** A value and what the server calls it. */
interface Reading {
  value: PointValue;
  text: string | null;
}

/** How long the server may take to tell the plant's value after a write, in ms: some wells are asked once a minute. */
const LONGEST_READING = 65_000;

/** How long the plant may take from one value to the next, in ms. */
const LONGEST_STEP = 5000;

/**
 * What the operator has entered, until the server tells what became of it. It is shown at once, marked as on its way. The
 * plant comes to the entered values one after another, so an update with an earlier one is kept back, and one with the
 * latest ends the mark. One that repeats the server's last value, such as the answer to a lock of the table, is no news.
 *
 * Any other value is what the plant has made of the written one, if the server has accepted that. Before, it may be older
 * than the write, and is kept back, too. If nothing more comes, the server's last value is shown again.
 */
export class WrittenValue {
  /** What the plant has still to come to, in this order. */
  private readonly entered: Reading[] = [];
  /** How many of these the server has accepted, up to the last such one. */
  private acceptedCount = 0;
  /** Since the latest entry, the server has told a value that isn't among them. */
  private hasNews = false;
  private patience: ReturnType<typeof setTimeout> | undefined;

  /**
   * @param told what the server's last update had
   * @param show told whether the reading is still on its way to the plant
   */
  constructor(
    public told: Reading,
    private readonly show: (reading: Reading, isWaiting: boolean) => void,
  ) {}

  /** Shows a value that is on its way. What this gives must hear whether the server took it; null if nobody knows. */
  write(value: PointValue): (isAccepted: boolean | null) => void {
    const { entered } = this;
    const written = { value, text: null };
    entered.push(written);
    this.hasNews = false;
    this.wait(LONGEST_READING);
    this.showLatest();
    return (isAccepted) => {
      const index = entered.indexOf(written);
      if (index < 0) return;
      // After so long a silence, the plant may have passed what was entered before, too.
      this.remove(isAccepted === null ? 0 : index, index + 1);
      if (isAccepted) {
        // Whoever confirms an earlier entry last, in the mobile app, has the plant end there.
        const place = Math.max(index, this.acceptedCount);
        entered.splice(place, 0, written);
        this.acceptedCount = place + 1;
      }
      // What has come before the answer may be all that comes.
      this.wait(this.isLatestAccepted && this.hasNews ? LONGEST_STEP : LONGEST_READING);
      this.showLatest();
    };
  }

  /** Whether an update has to wait. */
  keepsBack(update: Reading): boolean {
    const { entered, told } = this;
    this.told = update;
    if (!isDeepEqual(told.value, update.value)) {
      const reached = entered.findIndex(({ value }) => isSame(value, update));
      if (reached < 0) this.hasNews = true;
      this.remove(0, reached < 0 ? this.acceptedCount : reached + 1);
      if (entered.length) this.showLatest();
    }
    return entered.length > 0;
  }

  /** Shows the server's last value again. */
  takeBack(): void {
    this.end();
    this.show(this.told, false);
  }

  /** Gives the written values up: answers that are still to come change nothing more. */
  end(): void {
    clearTimeout(this.patience);
    this.entered.length = 0;
    this.acceptedCount = 0;
  }

  private get isLatestAccepted(): boolean {
    return this.acceptedCount === this.entered.length;
  }

  private remove(start: number, end: number): void {
    this.entered.splice(start, end - start);
    this.acceptedCount -= Math.max(0, Math.min(end, this.acceptedCount) - start);
  }

  private showLatest(): void {
    const { told } = this;
    const latest = this.entered.at(-1);
    if (!latest) this.takeBack();
    else if (this.isLatestAccepted && isSame(latest.value, told)) {
      this.show(told, false);
      // The plant may be there for good, or pass once more through what was entered before.
      this.wait(LONGEST_STEP);
    } else this.show(latest, true);
  }

  private wait(time: number): void {
    clearTimeout(this.patience);
    this.patience = setTimeout(() => this.takeBack(), time);
  }
}

/** Values come back in other types than they were sent in: times as FILETIMEs, numbers with the digits of a "real4". */
function isSame(written: PointValue, { value: told, text }: Reading): boolean {
  if (written == null || told == null) return false;
  const time = DateTimeUtils.fileTimeToJsDate(told);
  if (time) return Number(written) === time.getTime() / Constants.MILLSEC_IN_SEC;
  // A state can be entered by its name.
  if (String(written) === String(told) || written === text) return true;
  if (typeof written === 'string' && typeof told === 'string') return false;
  // Whole numbers keep their digits: batch 20261228 isn't batch 20261227.
  const round = Number.isInteger(Number(told)) ? Number : Math.fround;
  return round(Number(written)) === round(Number(told));
}
