/** What it takes to see that something has changed, and to hold the hand back. */
const REACTION_MS = 500;
/** Longer than a double click takes, shorter than the pace of two presses that are both meant. */
const DOUBLE_CLICK_MS = 350;
/** Whoever presses again within this time has seen that nothing happened. */
const INSISTENCE_MS = 3000;
/** How far a hand moves between two presses at one spot, in px. */
const SPOT_SIZE = 10;

interface Press {
  event: MouseEvent;
  place: Element | null;
  changed: Element | undefined;
  isRefused: boolean;
}

/**
 * Keeps a press from what came under the pointer too late for the operator to mean it:
 *
 *     half a second after others have changed     a first press does nothing, but the next one counts: in a flood of
 *     what a press there does                     changes, the right moment would never come
 *     the second half of a double click           does nothing, unless it does what the first half has done
 *
 * Keys always count: they go to what has the focus, wherever that moves.
 */
export class PressGuard {
  private static ofPage: PressGuard | undefined;

  private readonly places = new Set<string>();
  private readonly changeTimes = new WeakMap<Element, number>();
  private last: Press | undefined;

  private constructor() {
    window.addEventListener('click', (event) => this.onClick(event), true);
  }

  /** Keeps a double click from beginning in one of the elements that the selector finds and ending in another. */
  static watch(places: string): void {
    PressGuard.page.places.add(places);
  }

  /** Tells that a press of the element does something else from now on, and that the operator didn't ask for it. */
  static noteChange(element: Element): void {
    PressGuard.page.changeTimes.set(element, performance.now());
  }

  private static get page(): PressGuard {
    PressGuard.ofPage ??= new PressGuard();
    return PressGuard.ofPage;
  }

  private onClick(event: MouseEvent): void {
    const isByKeyboard = event.detail === 0;
    if (isByKeyboard || !(event.target instanceof Element)) return;
    const { last } = this;
    const place = event.target.closest(`:is(${[...this.places]})`);
    const changed = this.findChanged(event.target);
    const changeTime = (changed && this.changeTimes.get(changed)) ?? Number.NEGATIVE_INFINITY;
    const pause = last ? event.timeStamp - last.event.timeStamp : Number.POSITIVE_INFINITY;
    const isAtSameSpot = last !== undefined && distanceBetween(last.event, event) < SPOT_SIZE;

    const isSecondHalf = isAtSameSpot && pause < DOUBLE_CLICK_MS;
    const isRepeated = last?.isRefused && pause < INSISTENCE_MS && (isAtSameSpot || changed === last.changed);
    const isRefused = isSecondHalf
      ? last.isRefused || place !== last.place || changeTime > last.event.timeStamp
      : !isRepeated && event.timeStamp - changeTime < REACTION_MS;
    if (isRefused) {
      event.preventDefault();
      event.stopPropagation();
    }
    // Quick presses are measured by the first that was refused, so that they can't go on being refused.
    if (!isSecondHalf || !last.isRefused) this.last = { event, place, changed, isRefused };
  }

  private findChanged(target: Element): Element | undefined {
    for (let element: Element | null = target; element; element = element.parentElement) {
      if (this.changeTimes.has(element)) return element;
    }
  }
}

function distanceBetween(one: MouseEvent, other: MouseEvent): number {
  return Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY);
}
