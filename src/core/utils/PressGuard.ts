/** Nobody sees sooner what has come under the hand, and holds it back. */
export const SIGHT_MS = 400;
/** How often the page looks where its switches stand: 2 µs for each. */
const LOOK_MS = 100;
/** The page follows the hand that scrolls sooner than this, and also goes on sooner from step to step. */
const SCROLL_STEP_MS = 150;
/** How far a hand or a finger moves between two presses at one spot, in px. */
const SPOT_SIZE = 24;
const LONG_AGO = Number.NEGATIVE_INFINITY;

/** What is known of an element that changes something as soon as it is pressed. */
interface Guarded {
  /** When it has last come where it is. */
  comeTime: number;
  /** When it has last come to do what it does. */
  changeTime: number;
  /** Where it stands on the screen, unless it lies in a closed section. */
  place?: { x: number; y: number } | undefined;
}

interface Press {
  event: MouseEvent;
  control: Element;
  /** When the control has taken the place of what was pressed there last. */
  comeTime: number;
  /** When the press could have changed the display: a slow one does so at its end. */
  endTime: number;
}

/**
 * A press counts only if what it meets has been there for 0.4 s: nobody means what they haven't seen yet. The next alarm may
 * have moved up, others may have turned the switch, or it lay under a notice or a list that has just closed.
 *
 * Elements that change something are followed all the time (`guard`). Of all others, only this is known: whether they have
 * taken the place of what was pressed there last. A key goes to what has the focus, wherever that moves, and a voice or a
 * screen reader to what has the name: for them counts only what the element does.
 */
export class PressGuard {
  private static ofPage: PressGuard | undefined;

  private readonly guarded = new Map<Element, Guarded>();
  /** Where each scrolled element has been scrolled to. */
  private readonly scrolled = new Map<Element, { x: number; y: number }>();
  /** When the operator has last scrolled, or done what may scroll. */
  private scrollTime = LONG_AGO;
  /** Where the pointer is, or a finger was last, and which guarded element is there. */
  private hand: { event: MouseEvent; guarded: Element | undefined } | undefined;
  /** The press whose click is still to come. */
  private begun: Press | undefined;
  /** The key that is down. */
  private key: KeyboardEvent | undefined;
  /** The last press of what wasn't too new there. */
  private last: Press | undefined;

  private constructor() {
    const listen = <Name extends keyof WindowEventMap>(
      name: Name,
      hear: (event: WindowEventMap[Name]) => void,
    ) => window.addEventListener(name, hear, { capture: true, passive: true });
    // The station's browser delivers no pointer events.
    listen('mousemove', (event) => this.followHand(event));
    listen('mouseup', (event) => this.followHand(event));
    listen('mousedown', (event) => {
      this.followHand(event);
      this.begun = this.begin(event);
    });
    listen('keydown', (event) => {
      if (!event.repeat) this.key = event;
    });
    const endKey = () => {
      this.key = undefined;
    };
    // The click that the key gives comes first.
    for (const name of ['keyup', 'blur'] as const) listen(name, () => setTimeout(endKey));
    window.addEventListener('click', (event) => this.onClick(event), true);
    for (const name of ['wheel', 'touchmove', 'keydown'] as const) {
      listen(name, () => {
        this.scrollTime = performance.now();
      });
    }
    listen('scroll', ({ target }) =>
      this.followScroll(target instanceof Element ? target : document.documentElement),
    );
  }

  /** Judges the page's presses from now on. */
  static start(): PressGuard {
    PressGuard.ofPage ??= new PressGuard();
    return PressGuard.ofPage;
  }

  /** Takes an element that changes something in the plant as soon as it is pressed. */
  static guard(element: HTMLElement): void {
    PressGuard.start().know(element);
  }

  /** Tells that a press of the element does something else from now on, and that the operator didn't ask for it. */
  static noteChange(element: HTMLElement): void {
    PressGuard.start().know(element).changeTime = performance.now();
  }

  private know(element: Element): Guarded {
    let known = this.guarded.get(element);
    if (!known) {
      known = { comeTime: LONG_AGO, changeTime: LONG_AGO };
      if (!this.guarded.size) setTimeout(() => this.follow(), LOOK_MS);
      this.guarded.set(element, known);
    }
    return known;
  }

  /** No event tells that something has moved on the screen. */
  private follow(): void {
    this.look();
    if (this.guarded.size) setTimeout(() => this.follow(), LOOK_MS);
  }

  private look(): void {
    for (const scrolled of this.scrolled.keys()) this.followScroll(scrolled);
    for (const [element, known] of this.guarded) {
      if (!element.isConnected) this.guarded.delete(element);
      const { x, y, width, height } = element.getBoundingClientRect();
      const { place = { x, y } } = known;
      const hasMoved = Math.abs(x - place.x) > width / 2 || Math.abs(y - place.y) > height / 2;
      if (hasMoved && width) known.comeTime = performance.now();
      if (!width) known.place = undefined;
      else if (hasMoved || !known.place) known.place = { x, y };
    }
    this.lookUnderHand();
  }

