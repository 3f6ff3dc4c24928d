/** A number; null where the server marks the value as bad; absent where it is no finite number. */
export type RuntimeValue = number | null | undefined;

/** Samples of several traces at the same times, as the trend data object delivers them. */
export interface RuntimeDataPacket {
  /** `RuntimeFlagsEnum` */
  flags: number;
  /** Ids of the traces. */
  traces: readonly number[];
  /** In milliseconds, newest first. */
  dates: readonly number[];
  /** Minutes by which each date is ahead of UTC. */
  biases: readonly number[];
  /** All values of the first trace, newest first, then those of the next. */
  values: readonly RuntimeValue[];
  /** Alarm words, in the order of the values. */
  alarms: readonly (number | null)[] | null;
  mostImportantAlarms: readonly (number | null)[] | null;
}
