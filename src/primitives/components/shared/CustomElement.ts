import type { CSSResult, LitElement } from 'lit';

interface OlderRegistry {
  CustomElements?: { ready?: boolean };
  document: { registerElement?(tag: string, elementClass: CustomElementConstructor): void };
}

export class CustomElement {
  /** Defines a tag; the first class that is registered for it stays. */
  static registerCustomElement(
    tag: string,
    elementClass: CustomElementConstructor & Pick<typeof LitElement, 'elementStyles'>,
    options?: ElementDefinitionOptions,
  ): void {
    if (globalThis.customElements) {
      if (customElements.get(tag)) return;
      customElements.define(tag, elementClass, options);
      for (const styles of elementClass.elementStyles) addStyles(styles as CSSResult);
      return;
    }
    const page = globalThis as unknown as OlderRegistry;
    const register = () => page.document.registerElement?.(tag, elementClass);
    if (page.CustomElements?.ready) register();
    else document.addEventListener('WebComponentsReady', register, { once: true });
  }
}

/** Before all sheets of the page, whose rules win over equal ones: adopted sheets would come after them. */
function addStyles({ cssText }: CSSResult): void {
  const added = [...document.querySelectorAll('style[data-elements]')];
  if (added.some(({ textContent }) => textContent === cssText)) return;
  const style = document.createElement('style');
  style.dataset.elements = '';
  style.textContent = cssText;
  const last = added.at(-1);
  if (last) last.after(style);
  else document.head.prepend(style);
}
