import { PressGuard } from '#core/utils/PressGuard.ts';
import { ActionCardViewModel } from './ActionCardViewModel.ts';
import type { CardViewModel } from './CardViewModel.ts';

/** By its class, since a page's own template may use any element. */
const CARD = '.notificationlist-notification-item-card';

/** The cards under the operator's hands: they come, go and move, but neither the focus nor a press may go astray. */
export class ShownCards {
  /** What each button does. */
  private readonly deeds = new WeakMap<Element, string>();

  constructor(private readonly list: HTMLElement) {}

  /**
   * Gives the focus back after cards have changed: a moved card has lost it, the next card takes it from one that is gone.
   * From a button that has done its work it goes to the card, not to the next button: the operator may press again.
   */
  rememberFocus(): () => void {
    const focused = document.activeElement;
    const card = focused?.closest<HTMLElement>(CARD);
    if (!(focused instanceof HTMLElement) || !card || !this.list.contains(card)) return () => {};
    const place = [...this.elements()].indexOf(card);
    return () => {
      const cards = this.elements();
      const next = cards[Math.min(place, cards.length - 1)];
      const target = !card.isConnected ? next : focused.matches(':disabled') ? card : focused;
      if (target !== document.activeElement) target?.focus({ preventScroll: true });
    };
  }

  guardButtons(cards: readonly CardViewModel[]): void {
    const elements = this.elements();
    cards.forEach((card, place) => {
      if (!(card instanceof ActionCardViewModel)) return;
      for (const [selector, deed] of Object.entries(card.deeds)) {
        const button = elements[place]?.querySelector<HTMLElement>(selector);
        if (!button) continue;
        PressGuard.guard(button);
        if (this.deeds.get(button) !== deed) PressGuard.noteChange(button);
        this.deeds.set(button, deed);
      }
    });
  }

  private elements(): NodeListOf<HTMLElement> {
    return this.list.querySelectorAll(CARD);
  }
}
