/** The value of one trace at one time. */
export interface TraceDateValue {
  traceId: number;
  /** Null when there is none, which not-a-number is not. */
  value: number | null;
  /** The state text of an enumerated trace. */
  enumString: string | null;
}

/** The first position at which two lists differ in length, trace or value; -1 for equal ones. */
export function firstDifference(a: readonly TraceDateValue[], b: readonly TraceDateValue[]): number {
  const longer = a.length < b.length ? b : a;
  return longer.findIndex((_, i) => a[i]?.traceId !== b[i]?.traceId || a[i]?.value !== b[i]?.value);
}
