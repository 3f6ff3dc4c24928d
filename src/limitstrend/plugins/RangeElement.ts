import { removeRefusal, showRefusal } from '#limitstrend/extras/refusals.ts';
import type { LimitsTrendAxesViewModel } from '#limitstrend/viewmodels/LimitsTrendAxesViewModel.ts';
import { TrendConstants } from '#trend/models/TrendConstants.ts';
import { positionedDiv } from '#trend/plugins/positionedDiv.ts';

/** Which end of an axis, or its middle, an editor stands for. */
export const RangeType = { Min: 0, Max: 1, Center: 2 } as const;
export type RangeType = (typeof RangeType)[keyof typeof RangeType];

const { KeyCode } = TrendConstants;

/**
 * A text on an axis that becomes an input when it is clicked. Enter and leaving apply what was entered, Escape does not.
 * What can't be applied is refused with a word why.
 */
export abstract class RangeElement {
  protected readonly container: HTMLElement;
  protected readonly label = document.createElement('div');
  protected readonly holder = document.createElement('div');
  /** Writable only while the editor is open. */
  protected readonly input = document.createElement('input');
  private appliedText = '';

  constructor(
    protected readonly rangeType: RangeType,
    protected readonly viewModel: LimitsTrendAxesViewModel,
    axis: 'x' | 'y',
    title: string,
  ) {
    const { label, holder, input } = this;
    label.className = 'trazel-range-inner-label';
    holder.hidden = true;
    Object.assign(input, { type: 'text', className: 'form-control', readOnly: true, ariaLabel: title });
    input.addEventListener('blur', () => this.onInputBlur());
    input.addEventListener('keydown', (event) => this.onInputKeyDown(event));
    holder.append(input);

    this.container = positionedDiv(`trazel-range-label trazel-range-label-${axis}`);
    Object.assign(this.container, { title, tabIndex: 0, role: 'button' });
    this.container.addEventListener('click', () => this.showInput());
    this.container.addEventListener('keydown', (event) => {
      if (event.target !== this.container || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      this.showInput();
    });
    this.container.append(label, holder);
    viewModel.parentDiv?.append(this.container);
  }

  get isOpen(): boolean {
    return !this.input.readOnly;
  }

  remove(): void {
    this.cancelRangeChange();
    this.container.remove();
  }

  showInput(): void {
    if (this.isOpen) return;
    removeRefusal(this.container);
    this.input.readOnly = false;
    this.appliedText = this.input.value = this.textToEdit();
    this.label.hidden = true;
    this.holder.hidden = false;
    this.position();
    this.input.focus();
    this.input.select();
  }

  hideInput(): void {
    if (!this.isOpen) return;
    this.input.readOnly = true;
    this.holder.hidden = true;
    this.label.hidden = false;
    this.position();
  }

  onInputBlur(): void {
    this.confirmRangeChange();
  }

  onInputKeyDown(event: KeyboardEvent): void {
    if (event.keyCode !== KeyCode.Enter && event.keyCode !== KeyCode.Escape) return;
    if (event.keyCode === KeyCode.Enter) this.confirmRangeChange();
    else this.cancelRangeChange();
    this.container.focus();
  }

  cancelRangeChange(): void {
    this.hideInput();
  }

  confirmRangeChange(): void {
    this.updateRange();
    this.hideInput();
  }

  /** A text that was left as it was changes nothing: meanwhile, a live trend has moved on. */
  updateRange(): void {
    if (!this.isOpen || this.input.value === this.appliedText) return;
    this.appliedText = this.input.value;
    const reason = this.apply(this.input.value);
    if (reason) showRefusal(this.container, reason);
  }

  abstract position(): void;

  /** What the input holds at first. */
  protected abstract textToEdit(): string;

  /** Returns why the text was refused, or null. */
  protected abstract apply(text: string): string | null;

  protected showCursor(): void {
    this.container.style.cursor = this.viewModel.isZoomedAlongY() ? 'default' : 'text';
  }
}
