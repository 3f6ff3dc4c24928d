/** An element that is placed on the chart by the pixel. */
export function positionedDiv(className: string): HTMLElement {
  const div = document.createElement('div');
  div.className = className;
  div.style.position = 'absolute';
  return div;
}
