/** Sets an attribute, or removes it for null. Custom elements act on every write, so what stays is left alone. */
export function writeAttribute(element: Element, name: string, text: string | null): void {
  if (element.getAttribute(name) === text) return;
  if (text === null) element.removeAttribute(name);
  else element.setAttribute(name, text);
}
