import { REQUEST_TIMEOUT } from '#pelori/data/ServerDataProxy.ts';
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
 * answer may be older than the write, so it is kept back. The answer decides what is shown then:
 *
 *     refused                       the last thing that the server has said, kept back or not
 *     accepted, nothing kept back   the written value, which now is the server's
 *     accepted, something is        the written value until the next update; if none comes, what was kept back
 */
export class WrittenValue {
  /** The values that the server hasn't answered yet, in the order in which they were entered. */
  private readonly unanswered: (Reading & { time: number })[] = [];
  private updateCount = 0;
  private settling: ReturnType<typeof setTimeout> | undefined;

  /**
   * @param confirmed what the server has said last
   * @param show told whether the server has still to confirm the reading
   */
  constructor(
    private confirmed: Reading,
    private readonly show: (reading: Reading, isWaiting: boolean) => void,
  ) {}

  /** Shows a value that is on its way. What this gives must hear whether the server took it. */
  write(value: PointValue): (isAccepted: boolean) => void {
    const written = { value, text: null, time: Date.now() };
    const { updateCount } = this;
    clearTimeout(this.settling);
    this.unanswered.push(written);
    this.show(written, true);
    return (isAccepted) => {
      const index = this.unanswered.indexOf(written);
      if (index < 0) return;
      // An accepted value has replaced those that were entered before it.
      if (isAccepted) this.unanswered.splice(0, index + 1);
      else this.unanswered.splice(index, 1);
      const isConfirmed = isAccepted && updateCount === this.updateCount;
      if (isConfirmed) this.confirmed = written;
      const next = this.unanswered.at(-1);
      if (next) this.show(next, true);
      else if (isConfirmed || !isAccepted) this.show(this.confirmed, false);
      else this.settling = setTimeout(() => this.show(this.confirmed, false), SETTLING_TIME);
    };
  }

  /** Whether an update has to wait. One with the written value itself can't be older than the write, nor what follows. */
  keepsBack(update: Reading): boolean {
    const latest = this.unanswered.at(-1);
    if (!latest || isSame(latest.value, update.value)) return false;
    // The mobile app asks the operator once more, which may take any time, and the plant goes on.
    if (Date.now() - latest.time > REQUEST_TIMEOUT) return false;
    this.confirmed = update;
    this.updateCount++;
    return true;
  }

  /** The element is another parameter's now. An update that leaves the value out means the server's last. */
  takeBack(): void {
    this.show(this.confirmed, false);
  }

  /** Gives the written values up: answers that are still to come change nothing more. */
  end(): void {
    clearTimeout(this.settling);
    this.unanswered.length = 0;
  }
}

/** Values come back in other types than they were sent in, and numbers with the digits of a "real4". */
function isSame(one: PointValue, other: PointValue): boolean {
  if (one == null || other == null) return false;
  return String(one) === String(other) || Math.fround(Number(one)) === Math.fround(Number(other));
}
