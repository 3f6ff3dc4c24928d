import ko, { type AllBindings, type BindingContext, type Observable } from 'knockout';
import { removeRefusal, showRefusal } from '#limitstrend/extras/refusals.ts';
import { ContextTypes } from './SelectionContextConstants.ts';
import type { SelectionContextConfiguration } from './SelectionContextData.ts';
import { isOptions, type TextBinding, TextOvelkoBindingHandler } from './TextOvelkoBindingHandler.ts';

/** What an element edits. It may tell why it doesn't take a text. */
export type EditedObservable<Value> = Observable<Value> & { refuse?(text: string): string | null };

interface Edit {
  /** What the element showed when the operator began. */
  text: string;
  end(): void;
}

/**
 * Lets the operator edit a text in place: Enter and leaving commit it, Escape undoes. What is only looked at stays as it
 * is, and a text that is being written doesn't change under the operator's hands.
 */
export class TextEditOvelkoBindingHandler extends TextOvelkoBindingHandler {
  override readonly name: string = 'textedit';
  private readonly edits = new WeakMap<HTMLElement, Edit>();

  override init(
    element: HTMLElement,
    valueAccessor: () => TextBinding,
    allBindings: AllBindings,
    viewModel: { point?: () => string | null },
    bindingContext: BindingContext,
  ): { controlsDescendantBindings: true } {
    element.role = 'textbox';
    element.addEventListener('keydown', (event) => {
      const isAllowed = this.validateInput(event);
      if (isAllowed && event.key !== 'Enter' && event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      if (!isAllowed) return;
      if (event.key === 'Escape') this.undoChange(element);
      element.blur();
    });
    element.addEventListener('focus', () => this.startEdit(element, valueAccessor));
    element.addEventListener('blur', () => {
      this.confirmChange(element, valueAccessor);
      window.getSelection()?.removeAllRanges();
    });
    this.applySelectionContext(element, valueAccessor, allBindings, viewModel, bindingContext);
    return super.init(element, valueAccessor, allBindings, viewModel, bindingContext);
  }

  override setElementText(element: HTMLElement, valueAccessor: () => TextBinding): void {
    const edit = this.edits.get(element);
    const isWritten = edit && this.getElementContent(element, valueAccessor) !== edit.text;
    // Read all the same, so that the binding goes on following the value.
    if (isWritten) this.formatData(valueAccessor);
    else super.setElementText(element, valueAccessor);
    if (!edit || isWritten) return;
    edit.text = this.getElementContent(element, valueAccessor);
    selectText(element);
  }

  /** What the station is to know of the element. */
  protected selectionContext(_binding: TextBinding): SelectionContextConfiguration {
    return { Type: ContextTypes.Text };
  }

  protected validateInput(_event: KeyboardEvent): boolean {
    return true;
  }

  private startEdit(element: HTMLElement, valueAccessor: () => TextBinding): void {
    if (!element.isContentEditable) return;
    if (element.parentElement) removeRefusal(element.parentElement);
    const text = this.getElementContent(element, valueAccessor);
    if (text === '') element.textContent = '';
    // A press elsewhere ends the edit, also on what keeps the focus from moving, as the chart does.
    const edit = new AbortController();
    const options = { capture: true, passive: true, signal: edit.signal };
    const leave = ({ target }: Event) => {
      if (element.contains(target as Node)) return;
      element.blur();
      edit.abort();
    };
    document.addEventListener('mousedown', leave, options);
    document.addEventListener('touchstart', leave, options);
    this.edits.get(element)?.end();
    this.edits.set(element, { text, end: () => edit.abort() });
    // The press that brought the focus sets the caret first.
    setTimeout(() => selectText(element));
  }

  private confirmChange(element: HTMLElement, valueAccessor: () => TextBinding): void {
    const edit = this.edits.get(element);
    this.edits.delete(element);
    edit?.end();
    const text = this.getElementContent(element, valueAccessor);
    if (edit && text !== edit.text) {
      const value = valueAccessor();
      const data = (isOptions(value) ? value.data : value) as EditedObservable<string>;
      const reason = data.refuse?.(text);
      if (reason) refuse(element, reason);
      else data(text);
    }
    this.setElementText(element, valueAccessor);
  }

  private undoChange(element: HTMLElement): void {
    element.textContent = this.edits.get(element)?.text ?? '';
  }

  private applySelectionContext(
    element: HTMLElement,
    valueAccessor: () => TextBinding,
    allBindings: AllBindings,
    viewModel: { point?: () => string | null },
    bindingContext: BindingContext,
  ): void {
    const content = () => this.getElementContent(element, valueAccessor);
    const configuration: SelectionContextConfiguration = {
      ...this.selectionContext(valueAccessor()),
      CurrentValue: content,
      EditedValue: content,
      PointName: viewModel.point,
    };
    ko.bindingHandlers.SelectionContext?.init?.(
      element,
      () => configuration,
      allBindings,
      viewModel,
      bindingContext,
    );
  }
}

/** Above the cell, which would cut it, and clear of the next one. */
function refuse(element: HTMLElement, reason: string): void {
  const refusal = showRefusal(element.parentElement ?? element, reason);
  refusal.popover = 'manual';
  refusal.showPopover({ source: element });
}

function selectText(element: HTMLElement): void {
  if (document.activeElement === element) window.getSelection()?.selectAllChildren(element);
}
