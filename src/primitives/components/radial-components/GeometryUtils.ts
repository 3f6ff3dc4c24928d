export interface Point {
  x: number;
  y: number;
}

export class GeometryUtils {
  /** Angles are in radians, 0 straight up and growing clockwise. */
  static convertPolarToCartesianCoordinates(radius: number, angle: number): Point {
    const fromRight = angle - Math.PI / 2;
    return { x: radius * Math.cos(fromRight), y: radius * Math.sin(fromRight) };
  }

  /**
   * Where the line through p1 and p2 meets the line through q1 and q2, with its place on the way from p1 (0) to p2 (1);
   * null for parallel lines, and with `isBetweenPoints` for a place outside that way.
   */
  static getLineLineIntersection(
    p1x: number,
    p1y: number,
    p2x: number,
    p2y: number,
    q1x: number,
    q1y: number,
    q2x: number,
    q2y: number,
    isBetweenPoints = false,
  ): (Point & { relativeOffset: number }) | null {
    const determinant = (p1x - p2x) * (q1y - q2y) - (p1y - p2y) * (q1x - q2x);
    if (determinant === 0) return null;
    const offset = ((p1x - q1x) * (q1y - q2y) - (p1y - q1y) * (q1x - q2x)) / determinant;
    if (isBetweenPoints && (offset < 0 || offset > 1)) return null;
    return { x: p1x + offset * (p2x - p1x), y: p1y + offset * (p2y - p1y), relativeOffset: offset };
  }
}
