/** What a "change" event of a value element tells. */
export interface ValueChangeDetail {
  inputValue: unknown;
  /** Set when a numeric input isn't a number. */
  inputValueType?: 'string';
  displayValue?: string;
}
