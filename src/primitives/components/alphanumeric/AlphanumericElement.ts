import { html, type PropertyValues, unsafeCSS } from 'lit';
import { DataTypes } from '#core/utils/DataTypes.ts';
import { setColor } from '#core/utils/setColor.ts';
import { AnyConverter } from '#primitives/components/shared/AnyConverter.ts';
import { BooleanConverter } from '#primitives/components/shared/BooleanConverter.ts';
import { ColorBreakpoints } from '#primitives/components/shared/ColorBreakpoints.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { EditableMixin } from '#primitives/components/shared/EditableMixin.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { QualityMixin } from '#primitives/components/shared/QualityMixin.ts';
import { ValueStatusMixin } from '#primitives/components/shared/ValueStatusMixin.ts';
import { valueStyles } from '#primitives/components/shared/valueStyles.ts';
import type { ValueChangeDetail } from '#primitives/interfaces/ValueChangeDetail.ts';
import styles from './AlphanumericElement.css?inline';
import { type DragContentCallback, DragSource } from './DragSource.ts';
import { DEFAULT_PRECISION, formatValue } from './formatValue.ts';
import { readNumber, toNumber } from './readNumber.ts';

const TAG = 'zk-alpha';
const INPUT_EVENTS = ['blur', 'focus', 'mousedown', 'keydown', 'input', 'change'];
const NO_VALUE = '---';
/** Characters of a number that a page may give a place of fixed size. */
const SHORT = 8;
const TEXT_TYPES = [
  DataTypes.PRESENTATION_TYPE_STATE_DESCRIPTOR,
  DataTypes.PRESENTATION_TYPE_ACRONYM,
  DataTypes.PRESENTATION_TYPE_TEXT,
];

const TEMPLATE = html`<div class="read-only-container"><span class="value"></span><span class="gap"></span><span class="units"></span></div>
  <div class="read-write-container">
    <form>
      <label>
        <input type="text" autocapitalize="off" autocomplete="off" autocorrect="off" spellcheck="false" />
        <span class="input-units"></span>
      </label>
    </form>
  </div>`;

/**
 * What the operator does in the field. It follows the value until its text is changed, by whatever means. Its text is
 * selected soon after it was reached, so that the first key replaces it.
 */
type Entry = 'none' | 'reached' | 'selected' | 'changed';

/** The parts that an element writes into. */
interface Parts {
  readOnly: HTMLElement;
  value: HTMLElement;
  /** A text node that stays is styled and laid out sooner than a new one. */
  valueText: Text;
  /** The blank that is copied between the value and its units. */
  gap: HTMLElement;
  units: HTMLElement;
  form: HTMLFormElement;
  input: HTMLInputElement;
  inputUnits: HTMLElement;
}

/** A value with its units, which the operator edits in place while it may be written. */
export class AlphanumericElement extends QualityMixin(ValueStatusMixin(EditableMixin(Primitive))) {
  static override properties = {
    /** Comes all the time, and is shown without an update of the element. */
    value: { converter: AnyConverter, noAccessor: true },
    text: { type: String },
    units: { type: String },
    dataType: { type: Number },
    precision: { type: Number },
    durationFormat: { type: Number },
    timeFormatMSec: { converter: BooleanConverter },
  };
  static override styles = [valueStyles, unsafeCSS(styles)];

  value: unknown = null;
  text: string | null = '';
  override units: string | null = '';
  dataType = DataTypes.PRESENTATION_TYPE_NUMERIC;
  precision: number | null = DEFAULT_PRECISION;
  durationFormat = 1;
  timeFormatMSec = false;

  /** The text of the value, made when an attribute arrives: assigning `value` alone doesn't change it. */
  displayValue = '';
  inputEventsSubscribed = false;
  readonly dragSource: DragSource;

  private entry: Entry = 'none';
  private rules = new ColorBreakpoints(null);
  /** What stands in the page. Asking the page for it would take as long as writing it anew. */
  private shown = { text: '', color: '', classes: 'value', wraps: false, digits: 0, inputLength: 0 };
  private parts: Parts | undefined;

