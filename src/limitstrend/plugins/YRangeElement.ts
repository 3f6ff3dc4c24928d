import ko from 'knockout';
import type { SelectionContextConfiguration } from '#limitstrend/bindings/SelectionContextData.ts';
import { InputValidationUtils } from '#limitstrend/extras/InputValidationUtils.ts';
import type { LimitsTrendAxesViewModel } from '#limitstrend/viewmodels/LimitsTrendAxesViewModel.ts';
import { RangeElement, RangeType } from './RangeElement.ts';

/** The part of the binding handler that needs no binding. */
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

  /** The top is that of the upper editor and the bottom of the lower one. */
  update(traceStringId: string | null, top: number, right: number, text: string): void {
    // What is being typed was meant for the other trace.
    if (traceStringId !== this.traceStringId) this.cancelRangeChange();
    this.traceStringId = traceStringId;
    this.top = top;
    this.right = right;
    this.showCursor();
    if (this.label.textContent !== text) this.label.textContent = text;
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

  /** A zoomed range is moved by zooming. */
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

  /** The station then shows the input as what the operator works on. */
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
