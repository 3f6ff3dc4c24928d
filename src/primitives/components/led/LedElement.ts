import { html, type PropertyValues, unsafeCSS } from 'lit';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { EditableMixin } from '#primitives/components/shared/EditableMixin.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { QualityMixin } from '#primitives/components/shared/QualityMixin.ts';
import { STATUS_TEXTS } from '#primitives/components/shared/ValueStatus.ts';
import { ValueStatusMixin } from '#primitives/components/shared/ValueStatusMixin.ts';
import { valueStyles } from '#primitives/components/shared/valueStyles.ts';
import styles from './LedElement.css?inline';

const TAG = 'zk-led';
const TEMPLATE = html`<span role="img"></span>`;

/** A lamp that is lit while its value is 1. */
export class LedElement extends QualityMixin(ValueStatusMixin(EditableMixin(Primitive))) {
  static override properties = { value: { type: Number }, disabled: { type: Boolean } };
  static override styles = [valueStyles, unsafeCSS(styles)];

  value: number | null = 0;
  disabled = false;

  constructor() {
    super(Environment.logger);
  }

  static register(): void {
    CustomElement.registerCustomElement(TAG, LedElement);
  }

  static registerwithQuality(): void {
    LedElement.register();
  }

  protected override render() {
    return TEMPLATE;
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.showState('on', this.value === 1);
    const state = this.disabled ? 'Disabled' : this.value === 1 ? 'On' : 'Off';
    const facts = [state, this.valueStatus && STATUS_TEXTS[this.valueStatus]].filter(Boolean);
    this.querySelector('span')?.setAttribute('aria-label', facts.join(', '));
  }
}
