/*
 * Shows an operator message as one SVG symbol, chosen from whether it can be confirmed, has been
 * confirmed and how many signatures it needs. The template never changes; after an update the
 * element points its use element at the symbol, renews the accessible label and sets the blink
 * classes by hand. The acknowledged property also decides whether the element is subscribed to
 * blink events.
 */
import { html, type PropertyValues, unsafeCSS } from 'lit';
import { BooleanConverter } from '#primitives/components/shared/BooleanConverter.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { NotifIcon } from '#primitives/components/shared/NotifIcon.ts';
import styles from './MessageIconElement.css?inline';

const TEMPLATE = html`<svg class="messageicon" role="img"><use id="messageicon_use"></use></svg>`;

/** What each symbol says. */
const MESSAGES = {
  'message-info': 'message',
  'message-confirmable': 'message to confirm',
  'message-single-signature': 'message to confirm with one signature',
  'message-double-signature': 'message to confirm with two signatures',
  'message-confirmed': 'confirmed message',
} as const;

/**
 * The state of a message to the operator. It blinks until the message is acknowledged.
 * No page of this repository uses it.
 */
export class MessageIconElement extends NotifIcon {
  static override properties = {
    acknowledged: { converter: BooleanConverter },
    confirmed: { converter: BooleanConverter },
    confirmable: { converter: BooleanConverter },
    signatureMode: { type: Number },
  };

  static override styles = unsafeCSS(styles);

  acknowledged = false;
  confirmed = false;
  confirmable = false;
  /** How many signatures the confirmation needs, up to 2. */
  signatureMode: number | null = 0;

  constructor() {
    super(Environment.logger, Environment.localisation, Environment.svgPath);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-messageicon', MessageIconElement);
  }

  protected override render() {
    return TEMPLATE;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // The lookup stays inside this element, so several icons on one page can carry the same id
    // without changing each other's symbol.
    const use = this.querySelector('#messageicon_use');
    if (!use) return;
    this.setMessageSvg(use, this.confirmable, this.confirmed, this.signatureMode);
    // Both classes are switched with an explicit condition, so acknowledging in either blink phase
    // removes whichever one was set.
    use.classList.toggle('blinkon', !this.acknowledged && this.blink === NotifIcon.BlinkOn);
    use.classList.toggle('blinkoff', !this.acknowledged && this.blink === NotifIcon.BlinkOff);
    // This runs after each update, not just when `acknowledged` changes, so both calls have to
    // bear being repeated.
    if (this.acknowledged) this.unsubscribeBlinkEvents();
    else this.subscribeBlinkEvents();
  }

  setMessageSvg(use: Element, confirmable: boolean, confirmed: boolean, signatureMode: number | null): void {
    const symbol = chooseSymbol(confirmable, confirmed, signatureMode);
    this.setSvg(use, symbol);
    // The acknowledgement comes from the element, not from an argument. A confirmable message with
    // two signatures reads "message to confirm with two signatures, not acknowledged".
    const answer = this.acknowledged ? 'acknowledged' : 'not acknowledged';
    use.parentElement?.setAttribute('aria-label', `${MESSAGES[symbol]}, ${answer}`);
  }
}

function chooseSymbol(confirmable: boolean, confirmed: boolean, signatureMode: number | null) {
  // The order of the checks decides: a message that isn't confirmable shows as information even if
  // `confirmed` is set, and a confirmed one ignores its signature mode. Modes other than 1 and 2,
  // null included, end at the plain confirmable symbol.
  if (!confirmable) return 'message-info';
  if (confirmed) return 'message-confirmed';
  if (signatureMode === 1) return 'message-single-signature';
  return signatureMode === 2 ? 'message-double-signature' : 'message-confirmable';
}
