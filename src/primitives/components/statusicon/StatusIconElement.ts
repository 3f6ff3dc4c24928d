/*
 * Draws an icon by looking up the status text in a table of templates. The table is built once,
 * when the module loads, from draw, which makes the frame and the accessible name, and disc, which
 * makes the round ground.
 */
import { html, nothing, svg, type TemplateResult, unsafeCSS } from 'lit';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { Status } from '#primitives/interfaces/IStatusIcon.ts';
import styles from './StatusIconElement.css?inline';

const GREY = '#a0a0a0';

/**
 * The Record type makes the compiler ask for a drawing when a status is added. GREY has to stand
 * above, since the table reads it at once; the functions below are hoisted.
 */
const DRAWINGS: Readonly<Record<Status, TemplateResult>> = {
  [Status.blank]: draw('', svg``),
  [Status.ok]: draw(
    'OK',
    svg`${disc('#7eb338', '#00000059')}<path d="M4 8.5l2.75 2.75l5.25-6" fill="none" stroke="#fff" stroke-width="2"/>`,
  ),
  [Status.failed]: draw(
    'failed',
    svg`${disc('#b9261c', '#ffffff80')}<path d="M4.75 4.75l6.5 6.5m0-6.5l-6.5 6.5" stroke="#fff" stroke-width="2"/>`,
  ),
  [Status.unknown]: draw(
    'unknown',
    svg`${disc('#b9261c', '#ffffff80')}
      <path d="M5.5 6.25a2.5 2.5 0 1 1 3.75 2.2q-1.25.7-1.25 1.8M8 11v2" fill="none" stroke="#fff" stroke-width="2"/>`,
  ),
  [Status.marginal]: draw(
    'marginal',
    // Not the yellow of high alarms
    svg`${disc('#eba06f', '#00000080')}<rect x="3" y="6.5" width="10" height="3" rx="1.5"/>`,
  ),
  [Status.disabled]: draw(
    'disabled',
    svg`${disc('#e0e0e0cc', GREY)}<circle cx="8" cy="8" r="4" fill=${GREY} />`,
  ),
  [Status.simulation]: draw(
    'simulation',
    svg`${disc('#ffffffcc', GREY)}<path d="M5 3l8 5l-8 5z" fill="#808080"/>`,
  ),
};

/** The state of a piece of equipment; any other text draws nothing. */
export class StatusIconElement extends Primitive {
  static override properties = { status: { type: String } };
  static override styles = unsafeCSS(styles);

  status: string | null = null;

  constructor() {
    super(Environment.logger);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-statusicon', StatusIconElement);
  }

  protected override render() {
    const status = this.status ?? '';
    // Only the table's own keys count, so a text such as 'constructor' finds nothing inherited.
    // Null becomes '', which is no key either, and case matters: 'ok' is drawn, 'OK' isn't.
    return Object.hasOwn(DRAWINGS, status) ? DRAWINGS[status as Status] : nothing;
  }
}

/**
 * An empty label hides the icon from screen readers, yet the svg still takes its place.
 */
function draw(label: string, content: TemplateResult): TemplateResult {
  return html`<svg class="statusicon" viewBox="0 0 16 16" role="img" aria-label=${label} aria-hidden=${!label}>
    ${content}
  </svg>`;
}

/**
 * The ring's radius of 7.5 with the default stroke width of 1 covers 7 to 8, so it ends at the
 * disc's edge and isn't cut off by the view box.
 */
function disc(fill: string, ring: string): TemplateResult {
  return svg`<circle cx="8" cy="8" r="8" fill=${fill} /><circle cx="8" cy="8" r="7.5" fill="none" stroke=${ring} />`;
}
