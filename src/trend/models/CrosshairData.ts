import { DateValuesData } from './DateValuesData.ts';
import type { EnumStrings } from './TraceData.ts';
import { firstDifference } from './TraceDateValue.ts';

/** The vertical line that follows the pointer. */
export class CrosshairData extends DateValuesData {
  /** Null for all traces. Not set at first, so that the first update always counts as a change. */
  showValueOnlyForTraceId: number | null | undefined;

  /** Whether it shows a single trace's value, without a line. */
  isTooltip(): boolean {
    return this.showValueOnlyForTraceId != null;
  }

  update(date: number | null, showValueOnlyForTraceId: number | null = null): void {
    if (date === this._date && showValueOnlyForTraceId === this.showValueOnlyForTraceId) return;
    this._date = date;
    this.showValueOnlyForTraceId = showValueOnlyForTraceId;
    this.readValues();
    this.parent.fireCrosshairChanged();
  }

  /** Reads the values again: new data may have come under a pointer at rest. */
  refresh(): void {
    const previous = this.values ?? [];
    this.readValues();
    if (firstDifference(previous, this.values ?? []) >= 0) this.parent.fireCrosshairChanged();
  }

  override updateStringValue(traceId: number, enumStrings: EnumStrings | null): boolean {
    const isChanged = super.updateStringValue(traceId, enumStrings);
    if (isChanged) this.parent.fireCrosshairChanged();
    return isChanged;
  }

  private readValues(): void {
    this.values =
      this._date == null ? null : this.parent.getValues(this._date, this.showValueOnlyForTraceId ?? null);
  }
}
