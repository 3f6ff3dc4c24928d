/** One trace's value at a hairline or at the crosshair, ready to be drawn. */
export interface HairlineTraceValue {
  traceId: number;
  selected: boolean;
  color: string;
  /** Its height lies within the plot. */
  isInside: boolean;
  yval: number | null;
  /** The label's markup. */
  ylabel: string;
  canvasx: number;
  canvasy: number;
}
