import ko, { type MaybeSubscribable } from 'knockout';
import { InputValidationUtils } from '#limitstrend/extras/InputValidationUtils.ts';
import { ContextTypes } from './SelectionContextConstants.ts';
import type { SelectionContextConfiguration } from './SelectionContextData.ts';
import { TextEditOvelkoBindingHandler } from './TextEditOvelkoBindingHandler.ts';
import { isOptions, type TextBinding } from './TextOvelkoBindingHandler.ts';

interface NumberOptions {
  NumChars?: MaybeSubscribable<number | undefined>;
  NumDecimals?: MaybeSubscribable<number | undefined>;
  FloatingPoint?: MaybeSubscribable<boolean | undefined>;
}

/** Lets the operator edit a number in place. Its observable gets what was typed, as a text. */
export class NumberEditOvelkoBindingHandler extends TextEditOvelkoBindingHandler {
  override readonly name = 'numberedit';

  protected override selectionContext(binding: TextBinding): SelectionContextConfiguration {
    const options: NumberOptions = isOptions(binding) ? (binding as NumberOptions) : {};
    return {
      Type: ContextTypes.Numeric,
      NumChars: ko.unwrap(options.NumChars) || 9,
      NumDecimals: ko.unwrap(options.NumDecimals) || 2,
      FloatingPoint: ko.unwrap(options.FloatingPoint) ?? true,
    };
  }

  protected override validateInput(event: KeyboardEvent): boolean {
    return InputValidationUtils.validateNumericInputKeyDown(event, this.decimalSeparator);
  }
}
