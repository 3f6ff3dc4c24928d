import { DateTimeUtils } from '#core/utils/DateTimeUtils.ts';
import { Constants } from '#pelori/page/Constants.ts';
import { isDeepEqual } from '#pelori/page/isDeepEqual.ts';
import type { PointValue } from './PropertyGroup.ts';

/** A value and what the server calls it. */
interface Reading {
  value: PointValue;
  text: string | null;
}

interface Entry extends Reading {
  isAccepted: boolean;
  /** Since it was entered, something has told that the plant may end elsewhere. */
  isInDoubt: boolean;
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
 * Any other value is what the plant has made of the earliest one, if the server has accepted that. Before, it may be older
 * than the write, and is kept back, too. If nothing more comes, the server's last value is shown again.
 */
export class WrittenValue {
  /** What the plant has still to come to, in this order. */
  private readonly entered: Entry[] = [];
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
    const written = { value, text: null, isAccepted: false, isInDoubt: false };
    entered.push(written);
    this.showLatest();
    this.wait();
    return (isAccepted) => {
      const index = entered.indexOf(written);
      if (index < 0) return;
      if (isAccepted) {
        written.isAccepted = true;
        // In the mobile app, answers and perhaps the entries themselves have overtaken each other.
        if (index < this.acceptedCount - 1) this.doubtAll();
      } else if (isAccepted === null) {
        // After so long a silence, the plant may have passed what was entered before, too.
        entered.splice(0, index + 1);
      } else {
        entered.splice(index, 1);
      }
      this.showLatest();
      this.wait();
    };
  }

  /** Whether an update has to wait. */
  keepsBack(update: Reading): boolean {
    const { entered, told } = this;
    this.told = update;
    if (!isDeepEqual(told.value, update.value)) {
      const reached = entered.findIndex(({ value }) => isSame(value, update));
      if (reached < 0) this.doubtAll();
      const passed = entered.splice(0, reached < 0 ? Math.min(1, this.acceptedCount) : reached + 1);
      if (entered.length) this.showLatest();
      if (passed.length) this.wait();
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

  /** Up to the last accepted one: those before it are about to be. */
  private get acceptedCount(): number {
    return this.entered.findLastIndex(({ isAccepted }) => isAccepted) + 1;
  }

  private doubtAll(): void {
    for (const entry of this.entered) entry.isInDoubt = true;
  }

  private showLatest(): void {
    const { told } = this;
    const latest = this.entered.at(-1);
    if (!latest) this.takeBack();
    else if (latest.isAccepted && isSame(latest.value, told)) {
      this.show(told, false);
      // The plant may be there for good, or pass once more through what was entered before.
      latest.isInDoubt = true;
    } else this.show(latest, true);
  }

  /** Gives the plant its time anew, for the next step. */
  private wait(): void {
    clearTimeout(this.patience);
    const latest = this.entered.at(-1);
    if (!latest) return;
    // What has come before the answer may be all that comes.
    const time = latest.isAccepted && latest.isInDoubt ? LONGEST_STEP : LONGEST_READING;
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
  const number = Number(told);
  // Only a "real4" has lost digits: batch 20261228 isn't batch 20261227, nor are 1234567.88 litres 1234567.89.
  const round = !Number.isInteger(number) && Math.fround(number) === number ? Math.fround : Number;
  return round(Number(written)) === number;
}
