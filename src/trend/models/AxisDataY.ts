import { AxisData } from './AxisData.ts';

export class AxisDataY extends AxisData {
  override gridLinesVisible = true;
  /** Offers to edit the range in place. */
  rangeEditEnabled = true;

  protected override lockedChanged(locked: boolean): void {
    this._axes.fireYAxisLocked(locked);
  }
}
