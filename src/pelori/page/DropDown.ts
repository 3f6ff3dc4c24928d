import ko, { type MaybeObservable } from 'knockout';
import { bus, type Topic } from './Bus.ts';
import { Constants } from './Constants.ts';
import { listenWhileBound } from './listenWhileBound.ts';

export interface DropDownConfiguration {
  /** Bus topics, separated by blanks, that tell of a choice; the name of one event when an element is the source. */
  selectionEventName?: string;
  /** The element that raises the event, or the `caller` of the messages; without one, any message counts. */
  selectionEventSource?: unknown;
  /** Keeps a long pane within the space below the trigger. */
  autoHeight?: boolean;
  enabled?: MaybeObservable<boolean>;
}

const ITEMS = ':is(a[href], button, input, select, textarea, [tabindex="0"]):not(:disabled)';
const MARGIN_PX = 8;

/**
 * A pane that its trigger opens. It closes after a choice, with a navigation, and once the operator turns to something
 * else. The trigger is a button, or holds one before its pane: the keyboard presses that.
 */
export class DropDown {
  static readonly MOUSE_OUT_DELAY = 800;

  private readonly button: HTMLElement;
  /** Ends what a pane on show listens to. */
  private showing: AbortController | null = null;
  private leaveTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly trigger: HTMLElement,
    private readonly pane: HTMLElement,
    private readonly configuration: () => DropDownConfiguration,
    private readonly activeStyleClass = 'headerTitleBlockActive',
  ) {
    this.button = (!trigger.matches('button') && trigger.querySelector('button')) || trigger;
    this.button.ariaExpanded = 'false';
    pane.style.display = 'none';
    listenWhileBound<MouseEvent>(trigger, 'click', (event) => this.onClick(event));
    ko.utils.domNodeDisposal.addDisposeCallback(trigger, () => this.hide());
  }

  private onClick(event: MouseEvent): void {
    event.stopPropagation();
    const isChoice = this.pane.contains(event.target as Node);
    if (isChoice || !ko.unwrap(this.configuration().enabled ?? true)) return;
    this.show();
    // The keyboard clicks without a pointer.
    if (event.detail === 0) this.items()[0]?.focus();
  }

  private show(): void {
    const { trigger, pane } = this;
    pane.style.display = '';
    // A site's own pane may start hidden in this way, too.
    pane.style.visibility = 'visible';
    this.place();
    pane.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    if (this.showing) return;
    this.showing = new AbortController();
    trigger.classList.add(this.activeStyleClass);
    this.button.ariaExpanded = 'true';

    const { signal } = this.showing;
    const hide = () => this.hide();
    const hideIfOutside = ({ target }: { target: EventTarget | null }) => {
      if (target instanceof Node && !trigger.contains(target) && !pane.contains(target)) hide();
    };
    // The station's browser delivers no pointer events.
    for (const press of ['mousedown', 'touchstart'] as const) {
      document.addEventListener(press, hideIfOutside, { signal, capture: true, passive: true });
    }
    document.addEventListener('focusin', hideIfOutside, { signal });
    document.addEventListener('keydown', (event) => this.onKey(event), { signal });
    for (const element of [trigger, pane]) {
      element.addEventListener('mouseenter', () => clearTimeout(this.leaveTimer), { signal });
      element.addEventListener('mouseleave', () => this.onLeave(), { signal });
    }
    this.awaitChoice(signal);
    this.listen(Constants.TOPIC_COMMAND_NAVIGATEINTERNAL, signal, hide);
    this.listen(Constants.EVENT_CONTENT_AREA_RESIZED, signal, () => this.place());
  }

  private awaitChoice(signal: AbortSignal): void {
    const { selectionEventName: name = Constants.EVENT_SELECTION_CHANGED, selectionEventSource: source } =
      this.configuration();
    if (source instanceof Element) {
      // A command keeps its click from whatever is around it.
      source.addEventListener(name, () => this.hide(), { signal, capture: true });
      return;
    }
    for (const topic of name.split(' ')) {
      this.listen(topic as Topic, signal, (message) => {
        if (!source || (message as { caller?: unknown } | undefined)?.caller === source) this.hide();
      });
    }
  }

  private listen(topic: Topic, signal: AbortSignal, listener: (message: unknown) => void): void {
    const subscription = bus.subscribe(topic, listener);
    signal.addEventListener('abort', () => subscription.dispose());
  }

  private hide(): void {
    if (!this.showing) return;
    clearTimeout(this.leaveTimer);
    this.showing.abort();
    this.showing = null;
    this.trigger.classList.remove(this.activeStyleClass);
    this.button.ariaExpanded = 'false';
    if (this.pane.contains(document.activeElement)) this.button.focus({ preventScroll: true });
    this.pane.style.display = 'none';
  }

  private onLeave(): void {
    clearTimeout(this.leaveTimer);
    this.leaveTimer = setTimeout(() => this.hide(), DropDown.MOUSE_OUT_DELAY);
  }

  private onKey(event: KeyboardEvent): void {
    if (event.key === 'Escape') this.hide();
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step || event.defaultPrevented || (event.target as Element).matches('input, select, textarea')) {
      return;
    }
    event.preventDefault();
    const items = this.items();
    const current = items.indexOf(document.activeElement as HTMLElement);
    items.at(current < 0 && step < 0 ? -1 : (current + step) % items.length)?.focus();
  }

  private items(): HTMLElement[] {
    return [...this.pane.querySelectorAll<HTMLElement>(ITEMS)].filter((item) => item.checkVisibility());
  }

  /** Puts the pane under the trigger, over its lower border, and within the window. */
  private place(): void {
    const { style } = this.pane;
    const { left, bottom } = this.trigger.getBoundingClientRect();
    const { clientWidth, clientHeight } = document.documentElement;
    const room = (clientHeight - bottom) * (this.configuration().autoHeight ? 0.8 : 1);
    // A pane in a scroll area may be longer than the window: the operator scrolls to its rest.
    style.maxHeight = this.pane.closest('.scrollArea') ? '' : `${room}px`;
    const pane = this.pane.getBoundingClientRect();
    // Where the pane's own position counts from is up to its style sheet.
    const { top: styleTop, left: styleLeft } = getComputedStyle(this.pane);
    const x = Math.max(Math.min(left, clientWidth - pane.width - MARGIN_PX), 0);
    style.top = `${Number.parseFloat(styleTop) + bottom - 1 - pane.top}px`;
    style.left = `${Number.parseFloat(styleLeft) + x - pane.left}px`;
  }
}
