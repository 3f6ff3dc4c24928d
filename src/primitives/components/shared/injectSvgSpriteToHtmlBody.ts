import iconSheet from '#primitives/symbol-defs.svg?raw';

/** Keeps the icons in the page, where an alarm finds its own also while the server can't be reached. */
export function injectSvgSpriteToHtmlBody(id = 'symbol-defs', sheet = iconSheet): void {
  if (document.getElementById(id)) return;
  const container = document.createElement('div');
  container.id = id;
  container.innerHTML = sheet;
  document.body.append(container);
}
