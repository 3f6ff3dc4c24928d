/** A value at a time; without a number where the limit has none. */
export interface LimitSample {
  date: number;
  value: number | null;
}

/** The target range at one time. Where a limit has no value, the end of the source range stands in for it. */
export interface TargetRangePoint {
  canvasx: number;
  canvasyLo: number;
  canvasyHi: number;
  yLoIsNullOrNaN: boolean;
  yHiIsNullOrNaN: boolean;
}

/** Canvas places of times, of values and, for limits without a value, of the source range's ends. */
export interface LimitPlaces {
  x(date: number): number;
  y(value: number): number;
  lowest: number;
  highest: number;
}

/** Points from one to the next of which the band is drawn as one path. */
export interface TargetRangeRun {
  points: TargetRangePoint[];
  /** How far the last point holds; null where it is the end of the band. */
  endX: number | null;
}

/** One point for each time at which either limit has a sample, in ascending time; a limit holds until its next one. */
export function mergeTargetRange(
  low: readonly LimitSample[],
  high: readonly LimitSample[],
  places: LimitPlaces,
): TargetRangePoint[] {
  const points: TargetRangePoint[] = [];
  let lowValue: number | null = null;
  let highValue: number | null = null;
  let nextLow = 0;
  let nextHigh = 0;
  while (nextLow < low.length || nextHigh < high.length) {
    const lowDate = low[nextLow]?.date ?? Number.POSITIVE_INFINITY;
    const highDate = high[nextHigh]?.date ?? Number.POSITIVE_INFINITY;
    if (lowDate <= highDate) lowValue = low[nextLow++]?.value ?? null;
    if (highDate <= lowDate) highValue = high[nextHigh++]?.value ?? null;
    const hasLow = isNumber(lowValue);
    const hasHigh = isNumber(highValue);
    points.push({
      canvasx: places.x(Math.min(lowDate, highDate)),
      canvasyLo: hasLow ? places.y(lowValue as number) : places.lowest,
      canvasyHi: hasHigh ? places.y(highValue as number) : places.highest,
      yLoIsNullOrNaN: !hasLow,
      yHiIsNullOrNaN: !hasHigh,
    });
  }
  return points;
}

/** A gap ends a run. So does a limit that comes or goes, or moves while it is the only one: the fill fades from it. */
export function splitTargetRange(points: readonly TargetRangePoint[]): TargetRangeRun[] {
  const runs: TargetRangeRun[] = [];
  let run: TargetRangeRun | null = null;
  for (const point of points) {
    const previous: TargetRangePoint | undefined = run?.points.at(-1);
    if (run && previous && !isSameFill(previous, point)) {
      run.endX = point.canvasx;
      run = null;
    }
    if (point.yLoIsNullOrNaN && point.yHiIsNullOrNaN) continue;
    if (!run) {
      run = { points: [], endX: null };
      runs.push(run);
    }
    run.points.push(point);
  }
  return runs;
}

function isSameFill(a: TargetRangePoint, b: TargetRangePoint): boolean {
  if (a.yLoIsNullOrNaN !== b.yLoIsNullOrNaN || a.yHiIsNullOrNaN !== b.yHiIsNullOrNaN) return false;
  const isFull = !a.yLoIsNullOrNaN && !a.yHiIsNullOrNaN;
  return isFull || (a.canvasyLo === b.canvasyLo && a.canvasyHi === b.canvasyHi);
}

function isNumber(value: number | null): boolean {
  return value !== null && !Number.isNaN(value);
}
