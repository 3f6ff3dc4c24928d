/** How the quality of a value is shown, by the state's number in the quality word's decoder. */
export const VALUE_STATUSES = ['hidden', 'offscan', 'badvalue', 'bad', 'configerr', 'ok'] as const;
export type ValueStatus = (typeof VALUE_STATUSES)[number];

/** What a screen reader adds to a value. */
export const STATUS_TEXTS: Readonly<Record<ValueStatus, string>> = {
  hidden: '',
  offscan: 'off scan',
  badvalue: 'bad value',
  bad: 'bad quality',
  configerr: 'configuration error',
  ok: '',
};
