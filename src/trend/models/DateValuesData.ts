import type { HairlineCollectionData } from './HairlineCollectionData.ts';
import type { EnumStrings } from './TraceData.ts';
import type { TraceDateValue } from './TraceDateValue.ts';

/** The values of the traces at one time. */
export class DateValuesData {
  /** In the order of the traces; null without a date. */
  values: TraceDateValue[] | null = null;
  protected _date: number | null = null;

  constructor(
    protected readonly parent: HairlineCollectionData,
    date: number | null = null,
  ) {
    this.date = date;
  }

  getValue(traceId: number): number | null {
    return this.values?.find((value) => value.traceId === traceId)?.value ?? null;
  }

  get date(): number | null {
    return this._date;
  }

  /** Reads the values at the new date. */
  set date(date: number | null) {
    if (date === this._date) return;
    this._date = date;
    this.values = date == null ? null : this.parent.getValues(date);
  }

  /** Tells whether a text changed. */
  updateStringValue(traceId: number, enumStrings: EnumStrings | null): boolean {
    let isChanged = false;
    for (const entry of this.values ?? []) {
      const text = enumStrings?.[String(entry.value)] ?? null;
      if (entry.traceId !== traceId || text === entry.enumString) continue;
      entry.enumString = text;
      isChanged = true;
    }
    return isChanged;
  }
}
