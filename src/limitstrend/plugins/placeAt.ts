import type { Area } from '#chart/ChartOptions.ts';

/** Runs at every drawing, and touches the element only when its place has changed. */
export function placeAt({ style }: HTMLElement, { x, y, w, h }: Area): void {
  const place = { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` };
  for (const [name, value] of Object.entries(place) as [keyof typeof place, string][]) {
    if (style[name] !== value) style[name] = value;
  }
}