  private followHand(event: MouseEvent): void {
    const guarded = this.guardedAround(event.target);
    // Has the hand come to the element, or the element under the hand?
    if (guarded && guarded !== this.hand?.guarded) this.lookUnderHand();
    this.hand = { event, guarded };
  }

  private lookUnderHand(): void {
    const { hand } = this;
    if (!hand) return;
    const { target, clientX, clientY } = hand.event;
    const guarded = this.guardedAround(document.elementFromPoint(clientX, clientY));
    // Some buttons show only while the pointer is on what they lie in.
    const hasCome = guarded && guarded !== hand.guarded && !(target as Element).contains(guarded);
    if (hasCome) this.know(guarded).comeTime = performance.now();
    hand.guarded = guarded;
  }

  /** What the operator scrolls is expected under the hand, but the browser also scrolls when the content has changed. */
  private followScroll(scrolled: Element): void {
    const { scrollLeft: x, scrollTop: y } = scrolled;
    const before = this.scrolled.get(scrolled) ?? { x: 0, y: 0 };
    if (scrolled.isConnected) this.scrolled.set(scrolled, { x, y });
    else this.scrolled.delete(scrolled);
    const now = performance.now();
    if ((x === before.x && y === before.y) || now - this.scrollTime > SCROLL_STEP_MS) return;
    this.scrollTime = now;
    const [stepX, stepY] = [before.x - x, before.y - y];
    for (const [element, { place }] of this.guarded) {
      if (!place || !scrolled.contains(element)) continue;
      const rect = element.getBoundingClientRect();
      const [movedX, movedY] = [rect.x - place.x, rect.y - place.y];
      // When something comes above what is in view, the browser scrolls to keep that where it is.
      if (Math.hypot(movedX, movedY) <= Math.hypot(movedX - stepX, movedY - stepY)) continue;
      place.x += stepX;
      place.y += stepY;
    }
    this.hand = undefined;
    // What has no size any more was closed, not scrolled away.
    if (this.last?.control.getBoundingClientRect().width) this.last = undefined;
  }

  /** Not each press gives a click: a finger on the choice that an open list shows already only closes it. */
  private begin(event: MouseEvent): Press {
    const { target, timeStamp, clientX, clientY } = event;
    const control = this.controlAround(target as Element);
    const { last } = this;
    const isReplacement =
      last !== undefined &&
      control !== last.control &&
      Math.hypot(clientX - last.event.clientX, clientY - last.event.clientY) < SPOT_SIZE &&
      !last.control.contains(document.elementFromPoint(last.event.clientX, last.event.clientY));
    const comeTime = isReplacement ? last.endTime : LONG_AGO;
    const press = { event, control, comeTime, endTime: timeStamp };
    if (timeStamp - comeTime >= SIGHT_MS) this.last = press;
    return press;
  }

  private onClick(event: MouseEvent): void {
    const { target, detail } = event;
    if (!(target instanceof Element)) return;
    const hasPointer = detail > 0;
    const isEarly = hasPointer ? this.isEarlyPress(event, target) : this.isEarlyKey(event, target);
    if (!isEarly) return;
    event.preventDefault();
    event.stopPropagation();
  }

  private isEarlyPress(event: MouseEvent, target: Element): boolean {
    this.look();
    this.followHand(event);
    const control = this.controlAround(target);
    // A finger that stays down for long gives a click without a beginning.
    const press = this.begun?.control === control ? this.begun : this.begin(event);
    press.endTime = event.timeStamp;
    this.begun = undefined;
    const { comeTime = LONG_AGO, changeTime = LONG_AGO } = this.guarded.get(control) ?? {};
    return press.event.timeStamp - Math.max(comeTime, changeTime, press.comeTime) < SIGHT_MS;
  }

  /** Held down, a key goes on pressing what it met at first, or nothing. */
  private isEarlyKey(event: MouseEvent, target: Element): boolean {
    const { timeStamp } = this.key?.target === target ? this.key : event;
    const { changeTime = LONG_AGO } = this.guarded.get(this.controlAround(target)) ?? {};
    return timeStamp - changeTime < SIGHT_MS;
  }

  private controlAround(target: Element): Element {
    return this.guardedAround(target) ?? target.closest('a, button, label') ?? target;
  }

  private guardedAround(target: EventTarget | null): Element | undefined {
    for (let element = target; element instanceof Element; element = element.parentElement) {
      if (this.guarded.has(element)) return element;
    }
  }
}
