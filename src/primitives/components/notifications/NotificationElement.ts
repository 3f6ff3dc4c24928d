import { html, nothing, unsafeCSS } from 'lit';
import { BooleanConverter } from '#primitives/components/shared/BooleanConverter.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { type NotificationAction, NotificationType } from '#primitives/interfaces/INotification.ts';
import styles from './NotificationElement.css?inline';

/**
 * One message with its severity and what can be done about it. "closed" and "action" tell what its reader chose; the
 * element stays until its host removes it.
 */
export class NotificationElement extends Primitive {
  static override properties = {
    title: { type: String },
    description: { type: String },
    type: { type: String },
    isclosable: { converter: BooleanConverter },
    actions: { type: Object },
  };

  static override styles = unsafeCSS(styles);

  readonly defaultNotificationType = NotificationType.information;

  override title = '';
  description: string | null = '';
  type: string | null = this.defaultNotificationType;
  isclosable = false;
  actions: NotificationAction[] | null = [];

  constructor() {
    super(Environment.logger);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-notification', NotificationElement);
  }

  getTypeClassName(): string {
    return Object.hasOwn(NotificationType, this.type ?? '') ? `${this.type}` : '';
  }

  getActionsHtml() {
    if (!this.actions?.length) return nothing;
    return html`<div class="actions">${this.actions.map((action) => this.renderAction(action))}</div>`;
  }

  protected override render() {
    // Read out when the message appears; a countdown in it must not be read out every second.
    return html`<div class="notification ${this.getTypeClassName()}">
      <div class="title">
        <span class="title-text">${this.title}</span>
        ${
          this.isclosable
            ? html`<button type="button" class="close-icon" aria-label="Close" @click=${() => this.fireEvent('closed')}></button>`
            : nothing
        }
      </div>
      <div class="description" aria-live="off">${this.description}</div>
      ${this.getActionsHtml()}
    </div>`;
  }

  private renderAction({ name, title, url }: NotificationAction) {
    if (!url) {
      return html`<button type="button" class="action" @click=${() => this.fireEvent('action', name)}>${title}</button>`;
    }
    return isSafeTarget(url)
      ? html`<a class="action" href=${url} target="_blank" rel="noopener">${title}</a>`
      : html`<span class="action">${title}</span>`;
  }
}

/** Whether an address opens a page, a mail or a call; those of other schemes could run as scripts of this page. */
function isSafeTarget(url: string): boolean {
  if (!URL.canParse(url, document.baseURI)) return false;
  const { protocol } = new URL(url, document.baseURI);
  // A page that an app opened from its files may lead to others of them.
  return protocol === new URL(document.baseURI).protocol || /^(https?|mailto|tel):$/.test(protocol);
}
