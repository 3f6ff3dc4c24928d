/** Base of the trend's elements. */
export class CustomElementBase extends HTMLElement {
  constructor() {
    super();
    this.createdCallback();
  }

  /**
   * Runs once for each element; derived elements build their parts here, and set their fields here too, for an
   * initialiser would run after it. Outside the page, an element has no attributes or children yet.
   */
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
