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

/** How long the plant may take from one entered value to the next, in ms. */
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
  /** What the plant has still to come to. Those that the server has accepted stand first. */
  private readonly entered: (Reading & { isAccepted: boolean })[] = [];
  private patience: ReturnType<typeof setTimeout> | undefined;

  /**
   * @param told what the server's last update had
   * @param show told whether the reading is still on its way to the plant
   */
  constructor(
    public told: Reading,
    private readonly show: (reading: Reading, isWaiting: boolean) => void,
  ) {}

  /** Shows a value that is on its way. What this gives must hear whether the server took it. */
  write(value: PointValue): (isAccepted: boolean) => void {
    const { entered, told } = this;
    const written = { value, text: null, isAccepted: false };
    entered.push(written);
    this.showLatest(LONGEST_READING);
    return (isAccepted) => {
      const index = entered.indexOf(written);
      if (index < 0) return;
      if (isAccepted) for (const one of entered.slice(0, index + 1)) one.isAccepted = true;
      else entered.splice(index, 1);
      // What has come since the entry may be all that comes.
      const hasNews = !isDeepEqual(told.value, this.told.value);
      this.showLatest(hasNews ? LONGEST_STEP : LONGEST_READING);
    };
  }

  /** Whether an update has to wait. */
  keepsBack(update: Reading): boolean {
    const { entered, told } = this;
    this.told = update;
    if (!isDeepEqual(told.value, update.value)) {
      const reached = entered.findIndex(({ value }) => isSame(value, update.value));
      if (reached >= 0) entered.splice(0, reached + 1);
      else while (entered[0]?.isAccepted) entered.shift();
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
  }

  /** @param time how long it may stay without news, in ms; by default no longer than before */
  private showLatest(time?: number): void {
    const { told } = this;
    const latest = this.entered.at(-1);
    if (!latest) this.takeBack();
    else if (latest.isAccepted && isSame(latest.value, told.value)) {
      this.show(told, false);
      // The plant may be there for good, or pass once more through what was entered before.
      this.wait(LONGEST_STEP);
    } else {
      this.show(latest, true);
      if (time) this.wait(time);
    }
  }

  private wait(time: number): void {
    clearTimeout(this.patience);
    this.patience = setTimeout(() => this.takeBack(), time);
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
