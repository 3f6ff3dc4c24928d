const DEFAULT_DONUT_COLORS = ['#7eb338', '#1792e5', '#ffc627', '#f37021', '#f15a4f', '#be271c'] as const;

/** The colour of a donut's sector, and of its swatch in the legend. */
export function donutColor(fillColor: string | null | undefined, index = 0): string {
  return fillColor ?? (DEFAULT_DONUT_COLORS[index % DEFAULT_DONUT_COLORS.length] as string);
}
