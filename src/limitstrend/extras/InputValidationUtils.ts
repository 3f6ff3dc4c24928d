import { TrendConstants } from '#trend/models/TrendConstants.ts';

const { KeyCode } = TrendConstants;

/** Keys that move in the text, delete some of it or leave it. */
const EDITING_KEYS: ReadonlySet<number> = new Set([
  KeyCode.BackspaceDelete,
  KeyCode.Tab,
  KeyCode.Enter,
  KeyCode.Escape,
  KeyCode.End,
  KeyCode.Home,
  KeyCode.LeftArrow,
  KeyCode.RightArrow,
  KeyCode.Delete,
]);

/** Known by their codes: browsers name them differently, and the point may write a comma. */
const KEYPAD_SIGNS: ReadonlySet<number> = new Set([KeyCode.Subtract, KeyCode.DecimalPoint]);

/** What fields for numbers share. */
export class InputValidationUtils {
  private static decimal = '';
  private static negativeSign = '';

  /** The decimal separator that the browser writes. */
  static get decimalSymbol(): string {
    InputValidationUtils.decimal ||= (1.1).toLocaleString().charAt(1);
    return InputValidationUtils.decimal;
  }

  static get negativeSignSymbol(): string {
    InputValidationUtils.negativeSign ||= (-1).toLocaleString().charAt(0);
    return InputValidationUtils.negativeSign;
  }

  /**
   * Whether a key may act in a field for a number that is written with this decimal separator. The character decides:
   * some keyboards write digits only with Shift, and other characters without it.
   */
  static validateNumericInputKeyDown(
    { key, keyCode, ctrlKey }: Pick<KeyboardEvent, 'key' | 'keyCode' | 'ctrlKey'>,
    decimalSymbol = InputValidationUtils.decimalSymbol,
  ): boolean {
    if (EDITING_KEYS.has(keyCode) || (keyCode === KeyCode.A && ctrlKey)) return true;
    return /^[\d.-]$/.test(key) || key === decimalSymbol || KEYPAD_SIGNS.has(keyCode);
  }
}
