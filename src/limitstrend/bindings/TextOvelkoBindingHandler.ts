import ko, { type AllBindings, type BindingContext, type MaybeSubscribable } from 'knockout';
import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import type { NamedBindingHandler } from './installHandler.ts';

export interface TextOptions {
  data: MaybeSubscribable<unknown>;
  /** Decimals. Without them a number is written as it is. */
  precision?: MaybeSubscribable<number | null | undefined>;
  /** Written only after a number with `precision`. */
  units?: MaybeSubscribable<string | null | undefined>;
  /** Stands for null. */
  hint?: MaybeSubscribable<string | null | undefined>;
}

export type TextBinding = MaybeSubscribable<unknown> | TextOptions;

/** Shows a value as the element's text. Its length is there as `--length`, so that a long number can be smaller. */
export class TextOvelkoBindingHandler implements NamedBindingHandler {
  readonly name: string = 'kyvText';

  constructor(private readonly localisation: Pick<SorvikTsLocalisation, 'getDecimalSeparator'>) {}

  init(
    _element: HTMLElement,
    _valueAccessor: () => TextBinding,
    _allBindings: AllBindings,
    _viewModel: unknown,
    _bindingContext: BindingContext,
  ): { controlsDescendantBindings: true } {
    return { controlsDescendantBindings: true };
  }

  update(element: HTMLElement, valueAccessor: () => TextBinding): void {
    this.setElementText(element, valueAccessor);
  }

  setElementText(element: HTMLElement, valueAccessor: () => TextBinding): void {
    const text = this.formatData(valueAccessor);
    ko.utils.setTextContent(element, text);
    element.style.setProperty('--length', `${text.length}`);
  }

  getHint(valueAccessor: () => TextBinding): string | null {
    const value = valueAccessor();
    return isOptions(value) ? (ko.unwrap(value.hint) ?? null) : null;
  }

  /** What the operator wrote: the hint is no content. */
  getElementContent(element: HTMLElement, valueAccessor: () => TextBinding): string {
    const text = element.textContent ?? '';
    return text === this.getHint(valueAccessor) ? '' : text;
  }

  protected get decimalSeparator(): string {
    return this.localisation.getDecimalSeparator();
  }

  formatData(valueAccessor: () => TextBinding): string {
    const value = valueAccessor();
    if (!isOptions(value)) return String(ko.unwrap(value) ?? '');
    const data = ko.unwrap(value.data);
    const precision = ko.unwrap(value.precision);
    const units = ko.unwrap(value.units);
    const hint = ko.unwrap(value.hint);
    if (data === null) return hint ?? '';
    if (data === undefined || data === '') return '';
    if (precision == null) return String(data);
    const number = typeof data === 'number' ? data : Number.parseFloat(String(data));
    const digits = number.toFixed(precision).replace('.', this.decimalSeparator);
    return digits + (units == null ? '' : ` ${units}`);
  }
}

/** An observable is a function. */
export function isOptions(value: TextBinding): value is TextOptions {
  return typeof value === 'object' && value !== null;
}
