/*
 * Pixel snapping: a line of odd width has its middle on half a pixel, one of even width on a whole pixel. Positions and
 * widths are in page pixels, but snap to the screen's own pixels, of which a page pixel may hold one and a half.
 */
const pixelRatio = () => globalThis.devicePixelRatio || 1;

function screenWidth(lineWidth: number, ratio: number): number {
  return ratio === 1 ? lineWidth : Math.max(1, Math.round(lineWidth * ratio));
}

function halfPixel(lineWidth: number, ratio: number): number {
  return (screenWidth(lineWidth, ratio) % 2) / 2;
}

/** The nearest pixel, for a line of odd width half a pixel less. */
export function sharpenHalfDown(position: number, lineWidth: number): number {
  const ratio = pixelRatio();
  return (Math.round(position * ratio) - halfPixel(lineWidth, ratio)) / ratio;
}

/** The nearest pixel, for a line of odd width half a pixel more. */
export function sharpenHalfUp(position: number, lineWidth: number): number {
  const ratio = pixelRatio();
  return (Math.round(position * ratio) + halfPixel(lineWidth, ratio)) / ratio;
}

/** The pixel that holds the position, for a line of odd width its middle. */
export function sharpenHalf(position: number, lineWidth: number): number {
  const ratio = pixelRatio();
  return (Math.floor(position * ratio) + halfPixel(lineWidth, ratio)) / ratio;
}

export function sharpenRound(position: number): number {
  const ratio = pixelRatio();
  return Math.round(position * ratio) / ratio;
}

/** The width at which both edges of a snapped line are sharp. */
export function sharpenWidth(lineWidth: number): number {
  const ratio = pixelRatio();
  return screenWidth(lineWidth, ratio) / ratio;
}
