/** Base of the trend's elements. */
export class CustomElementBase extends HTMLElement {
  #created = false;

  /**
   * A constructor may not touch its element's attributes or children yet, so an element is created when it
   * first enters the page.
   */
  connectedCallback(): void {
    if (!this.#created) {
      this.#created = true;
      this.createdCallback();
    }
  }

  /** Runs once for each element; derived elements build their parts here. */
  createdCallback(): void {}

  get hostElement(): HTMLElement {
    return this;
  }

  get hostElementStyle(): CSSStyleDeclaration {
    return this.hostElement.style;
  }

  /** The default also stands in for an empty attribute. */
  getAttributeOrDefault(name: string, defaultValue: string): string {
    return this.hostElement.getAttribute(name) || defaultValue;
  }
}
