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

const SIGN_KEYS: ReadonlySet<number> = new Set([
  KeyCode.Subtract,
  KeyCode.DecimalPoint,
  KeyCode.Dash,
  KeyCode.Period,
]);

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

  /** Whether a key may act in a field for a number that is written with this decimal separator. */
  static validateNumericInputKeyDown(
    { key, keyCode, shiftKey, ctrlKey }: Pick<KeyboardEvent, 'key' | 'keyCode' | 'shiftKey' | 'ctrlKey'>,
    decimalSymbol = InputValidationUtils.decimalSymbol,
  ): boolean {
    if (EDITING_KEYS.has(keyCode) || (keyCode === KeyCode.A && ctrlKey)) return true;
    const isDigit =
      (keyCode >= KeyCode.Num0 && keyCode <= KeyCode.Num9) ||
      (keyCode >= KeyCode.Numpad0 && keyCode <= KeyCode.Numpad9);
    return !shiftKey && (isDigit || SIGN_KEYS.has(keyCode) || key === decimalSymbol);
  }
}
