import { html, type PropertyValues, unsafeCSS } from 'lit';
import { SIGHT_MS } from '#core/utils/PressGuard.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { EditableMixin } from '#primitives/components/shared/EditableMixin.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { QualityMixin } from '#primitives/components/shared/QualityMixin.ts';
import { ValueStatusMixin } from '#primitives/components/shared/ValueStatusMixin.ts';
import { valueStyles } from '#primitives/components/shared/valueStyles.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';
import styles from './ComboboxElement.css?inline';

const TAG = 'zk-combobox';
const INPUT_EVENTS = ['change', 'keydown', 'mousedown', 'mouseup'];
const NO_VALUE = '---';
const TEMPLATE = html`<label class="selectDivParent"
  ><select></select>
  <div class="wrapper">&nbsp;</div></label
>`;

/**
 * An enumerated value as a drop-down list. Its host fills the collection of `getOptions` when it hears
 * "getOptionList", which comes at every update until it does.
 */
export class ComboboxElement extends QualityMixin(ValueStatusMixin(EditableMixin(Primitive))) {
  static override properties = { value: { type: String }, text: { type: String } };
  static override styles = [valueStyles, unsafeCSS(styles)];

  /** The value of the selected option. */
  value: string | null = '';
  /** What the server calls the value; shown while no option has it. */
  text: string | null = '';
  inputEventsSubscribed = false;

  private list: HTMLSelectElement | null = null;
  /** What the list showed when it was opened: to leave it with that is no choice, whatever the value has become since. */
  private valueBefore: string | undefined;
  /** The operator has tried to open the list when there was nothing to choose. */
  private isAwaited = false;
  /** When the list has last opened by itself. */
  private lateOpenTime = Number.NEGATIVE_INFINITY;
  /** Stands in for a value that can't be chosen. */
  private readonly placeholder = Object.assign(new Option(), { disabled: true });

  constructor() {
    super(Environment.logger);
  }

  static register(): void {
    CustomElement.registerCustomElement(TAG, ComboboxElement);
  }

  static registerwithQuality(): void {
    ComboboxElement.register();
  }

  /** Whatever the host writes is shown, also the old value in answer to a choice that was refused. */
  protected override onAttributeWritten(): void {
    this.requestUpdate();
  }

  override dispose(): void {
    this.unsubscribeInputEvents();
  }

  /** The list's own collection: what the caller changes in it changes the list. */
  getOptions(): HTMLOptionsCollection | undefined {
    return this.list?.options;
  }

  override onEditableChanged(): void {
    this.fireEvent('getOptionList');
    if (!this.list) return;
    if (this.editable) this.subscribeInputEvents();
    else this.unsubscribeInputEvents();
    const block = this.list.parentElement;
    block?.classList.toggle('selectdiv-write', this.editable);
    block?.classList.toggle('selectdiv-read-only', !this.editable);
    this.list.disabled = !this.editable;
  }

  subscribeInputEvents(): void {
    if (this.inputEventsSubscribed || !this.list) return;
    for (const name of INPUT_EVENTS) this.list.addEventListener(name, this);
    this.inputEventsSubscribed = true;
  }

  unsubscribeInputEvents(): void {
    if (!this.inputEventsSubscribed) return;
    for (const name of INPUT_EVENTS) this.list?.removeEventListener(name, this);
    this.inputEventsSubscribed = false;
  }

  /** Hears the list's own events. */
  handleEvent(event: Event): void {
    if (event.type === 'change') this.choose(event);
    else if (event.type !== 'mouseup') this.press(event as KeyboardEvent | MouseEvent);
    // The end of a press chooses, and nobody means a choice that has only just come under the hand.
    else if (event.timeStamp - this.lateOpenTime < SIGHT_MS) event.preventDefault();
  }

  private press(event: KeyboardEvent | MouseEvent): void {
    const isKey = event instanceof KeyboardEvent;
    // Held down, the key that opens the list would also choose in it.
    if (isKey && event.repeat && /^(Enter| )$/.test(event.key)) event.preventDefault();
    // In an open list they are its own affair.
    if (event.target !== this.list || event.defaultPrevented) return;
    this.isAwaited = false;
    this.valueBefore = this.list?.value;
    if (isKey ? !isOpeningKey(event) : event.button !== 0) return;
    if (!this.hasOptions) this.awaitOptions(event);
    // In a closed list a key chooses at once, and whatever is passed on the way would reach the process.
    else if (isKey && this.open()) event.preventDefault();
  }

  private choose(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    const option = this.list?.selectedOptions[0];
    const isChoice = option?.value !== this.valueBefore;
    this.valueBefore = undefined;
    if (!option || !isChoice) {
      this.requestUpdate();
      return;
    }
    // The caption as markup: whoever shows it takes it for that.
    const detail: ValueChangeDetail = { inputValue: option.value, displayValue: option.innerHTML };
    this.fireEvent('change', detail);
  }

  /** Asks for them once more. The list opens with them, since nothing may come under the hand in an open one. */
  private awaitOptions(event: Event): void {
    event.preventDefault();
    this.list?.focus();
    this.isAwaited = true;
    if (!(event as KeyboardEvent).repeat) this.requestUpdate();
  }

  /** Not every browser can open a list, nor in every frame; there a key does what it always does. */
  private open(): boolean {
    try {
      this.list?.showPicker();
      return true;
    } catch {
      return false;
    }
  }

  /** A list that leaves the page for a moment comes back closed. */
  close(): void {
    this.list?.parentElement?.prepend(this.list);
  }

  updateValueElement(): void {
    this.setSelectedValue(this.list);
    if (!this.isAwaited || !this.hasOptions) return;
    this.isAwaited = false;
    this.valueBefore = this.list?.value;
    if (this.list === document.activeElement && this.open()) this.lateOpenTime = performance.now();
  }

  setSelectedValue(list: HTMLSelectElement | null): void {
    if (!list) return;
    const isWrong = this.valueStatus === 'configerr';
    if (this.value === null && !isWrong) return;
    this.placeholder.remove();
    // With a wrong configuration, any option would look like the value.
    list.value = isWrong ? '' : (this.value ?? '');
    const text = isWrong ? NO_VALUE : this.text || this.value;
    if (!text || (list.selectedIndex >= 0 && !isWrong)) return;
    this.placeholder.text = text;
    list.add(this.placeholder, isWrong ? null : 0);
    this.placeholder.selected = true;
  }

  private get hasOptions(): boolean {
    return this.querySelector('option:enabled') !== null;
  }

  protected override render() {
    return TEMPLATE;
  }

  protected override firstUpdated(): void {
    this.list = this.querySelector('select');
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.updateValueElement();
  }
}

function isOpeningKey({ key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  const keys = altKey ? /^Arrow/ : /^(Arrow.*|Page.*|Home|End|Enter|F4|.)$/;
  return !ctrlKey && !metaKey && keys.test(key);
}
