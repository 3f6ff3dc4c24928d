/** Puts plain copies in the place of value elements: what is written into them by hand costs no more than that. */
export function withoutScript(elements: readonly HTMLElement[]): HTMLElement[] {
  const rename = (text: string) => text.replaceAll('zk-alpha', 'plain-alpha');
  for (const sheet of document.styleSheets) {
    for (const [index, { cssText }] of [...[...sheet.cssRules].entries()].reverse()) {
      if (cssText.includes('zk-alpha')) sheet.insertRule(rename(cssText), index + 1);
    }
  }
  return elements.map((element) => {
    const copy = document.createElement(rename(element.localName));
    for (const { name, value } of element.attributes) copy.setAttribute(name, value);
    copy.append(...element.childNodes);
    element.replaceWith(copy);
    return copy;
  });
}
