import { html, type PropertyValues, unsafeCSS } from 'lit';
import { BooleanConverter } from '#primitives/components/shared/BooleanConverter.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { EditableMixin } from '#primitives/components/shared/EditableMixin.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { QualityMixin } from '#primitives/components/shared/QualityMixin.ts';
import { ValueStatusMixin } from '#primitives/components/shared/ValueStatusMixin.ts';
import { valueStyles } from '#primitives/components/shared/valueStyles.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';
import styles from './CheckboxElement.css?inline';

const TAG = 'zk-checkbox';
const TEMPLATE = html`<label><input type="checkbox" /><span></span></label>`;

/** A switch that shows a flag, or that there is none to read, and lets the operator flip it while it may be written. */
export class CheckboxElement extends QualityMixin(ValueStatusMixin(EditableMixin(Primitive))) {
  static override properties = {
    value: { converter: BooleanConverter },
    indeterminate: { converter: BooleanConverter },
  };
  static override styles = [valueStyles, unsafeCSS(styles)];

  value = false;
  /** There is no value that could be read as a flag. */
  indeterminate = false;
  inputEventsSubscribed = false;

  private input: HTMLInputElement | null = null;

  constructor() {
    super(Environment.logger);
  }

  static register(): void {
    CustomElement.registerCustomElement(TAG, CheckboxElement);
  }

  static registerwithQuality(): void {
    CheckboxElement.register();
  }

  /** Whatever the host writes is shown, also the old value in answer to a flip that was refused. */
  protected override onAttributeWritten(): void {
    this.requestUpdate();
  }

  override dispose(): void {
    this.unsubscribeInputEvents();
  }

  override onEditableChanged(): void {
    if (this.editable) this.subscribeInputEvents();
    else this.unsubscribeInputEvents();
  }

  subscribeInputEvents(): void {
    if (this.inputEventsSubscribed || !this.input) return;
    this.input.addEventListener('change', this);
    this.inputEventsSubscribed = true;
  }

  unsubscribeInputEvents(): void {
    if (!this.inputEventsSubscribed) return;
    this.input?.removeEventListener('change', this);
    this.inputEventsSubscribed = false;
  }

  /** Hears the input's own "change". */
  handleEvent(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    const detail: ValueChangeDetail = { inputValue: this.input?.checked ? 1 : 0 };
    this.fireEvent('change', detail);
  }

  protected override render() {
    return TEMPLATE;
  }

  protected override firstUpdated(): void {
    this.input = this.querySelector('input');
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    if (!this.input) return;
    this.input.checked = this.value;
    this.input.indeterminate = this.indeterminate;
    if (this.editable) this.input.removeAttribute('disabled');
    else this.input.setAttribute('disabled', 'disabled');
  }
}
