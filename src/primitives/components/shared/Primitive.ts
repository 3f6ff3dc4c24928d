import { LitElement } from 'lit';
import type { ElementLogger } from './Environment.ts';
import { LogGroups } from './LogGroups.ts';

/**
 * The base of every element. An element renders into itself, so the page's style sheets reach its parts; its own
 * `static styles` apply to the whole page once its tag is registered.
 */
export class Primitive extends LitElement {
  protected static jsonAttributes: ReadonlySet<string> = new Set();

  readonly logger: ElementLogger;
  private readonly stateClasses = new Map<string, boolean>();
  private isShowingState = false;

  constructor(logger: ElementLogger) {
    super();
    this.logger = logger;
  }

  static override get observedAttributes(): string[] {
    const attributes = super.observedAttributes;
    const declared = [...this.elementProperties].filter(
      ([, { type, converter }]) => !converter && (type === Array || type === Object),
    );
    this.jsonAttributes = new Set(declared.map(([name]) => String(name).toLowerCase()));
    return [...attributes, 'class'];
  }

  /** Tells the element's own listeners; the event neither bubbles nor can be cancelled. */
  fireEvent(name: string, detail: unknown = null): void {
    this.dispatchEvent(new CustomEvent(name, { detail }));
  }

  /** Ends what the element has started; runs whenever it leaves the document. */
  dispose(): void {}

  /** Sets or takes away a class that tells the element's state, whatever else the page writes into the attribute. */
  protected showState(name: string, isOn: boolean): void {
    if (this.stateClasses.get(name) === isOn) return;
    this.stateClasses.set(name, isOn);
    this.isShowingState = true;
    this.classList.toggle(name, isOn);
    this.isShowingState = false;
  }

  /** The element itself, without the children that a page wrote or copied along with it. */
  protected override createRenderRoot(): HTMLElement {
    this.replaceChildren();
    return this;
  }

  /** An element that was moved updates again, which attaches what `dispose` has detached. */
  override connectedCallback(): void {
    super.connectedCallback();
    if (this.hasUpdated) this.requestUpdate();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.dispose();
  }

  /** A list or record that can't be read leaves the old one in place. */
  override attributeChangedCallback(name: string, old: string | null, text: string | null): void {
    if (name === 'class') {
      if (this.isShowingState) return;
      for (const [state, isOn] of this.stateClasses) this.classList.toggle(state, isOn);
      return;
    }
    const { jsonAttributes } = this.constructor as typeof Primitive;
    if (text != null && jsonAttributes.has(name) && !isJson(text)) {
      this.logger.warn(LogGroups.binding, `${this.localName}: the attribute "${name}" is not valid JSON`);
    } else {
      super.attributeChangedCallback(name, old, text);
    }
    this.onAttributeWritten();
  }

  /** The host has written an attribute other than the class, perhaps with its old value. */
  protected onAttributeWritten(): void {}
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}
