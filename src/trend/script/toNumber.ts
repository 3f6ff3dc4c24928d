/** Scripts read numbers from fields and attributes, too. */
export type ScriptNumber = number | string | null;

export function toNumber(value: ScriptNumber | undefined): number | null {
  return value == null || value === '' ? null : Number(value);
}
