/** The state of a piece of equipment. */
export const Status = {
  blank: 'blank',
  disabled: 'disabled',
  failed: 'failed',
  marginal: 'marginal',
  ok: 'ok',
  simulation: 'simulation',
  unknown: 'unknown',
} as const;
export type Status = (typeof Status)[keyof typeof Status];
