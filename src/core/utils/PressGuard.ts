/** What it takes to see that something has changed, and to hold the hand back. */
const REACTION_MS = 500;
/** Longer than a double click takes, shorter than the pace of two presses that are both meant. */
const DOUBLE_CLICK_MS = 350;
/** Whoever presses again within this time has seen that nothing happened. */
const INSISTENCE_MS = 3000;
/** How far a hand or a finger moves between two presses at one spot, in px. */
const SPOT_SIZE = 24;

interface Press {
  event: MouseEvent;
  place: Element | null;
  guarded: HTMLElement | undefined;
  isRefused: boolean;
}

/** What is known of an element that changes something as soon as it is pressed. */
interface Guarded {
  appearTime: number;
  /** When a press has last come to do something else. */
  changeTime: number;
  /** When it has last been moved, and where it stands since, whatever the operator scrolls. */
  moveTime: number;
  position?: { left: number; top: number };
}

const LONG_AGO = Number.NEGATIVE_INFINITY;
const LONG_KNOWN: Guarded = { appearTime: LONG_AGO, changeTime: LONG_AGO, moveTime: LONG_AGO };

/**
 * Keeps a press from what came under the hand too late for the operator to mean it:
 *
 *     up to half a second before, others have     the first press does nothing, but the next one counts: in a flood of
 *     changed what a press does, or something     changes, the right moment would never come
 *     else has moved there, or has replaced
 *     what was pressed there last
 *     others change it while it is pressed        the press does nothing
 *     the second half of a double click           does nothing, unless it does what the first half has done
 *
 * Keys always count: they go to what has the focus, wherever that moves.
 */
export class PressGuard {
  private static ofPage: PressGuard | undefined;

  private readonly places = new Set<string>();
  private readonly guarded = new Map<HTMLElement, Guarded>();
  private last: Press | undefined;
  /** When the mouse went down whose click is still to come. A finger that stays down for long gives none. */
  private startTime: number | undefined;
  private readonly layout = new ResizeObserver(() => this.findMoved());

  private constructor() {
    window.addEventListener('click', (event) => this.onClick(event), true);
    const start = ({ timeStamp }: Event) => {
      this.startTime = timeStamp;
    };
    // The station's browser delivers no pointer events.
    window.addEventListener('mousedown', start, { capture: true, passive: true });
  }

  /** Keeps a double click from beginning in one of the elements that the selector finds and ending in another. */
  static watch(places: string): void {
    PressGuard.page.places.add(places);
  }

  /** Takes an element that changes something in the plant as soon as it is pressed. */
  static guard(element: HTMLElement): void {
    PressGuard.page.know(element);
  }

  /** Tells that a press of the element does something else from now on, and that the operator didn't ask for it. */
  static noteChange(element: HTMLElement): void {
    PressGuard.page.know(element).changeTime = performance.now();
  }

  private static get page(): PressGuard {
    PressGuard.ofPage ??= new PressGuard();
    return PressGuard.ofPage;
  }

  private know(element: HTMLElement): Guarded {
    let known = this.guarded.get(element);
    if (!known) {
      known = { ...LONG_KNOWN, appearTime: performance.now() };
      this.guarded.set(element, known);
      // Whatever moves the element changes the size of something around it.
      for (let area = element.parentElement; area; area = area.parentElement) this.layout.observe(area);
    }
    return known;
  }

  private onClick(event: MouseEvent): void {
    const isByKeyboard = event.detail === 0;
    if (isByKeyboard || !(event.target instanceof Element)) return;
    const { last, startTime = event.timeStamp } = this;
    this.startTime = undefined;
    const place = event.target.closest(`:is(${[...this.places]})`);
    const guarded = this.guardedAround(event.target);
    const { appearTime, changeTime, moveTime } = (guarded && this.guarded.get(guarded)) ?? LONG_KNOWN;
    const pause = last ? event.timeStamp - last.event.timeStamp : Number.POSITIVE_INFINITY;
    const isAtSameSpot = last !== undefined && distanceBetween(last.event, event) < SPOT_SIZE;

    // Who presses again means what was there before.
    const isReplaced = isAtSameSpot && Math.max(appearTime, moveTime) > last.event.timeStamp;
    const isSurprise = [changeTime, moveTime, isReplaced ? appearTime : LONG_AGO].some(
      (time) => time <= startTime && startTime - time < REACTION_MS,
    );
    const isSecondHalf = isAtSameSpot && pause < DOUBLE_CLICK_MS;
    const isRepeated = last?.isRefused && pause < INSISTENCE_MS && (isAtSameSpot || guarded === last.guarded);
    const isRefused = isSecondHalf
      ? last.isRefused || place !== last.place || isReplaced || changeTime > last.event.timeStamp
      : changeTime > startTime || (isSurprise && !isRepeated);
    if (isRefused) {
      event.preventDefault();
      event.stopPropagation();
    }
    // Quick presses are measured by the first that was refused, so that they can't go on being refused.
    if (!isSecondHalf || !last.isRefused) this.last = { event, place, guarded, isRefused };
  }

  /** A list that becomes longer or shorter moves all that stands below it. */
  private findMoved(): void {
    for (const [element, known] of this.guarded) {
      if (!element.isConnected) {
        this.guarded.delete(element);
        continue;
      }
      // In a closed section it has no position; it comes back to where it was.
      if (!element.offsetParent) continue;
      const position = positionOf(element);
      known.position ??= position;
      const isNear =
        Math.abs(position.left - known.position.left) <= element.offsetWidth / 2 &&
        Math.abs(position.top - known.position.top) <= element.offsetHeight / 2;
      if (isNear) continue;
      known.moveTime = performance.now();
      known.position = position;
    }
  }

  private guardedAround(target: Element): HTMLElement | undefined {
    for (let element: Element | null = target; element; element = element.parentElement) {
      if (element instanceof HTMLElement && this.guarded.has(element)) return element;
    }
  }
}

/** Unlike its rectangle, this stays the same when the operator scrolls. */
function positionOf(element: HTMLElement): { left: number; top: number } {
  let [left, top] = [0, 0];
  for (let area: Element | null = element; area instanceof HTMLElement; area = area.offsetParent) {
    left += area.offsetLeft;
    top += area.offsetTop;
  }
  return { left, top };
}

function distanceBetween(one: MouseEvent, other: MouseEvent): number {
  return Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY);
}
