/** A tick as the axes plugin draws it. */
export interface AxisTick {
  /** Empty for a tick without a label. */
  text: string;
  /** Its label had to give way to others; its mark and grid line may go with it. */
  hidden?: boolean;
}

export interface AxisTickX extends AxisTick {
  /** Place in the plot's width: 0 at its left edge, 1 at its right. */
  x: number;
}

export interface AxisTickY extends AxisTick {
  /** Place in the plot's height: 0 at its top, 1 at its bottom. */
  y: number;
}