  constructor() {
    super(Environment.logger);
    this.dragSource = new DragSource(this.logger, this);
  }

  static register(): void {
    CustomElement.registerCustomElement(TAG, AlphanumericElement);
  }

  static registerwithQuality(): void {
    AlphanumericElement.register();
  }

  /** Whether the field has the focus. */
  get editing(): boolean {
    return this.entry !== 'none';
  }

  get colorBreakpoints(): ColorBreakpoints {
    return this.rules;
  }

  /** Also takes the rules' text, as a display format has it. */
  set colorBreakpoints(rules: ColorBreakpoints | string | null) {
    this.rules = rules instanceof ColorBreakpoints ? rules : new ColorBreakpoints(rules);
    this.requestUpdate();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.displayValue = this.getDisplayValue(this.value, this.text);
  }

  protected override onAttributeWritten(): void {
    this.displayValue = this.getDisplayValue(this.value, this.text);
    this.showValue();
  }

  override dispose(): void {
    this.unsubscribeInputEvents();
  }

  getDisplayValue(value: unknown, text: string | null): string {
    return formatValue(value, text, this);
  }

  /** What the typed text commits; null when a number was expected and it is none. */
  getInputValue(typed: string): string | number | null {
    return this.isNumeric ? readNumber(typed, this.decimalSeparator) : typed;
  }

  get decimalSeparator(): string {
    return Environment.localisation.getDecimalSeparator();
  }

  registerDragContentCallback(callback: DragContentCallback): void {
    this.dragSource.registerDragContentCallback(callback);
  }

  override onEditableChanged(): void {
    if (this.editable) this.subscribeInputEvents();
    else this.unsubscribeInputEvents();
  }

  subscribeInputEvents(): void {
    if (this.inputEventsSubscribed || !this.parts) return;
    for (const name of INPUT_EVENTS) this.parts.input.addEventListener(name, this);
    this.parts.form.addEventListener('submit', this);
    this.inputEventsSubscribed = true;
  }

  unsubscribeInputEvents(): void {
    if (!this.inputEventsSubscribed || !this.parts) return;
    for (const name of INPUT_EVENTS) this.parts.input.removeEventListener(name, this);
    this.parts.form.removeEventListener('submit', this);
    this.inputEventsSubscribed = false;
    // The field goes while it has the focus, and its "blur" isn't heard any more.
    if (this.editing) this.endEditing();
  }

  /** Hears the input and its form. */
  handleEvent(event: Event): void {
    switch (event.type) {
      case 'mousedown':
        this.fireEvent('prefocus');
        break;
      case 'focus':
        this.dispatchEvent(new FocusEvent('focus'));
        this.entry = 'reached';
        // The click that gave the focus would clear the selection again.
        setTimeout(() => this.selectText());
        break;
      case 'keydown':
        // On a busy page the first key comes before the timer.
        this.selectText();
        break;
      case 'input':
        this.entry = 'changed';
        this.makeRoomForInput();
        break;
      case 'blur':
        this.endEditing();
        break;
      case 'change':
        event.preventDefault();
        event.stopPropagation();
        break;
      case 'submit':
        event.preventDefault();
        event.stopPropagation();
        if (!this.parts) return;
        if (this.entry === 'changed') this.commit(this.typedText);
        this.parts.input.blur();
    }
  }

  updateValueElement(text: string): void {
    if (!this.parts || text === this.shown.text) return;
    this.parts.valueText.nodeValue = text;
    this.shown.text = text;
  }

  updateUnitsElement(text: string): void {
    this.setTextContent(this.parts?.gap, text && '\u00a0');
    this.setTextContent(this.parts?.units, text);
  }

  updateInputElement(text: string): void {
    if (!this.editable || !this.parts || this.parts.input.value === text) return;
    this.parts.input.value = text;
    this.makeRoomForInput();
    // A place in the old text is none in the new one: what is typed next replaces it.
    if (this.editing) this.parts.input.select();
  }

