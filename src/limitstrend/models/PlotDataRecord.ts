/** One plot's settings as the trend data object delivers them; empty texts are null. */
export interface PlotDataRecord {
  /** 0 to 127; value plots come first. */
  traceId: number;
  /** `TraceTypeProtocolEnum` */
  traceTypeProt: number;
  /** Id of the value plot that an aim or limit line belongs to. */
  traceRef: number | null | undefined;
  /** The point's name. */
  traceName: string | null;
  /** For an aim or limit line, a text such as `$SP.High.Target` that names the limit and its type. */
  paramName: string | null;
  description: string | null;
  paramUnits: string | null;
  /** The plot's scale, in percent of the point's range if the trend is `Percent`. */
  displayYRangeLow: number | null | undefined;
  displayYRangeHigh: number | null | undefined;
  /** The point's range in engineering units. */
  pointYRangeLow: number | null | undefined;
  pointYRangeHigh: number | null | undefined;
  alarmLimitLow: number | null | undefined;
  alarmLimitHigh: number | null | undefined;
  /** `TraceFlagEnum` */
  traceFlags: number;
  /** Such as `rgb(255, 0, 0)`. */
  color: string;
  enumSet: unknown;
}
