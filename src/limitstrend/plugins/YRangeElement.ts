import ko from 'knockout';
import type { SelectionContextConfiguration } from '#limitstrend/bindings/SelectionContextData.ts';
import { InputValidationUtils } from '#limitstrend/extras/InputValidationUtils.ts';
import type { LimitsTrendAxesViewModel } from '#limitstrend/viewmodels/LimitsTrendAxesViewModel.ts';
import { RangeElement, RangeType } from './RangeElement.ts';

/** What is used of the page's binding handler, without a binding. */
interface SelectionContextHandler {
  init?(element: Element, valueAccessor: () => unknown): unknown;
}

/** Shows one end of the value range, and lets the operator type another. */
export class YRangeElement extends RangeElement {
  private traceStringId: string | null = null;
  private top = 0;
  private right = 0;

  constructor(rangeType: RangeType, viewModel: LimitsTrendAxesViewModel) {
    super(rangeType, viewModel, 'y', 'Change scale');
    this.input.size = 5;
    this.input.inputMode = 'decimal';
    this.offerToHost();
  }

  /** Takes the upper edge of the editor for the high end, but the lower edge of the one for the low end. */
  update(traceStringId: string | null, top: number, right: number, text: string): void {
    // What is being typed was meant for the other trace.
    if (traceStringId !== this.traceStringId) this.cancelRangeChange();
    this.traceStringId = traceStringId;
    this.top = top;
    this.right = right;
    this.showCursor();
    if (this.label.textContent !== text) {
      this.label.textContent = text;
      this.container.style.setProperty('--length', `${text.length}`);
    }
    if (!this.isOpen) this.position();
  }

  override position(): void {
    const { tickLabelWidth } = this.viewModel.yAxis;
    Object.assign(this.container.style, {
      left: `${this.right - tickLabelWidth}px`,
      top: `${this.top}px`,
      width: `${tickLabelWidth}px`,
      transform: this.rangeType === RangeType.Min ? 'translateY(-100%)' : '',
    });
  }

  /** Opens no input while the values are zoomed: then the range is that of the zoom. */
  override showInput(): void {
    if (!this.viewModel.isZoomedAlongY()) super.showInput();
  }

  override onInputKeyDown(event: KeyboardEvent): void {
    const decimalSymbol = this.viewModel.localisation.getDecimalSeparator();
    if (InputValidationUtils.validateNumericInputKeyDown(event, decimalSymbol)) super.onInputKeyDown(event);
    else event.preventDefault();
  }

  protected override textToEdit(): string {
    return this.label.textContent ?? '';
  }

  protected override apply(text: string): string | null {
    const isLow = this.rangeType === RangeType.Min;
    const refusal = this.viewModel.refuseRangeEnd(text, isLow);
    if (refusal) return refusal;
    this.viewModel.setCustomRangeY(this.traceStringId, isLow ? text : null, isLow ? null : text);
    return null;
  }

  /** Tells the station what the input holds, so that it can show it and set it while the operator works on it. */
  private offerToHost(): void {
    const { input, label } = this;
    const context: SelectionContextConfiguration = {
      Type: 'Numeric',
      NumChars: 9,
      NumDecimals: 2,
      FloatingPoint: true,
      CurrentValue: () => label.textContent,
      EditedValue: () => input.value,
      SetValue: (value: unknown) => {
        input.value = String(value);
      },
    };
    const handler = ko.bindingHandlers.SelectionContext as SelectionContextHandler | undefined;
    handler?.init?.(input, () => context);
  }
}
