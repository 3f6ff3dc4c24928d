import { DateTimePicker } from '#limitstrend/extras/DateTimePicker.ts';
import type { LimitsTrendAxesViewModel } from '#limitstrend/viewmodels/LimitsTrendAxesViewModel.ts';
import { RangeElement, RangeType } from './RangeElement.ts';

/** Shows the time at one end or in the middle of the window, and lets the operator choose another. */
export class XRangeElement extends RangeElement {
  private readonly picker: DateTimePicker;
  private top = 0;
  private left = 0;
  private time = 0;

  constructor(rangeType: RangeType, viewModel: LimitsTrendAxesViewModel) {
    super(rangeType, viewModel, 'x', 'Change date/time');
    const { localisation } = viewModel;
    const format = viewModel.getMelvoDateTimeFormat();
    this.picker = new DateTimePicker(this.input, localisation, format, (isComplete) =>
      isComplete ? this.confirmRangeChange() : this.updateRange(),
    );
    this.holder.append(this.picker.element);
  }

  getBoundingClientRect(): DOMRect {
    return this.container.getBoundingClientRect();
  }

  /** The left place is that of the editor's left edge, right edge or middle, by its type. */
  update(top: number, left: number, time: number): void {
    this.top = top;
    this.left = left;
    this.time = time;
    const text = this.viewModel.getLocalisedDateTimeStringFromDate(time);
    if (this.label.textContent !== text) this.label.textContent = text;
    this.showCursor();
    this.position();
  }

  override position(): void {
    const { style } = this.container;
    const share = { [RangeType.Min]: 0, [RangeType.Center]: 50, [RangeType.Max]: 100 }[this.rangeType];
    style.left = `${this.left}px`;
    style.transform = share ? `translateX(-${share}%)` : '';
    // The open editor is higher than the strip of the axis.
    const lowest = this.viewModel.trazel.height - (this.isOpen ? this.container.offsetHeight : 0);
    style.top = `${Math.min(this.top + (this.isOpen ? 0 : 2), lowest)}px`;
  }

  override showInput(): void {
    if (this.isOpen) return;
    super.showInput();
    this.picker.open(this.time);
    this.viewModel.plugin?.updateXLabelsVisibility();
  }

  override hideInput(): void {
    if (!this.isOpen) return;
    super.hideInput();
    this.picker.close();
    this.viewModel.plugin?.updateXLabelsVisibility();
  }

  protected override textToEdit(): string {
    return this.viewModel.getLocalisedDateTimeStringFromDate(this.time);
  }

  protected override apply(text: string): string | null {
    const time = this.picker.value;
    if (time === null) return `“${text}” is not a date and time`;
    const { rangeType, viewModel } = this;
    viewModel.limitsTrendDataModel.traceCanvas.unzoomToChange(() => {
      if (rangeType === RangeType.Min) viewModel.setLeftTime(time);
      else if (rangeType === RangeType.Max) viewModel.setRightTime(time);
      else viewModel.setCenterTime(time);
    });
    return null;
  }
}
