/** Sets a colour that was named outside. Where the browser doesn't know it, the default counts, not the colour before. */
export function setColor(
  style: CSSStyleDeclaration,
  property: 'color' | 'backgroundColor' | 'fill',
  color: string,
  defaultColor = '',
): void {
  style[property] = defaultColor;
  style[property] = color;
}
