/** What it takes to see that something has changed, and to hold the hand back. */
const REACTION_MS = 500;
/** How often the page looks where its switches stand: 3 µs for each. */
const LOOK_MS = 100;
/** Longer than a double click takes, shorter than the pace of two presses that are both meant. */
const DOUBLE_CLICK_MS = 350;
/** Whoever presses again within this time has seen that nothing happened. */
const INSISTENCE_MS = 10_000;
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
}

/** When the button of the mouse went down, and whether what it met had just come there. */
interface Start {
  time: number;
  hasMoved: boolean;
}

const LONG_AGO = Number.NEGATIVE_INFINITY;
const LONG_KNOWN: Guarded = { appearTime: LONG_AGO, changeTime: LONG_AGO };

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
  /** Where the guarded elements stood on the screen in the last half second, the oldest look first. */
  private looks: WeakMap<Element, DOMRect>[] = [];
  /** Of what was scrolled, at that time. */
  private readonly scrollHeights = new WeakMap<Element, number>();
  private last: Press | undefined;
  /** Of the click that is still to come. A finger that stays down for long gives none. */
  private start: Start | undefined;

  private constructor() {
    window.addEventListener('click', (event) => this.onClick(event), true);
    const begin = (event: MouseEvent) => {
      this.start = this.startOf(event);
    };
    // The station's browser delivers no pointer events.
    window.addEventListener('mousedown', begin, { capture: true, passive: true });
    window.addEventListener('scroll', (event) => this.onScroll(event), { capture: true, passive: true });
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
      if (!this.guarded.size) setTimeout(() => this.look(), LOOK_MS);
      this.guarded.set(element, known);
    }
    return known;
  }

  /** No event tells that something has moved on the screen. */
  private look(): void {
    const look = new WeakMap<Element, DOMRect>();
    for (const element of this.guarded.keys()) {
      if (element.isConnected) look.set(element, element.getBoundingClientRect());
      else this.guarded.delete(element);
    }
    this.looks = [...this.looks, look].slice(-REACTION_MS / LOOK_MS);
    if (this.guarded.size) setTimeout(() => this.look(), LOOK_MS);
  }

  /** What the operator scrolls is expected under the hand, but the browser also scrolls what has lost its end. */
  private onScroll({ target }: Event): void {
    const scrolled = target instanceof Element ? target : document.documentElement;
    const { scrollHeight } = scrolled;
    const isShorter = scrollHeight < (this.scrollHeights.get(scrolled) ?? 0);
    this.scrollHeights.set(scrolled, scrollHeight);
    if (!isShorter) this.looks = [];
  }

  private startOf({ target, timeStamp: time }: MouseEvent): Start {
    const guarded = this.guardedAround(target);
    if (!guarded) return { time, hasMoved: false };
    const { left, top, width, height } = guarded.getBoundingClientRect();
    // In a closed section it had no width.
    const before = this.looks.map((look) => look.get(guarded)).find((place) => place?.width);
    const hasMoved =
      before !== undefined &&
      (Math.abs(left - before.left) > width / 2 || Math.abs(top - before.top) > height / 2);
    return { time, hasMoved };
  }

  private onClick(event: MouseEvent): void {
    const isByKeyboard = event.detail === 0;
    if (isByKeyboard || !(event.target instanceof Element)) return;
    const { last, start = this.startOf(event) } = this;
    this.start = undefined;
    const place = event.target.closest(`:is(${[...this.places]})`);
    const guarded = this.guardedAround(event.target);
    const { appearTime, changeTime } = (guarded && this.guarded.get(guarded)) ?? LONG_KNOWN;
    const pause = last ? event.timeStamp - last.event.timeStamp : Number.POSITIVE_INFINITY;
    const isAtSameSpot = last !== undefined && distanceBetween(last.event, event) < SPOT_SIZE;

    // Who presses again means what was there before.
    const isReplaced = isAtSameSpot && appearTime > last.event.timeStamp;
    const surpriseTime = isReplaced ? Math.max(appearTime, changeTime) : changeTime;
    const isSurprise = start.hasMoved || start.time - surpriseTime < REACTION_MS;
    const isSecondHalf = isAtSameSpot && pause < DOUBLE_CLICK_MS;
    const isRepeated = last?.isRefused && pause < INSISTENCE_MS && (isAtSameSpot || guarded === last.guarded);
    const isRefused = isSecondHalf
      ? last.isRefused ||
        place !== last.place ||
        start.hasMoved ||
        isReplaced ||
        changeTime > last.event.timeStamp
      : changeTime > start.time || (isSurprise && !isRepeated);
    if (isRefused) {
      event.preventDefault();
      event.stopPropagation();
    }
    // Quick presses are measured by the first that was refused, so that they can't go on being refused.
    if (!isSecondHalf || !last.isRefused) this.last = { event, place, guarded, isRefused };
  }

  private guardedAround(target: EventTarget | null): HTMLElement | undefined {
    for (let element = target; element instanceof Element; element = element.parentElement) {
      if (element instanceof HTMLElement && this.guarded.has(element)) return element;
    }
  }
}

function distanceBetween(one: MouseEvent, other: MouseEvent): number {
  return Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY);
}