  updateInputUnitsElement(text: string): void {
    if (this.editable) this.setTextContent(this.parts?.inputUnits, text);
  }

  setTextContent(part: HTMLElement | undefined, text: string): void {
    if (part && part.textContent !== text) part.textContent = text;
  }

  protected override render() {
    return TEMPLATE;
  }

  protected override firstUpdated(): void {
    const find = <Part extends HTMLElement>(selector: string) => this.querySelector<Part>(selector) as Part;
    const value = find('.value');
    this.parts = {
      readOnly: find('.read-only-container'),
      value,
      valueText: value.appendChild(new Text()),
      gap: find('.gap'),
      units: find('.units'),
      form: find('form'),
      input: find('input'),
      inputUnits: find('.input-units'),
    };
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const units = this.hasConfigurationError ? '' : (this.units ?? '');
    this.updateUnitsElement(units);
    if (this.entry !== 'changed') this.updateInputUnitsElement(units);
    this.showValue();
  }

  private showValue(): void {
    if (!this.parts) return;
    this.updateValueElement(this.shownText);
    if (this.entry !== 'changed') this.updateInputElement(this.shownText);
    const { parts, shown, value } = this;
    const color = this.rules.getColor(value) ?? '';
    if (color !== shown.color) {
      setColor(parts.readOnly.style, 'color', color);
      shown.color = color;
    }
    const isText = this.isNumeric
      ? typeof value === 'string' && Number.isNaN(toNumber(value))
      : TEXT_TYPES.includes(this.dataType);
    if (isText !== shown.wraps) {
      parts.readOnly.classList.toggle('enable-wrapping', isText);
      shown.wraps = isText;
    }
    const { length } = shown.text;
    const classes = !isText && length <= SHORT ? 'value short' : 'value';
    if (classes !== shown.classes) {
      parts.value.className = classes;
      shown.classes = classes;
    }
    // For whoever makes room for numbers
    const digits = this.isNumeric && !isText ? length : 0;
    if (digits > shown.digits) this.dispatchEvent(new Event('longernumber', { bubbles: true }));
    shown.digits = digits;
  }

  private makeRoomForInput(): void {
    const { input } = this.parts ?? {};
    if (!input || input.value.length === this.shown.inputLength) return;
    this.shown.inputLength = input.value.length;
    input.style.setProperty('--length', String(input.value.length));
  }

  private get isNumeric(): boolean {
    return this.dataType === DataTypes.PRESENTATION_TYPE_NUMERIC;
  }

  private get hasConfigurationError(): boolean {
    return this.valueStatus === 'configerr';
  }

  private get shownText(): string {
    return this.hasConfigurationError ? NO_VALUE : this.displayValue;
  }

  private selectText(): void {
    if (this.entry !== 'reached') return;
    this.parts?.input.select();
    this.entry = 'selected';
  }

  /** The field drops line breaks; what the operator has left alone keeps them. */
  private get typedText(): string {
    const typed = this.parts?.input.value ?? '';
    return typed === this.shownText.replace(/[\r\n]/g, '') ? this.shownText : typed;
  }

  private commit(typed: string): void {
    // An emptied field would end as 0 in the process.
    if (this.isNumeric && typed.trim() === '') return;
    if (this.hasConfigurationError && typed === NO_VALUE) return;
    const inputValue = this.getInputValue(typed);
    let detail: ValueChangeDetail;
    if (inputValue === null) {
      this.displayValue = typed;
      detail = { inputValue: typed, inputValueType: 'string', displayValue: typed };
    } else {
      this.text = typed;
      this.displayValue = this.getDisplayValue(inputValue, typed);
      detail = { inputValue, displayValue: typed };
    }
    this.fireEvent('change', detail);
  }

  /** Drops what was typed and not committed. */
  private endEditing(): void {
    if (this.parts) this.parts.input.value = this.shownText;
    this.makeRoomForInput();
    this.dispatchEvent(new FocusEvent('blur'));
    this.entry = 'none';
  }
}
