/**
 * Puts positioned elements on top of all others in their parent, the last one topmost. Those in order already stay where
 * they are: an element that is moved within the page loses the press of a click under way.
 */
export function stackElements(parent: HTMLElement, elements: readonly HTMLElement[]): void {
  let above: HTMLElement | null = null;
  for (const element of elements.toReversed()) {
    const isInPlace =
      element.parentNode === parent &&
      (!above || element.compareDocumentPosition(above) & Node.DOCUMENT_POSITION_FOLLOWING);
    if (!isInPlace) parent.insertBefore(element, above);
    above = element;
  }
}
