/** How the quality of a value is shown, by the state's number in the quality word's decoder. */
export const VALUE_STATUSES = ['hidden', 'offscan', 'badvalue', 'bad', 'configerr', 'ok'] as const;
export type ValueStatus = (typeof VALUE_STATUSES)[number];
