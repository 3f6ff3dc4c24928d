export interface Rgb {
  r: number;
  g: number;
  b: number;
}

let context: OffscreenCanvasRenderingContext2D | null = null;

/** The red, green and blue of a CSS colour, from 0 to 255; null for a text that is none. */
export function parseColor(text: string): Rgb | null {
  context ??= new OffscreenCanvas(1, 1).getContext('2d') as OffscreenCanvasRenderingContext2D;
  // A canvas ignores what it can't read, and writes what it can as #rrggbb or, if translucent, rgba(r, g, b, a).
  context.fillStyle = '#000';
  context.fillStyle = text;
  const once = String(context.fillStyle);
  context.fillStyle = '#fff';
  context.fillStyle = text;
  if (context.fillStyle !== once) return null;
  const parts = once.startsWith('#')
    ? [1, 3, 5].map((start) => Number.parseInt(once.slice(start, start + 2), 16))
    : (/^rgba\((\d+), (\d+), (\d+)/.exec(once)?.slice(1).map(Number) ?? []);
  const [r, g, b] = parts;
  return r == null || g == null || b == null ? null : { r, g, b };
}
