/** A live value on a card. */
export interface PointParamValue {
  pointName: string;
  paramName: string;
  /** Null while there is no valid one. */
  value: string | number | null;
  units: string | null;
}
