import { html, unsafeCSS } from 'lit';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import styles from './FilterTabsElement.css?inline';

/** A row of filters with how much each lets through; one of them is chosen. */
export class FilterTabsElement extends Primitive {
  static override properties = {
    filterDisplayNames: { type: Array },
    filterValues: { type: Array },
    filterCounts: { type: Array },
    value: { type: String },
  };

  static override styles = unsafeCSS(styles);

  /** Captions, values and counts belong together by their place. */
  filterDisplayNames: string[] | null = [];
  filterValues: string[] | null = [];
  filterCounts: (number | null)[] | null = [];
  value: string | null = '';

  constructor() {
    super(Environment.logger);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-filtertabs', FilterTabsElement);
  }

  onClick(event: Event): void {
    const { value } = event.currentTarget as HTMLButtonElement;
    if (value === this.value) return;
    this.value = value;
    this.dispatchEvent(new CustomEvent('change', { bubbles: true }));
  }

  protected override render() {
    const values = this.filterValues ?? [];
    // The row is one stop of the Tab key: at the chosen filter, or at the first one.
    const stop = Math.max(values.indexOf(this.value ?? ''), 0);
    return html`<div class="filtertabs-container" role="tablist" aria-label="Filter" @keydown=${this.onKeydown}>
      ${values.map((value, place) => this.renderTab(value, place, place === stop))}
    </div>`;
  }

  private renderTab(value: string, place: number, isStop: boolean) {
    const isSelected = value === this.value;
    const count = this.filterCounts?.[place];
    return html`<button
      type="button"
      role="tab"
      class="filtertab ${isSelected ? `${value}-selected filtertab-selected` : ''}"
      .value=${value}
      aria-selected=${isSelected}
      tabindex=${isStop ? 0 : -1}
      @click=${this.onClick}
    >
      <div class="${value}-separator filtertab-separator"></div>
      <div class="${value}-text filtertab-text">${this.filterDisplayNames?.[place]}</div>
      <div class="${value}-count filtertab-count">${count == null ? '' : `(${count})`}</div>
    </button>`;
  }

  private onKeydown(event: KeyboardEvent): void {
    const tabs = [...this.querySelectorAll<HTMLElement>('.filtertab')];
    const from = tabs.indexOf(event.target as HTMLElement);
    const places: Record<string, number> = { ArrowLeft: from - 1, ArrowRight: from + 1, Home: 0, End: -1 };
    const to = places[event.key];
    if (to === undefined) return;
    event.preventDefault();
    tabs.at(to % tabs.length)?.focus();
  }
}
