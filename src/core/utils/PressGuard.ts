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
  guarded: Element | undefined;
  isRefused: boolean;
}

/**
 * Keeps a press from what came under the pointer too late for the operator to mean it:
 *
 *     others have changed what a press there      the first press does nothing, but the next one counts: in a flood of
 *     does, up to half a second before it         changes, the right moment would never come
 *     they do so between its start and its end    a press does nothing
 *     the second half of a double click           does nothing, unless it does what the first half has done
 *
 * Keys always count: they go to what has the focus, wherever that moves.
 */
export class PressGuard {
  private static ofPage: PressGuard | undefined;

  private readonly places = new Set<string>();
  /** When a press of each guarded element has last come to do something else. */
  private readonly changeTimes = new WeakMap<Element, number>();
  private last: Press | undefined;
  /** When the button or finger went down whose click is still to come. */
  private startTime: number | undefined;
  /** Where the pointer was moved, and what lies under it there. */
  private pointer: Pick<MouseEvent, 'target' | 'clientX' | 'clientY'> = {
    target: null,
    clientX: 0,
    clientY: 0,
  };
  private readonly layout = new ResizeObserver(() => this.noteMovedPlace());

  private constructor() {
    const options = { capture: true, passive: true };
    window.addEventListener('click', (event) => this.onClick(event), true);
    const start = ({ timeStamp }: Event) => {
      this.startTime = timeStamp;
    };
    window.addEventListener('pointerdown', start, options);
    const follow = (event: MouseEvent) => {
      this.pointer = event;
    };
    window.addEventListener('mousemove', follow, options);
    // What the operator scrolls under the pointer doesn't come by itself.
    window.addEventListener('scroll', () => this.lookUnderPointer(), options);
  }

  /** Keeps a double click from beginning in one of the elements that the selector finds and ending in another. */
  static watch(places: string): void {
    PressGuard.page.places.add(places);
  }

  /** Takes an element that changes something in the plant as soon as it is pressed. */
  static guard(element: Element): void {
    const { page } = PressGuard;
    if (page.changeTimes.has(element)) return;
    page.changeTimes.set(element, Number.NEGATIVE_INFINITY);
    // Whatever moves the element changes the size of something around it.
    for (let area = element.parentElement; area; area = area.parentElement) page.layout.observe(area);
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
    const { last, startTime = event.timeStamp } = this;
    this.startTime = undefined;
    const place = this.placeOf(event.target);
    const guarded = this.guardedAround(event.target);
    const changeTime = (guarded && this.changeTimes.get(guarded)) ?? Number.NEGATIVE_INFINITY;
    const pause = last ? event.timeStamp - last.event.timeStamp : Number.POSITIVE_INFINITY;
    const isAtSameSpot = last !== undefined && distanceBetween(last.event, event) < SPOT_SIZE;

    const isSecondHalf = isAtSameSpot && pause < DOUBLE_CLICK_MS;
    const isRepeated = last?.isRefused && pause < INSISTENCE_MS && (isAtSameSpot || guarded === last.guarded);
    const isRefused = isSecondHalf
      ? last.isRefused ||
        place !== last.place ||
        guarded !== last.guarded ||
        changeTime > last.event.timeStamp
      : changeTime > startTime || (!isRepeated && startTime - changeTime < REACTION_MS);
    if (isRefused) {
      event.preventDefault();
      event.stopPropagation();
    }
    // Quick presses are measured by the first that was refused, so that they can't go on being refused.
    if (!isSecondHalf || !last.isRefused) this.last = { event, place, guarded, isRefused };
  }

  private lookUnderPointer(): void {
    const { clientX, clientY } = this.pointer;
    this.pointer = { target: document.elementFromPoint(clientX, clientY), clientX, clientY };
  }

  /** A list that becomes longer or shorter moves all that stands below it. */
  private noteMovedPlace(): void {
    const before = this.pointer.target;
    this.lookUnderPointer();
    const found = this.pointer.target;
    if (!(before instanceof Element && found instanceof Element) || !before.isConnected) return;
    const here = this.placeOf(found) ?? this.guardedAround(found);
    // On the empty space around it, the operator has aimed at nothing else.
    if (!here || here.contains(before) || before.contains(here)) return;
    for (const element of [here, ...here.querySelectorAll('*')]) {
      if (this.changeTimes.has(element)) this.changeTimes.set(element, performance.now());
    }
  }

  private placeOf(element: Element): Element | null {
    return element.closest(`:is(${[...this.places]})`);
  }

  private guardedAround(target: Element): Element | undefined {
    for (let element: Element | null = target; element; element = element.parentElement) {
      if (this.changeTimes.has(element)) return element;
    }
  }
}

function distanceBetween(one: MouseEvent, other: MouseEvent): number {
  return Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY);
}
