import { AxisData } from './AxisData.ts';

export class AxisDataX extends AxisData {
  override gridLinesVisible = true;
  showDateAndTimeOnMostRightXAxisLabel = false;
}
