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
      for (const styles of elementClass.elementStyles) {
        const { styleSheet } = styles as CSSResult;
        const { adoptedStyleSheets } = document;
        if (styleSheet && !adoptedStyleSheets.includes(styleSheet)) adoptedStyleSheets.push(styleSheet);
      }
      return;
    }
    const page = globalThis as unknown as OlderRegistry;
    const register = () => page.document.registerElement?.(tag, elementClass);
    if (page.CustomElements?.ready) register();
    else document.addEventListener('WebComponentsReady', register, { once: true });
  }
}
