/** Gives an element the colours of the theme that the page's sheet for trends names; mostly it names none. */
export function applyTheme(element: HTMLElement): void {
  const theme = getComputedStyle(document.documentElement).getPropertyValue('--trend-theme').trim();
  if (theme) element.dataset.theme = theme;
}
