/*
 * Turns plain numbers and points into the strings that SVG path and transform attributes take,
 * without keeping any state.
 */
import type { Point } from './GeometryUtils.ts';

/** Texts of SVG attributes. */
export class SVGUtils {
  /** Lines through the points; a null breaks the line. */
  static getPathString(points: readonly (Point | null)[]): string {
    // A point starts a new line with M if it is the first or follows a null, and joins as an empty
    // string stand in for nulls: (0,0), null, (5,5) gives "M0 0 M5 5 ".
    return points
      .map((point, index) => point && `${points[index - 1] ? 'L' : 'M'}${point.x} ${point.y} `)
      .join('');
  }

  static getTransformTranslationString(translationX: number, translationY: number): string {
    return `translate(${translationX}, ${translationY})`;
  }

  /** Takes degrees. */
  static getTransformRotateString(rotation: number): string {
    return `rotate(${rotation})`;
  }

  static getTransformScaleString(scaleX: number, scaleY: number): string {
    return `scale(${scaleX}, ${scaleY})`;
  }

  static getTransformString(
    translationX: number,
    translationY: number,
    rotation: number,
    scaleX: number,
    scaleY: number,
  ): string {
    // SVG applies the rightmost entry first, so a shape is scaled and turned about its own origin
    // before it is moved.
    return [
      SVGUtils.getTransformTranslationString(translationX, translationY),
      SVGUtils.getTransformRotateString(rotation),
      SVGUtils.getTransformScaleString(scaleX, scaleY),
    ].join(' ');
  }
}
