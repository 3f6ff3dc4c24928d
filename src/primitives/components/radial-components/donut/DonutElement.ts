/*
 * Draws coloured values as sectors that follow each other round a ring, and moves from what is on
 * screen to the new state. A draw first measures, rebuilds the sectors if the colours changed and
 * sums the total; the final angles are then worked out from that total. Frames write what they
 * show into `renderState`, so a draw that interrupts a transition continues from there. A value,
 * its sector, its cap and its angle share one index, which filtering leaves unchanged.
 */
import { html, unsafeCSS } from 'lit';
import { RadialBaseComponent } from '#primitives/components/radial-components/RadialBaseComponent.ts';
import { interpolate } from '#primitives/components/radial-components/Transition.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import styles from './DonutElement.css?inline';

export interface DonutValue {
  value: number;
  color: string;
}

/** What is drawn at one moment: a sector's colour and angle by its place in the list, and the total. */
interface DonutRenderState {
  colors: string[];
  angles: number[];
  total: number;
}

/** A list of values as the sectors of one ring, with their total in its middle. */
export class DonutElement extends RadialBaseComponent {
  static override properties = {
    values: { type: Array },
    filters: { type: Array },
    prefixText: { type: String },
    suffix: { type: String },
    precision: { type: Number },
    units: { type: String },
    label: { type: String },
  };

  static override styles = unsafeCSS(styles);

  values: DonutValue[] | null = [];
  /** Places in `values` that are left out. */
  filters: number[] | null = [];
  /**
   * Goes into the accessible description alone; the text drawn under the total is the element's
   * title.
   */
  label: string | null = '';
  total = 0;

  private renderState = this.createInitialRenderState();
  private valueContainer!: SVGGElement;
  private capContainer!: SVGGElement;

  constructor() {
    super(Environment.logger, Environment.localisation);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-donut', DonutElement);
  }

  protected override render() {
    return html`<div class="donut">
      <svg class="svg-size" role="img">
        <g class="radial-centered-elements">
          <path class="donut-background" />
          <g class="donut-value-container"></g>
          <g class="donut-value-cap-container"></g>
          <text class="donut-value-text" dy="0.35em"></text>
          <text class="donut-label-text" dy="0.35em"></text>
        </g>
      </svg>
    </div>`;
  }

  override initialiseElements(): void {
    this.graphic = this.find('svg-size');
    this.centeredGroup = this.find('radial-centered-elements');
    this.backgroundPath = this.find('donut-background');
    this.valueContainer = this.find('donut-value-container');
    this.capContainer = this.find('donut-value-cap-container');
    this.valueText = this.find('donut-value-text');
    this.unitsText = this.find('donut-label-text');
  }

  /**
   * Measuring has to come first, since the later steps use the radii and the total it sets. The
   * description tells the final total at once, not the numbers passing by during the transition.
   */
  override doRender(): void {
    this.beforeRender();
    this.renderBackgroundArc();
    this.renderUnitsText();
    this.describe(this.label, this.getValueString(this.total), this.title);
    this.startValuesTransition();
  }

  override beforeRender(): void {
    super.beforeRender();
    const values = this.values ?? [];
    const colors = values.map(({ color }) => color);
    // Colours alone decide on a rebuild. With the same colours the paths stay and move on from
    // their present angles; another colour, order or length makes all sectors grow from zero
    // again.
    if (this.hasSimpleArrayChanged(colors, this.renderState.colors)) this.createElements();
    this.total = this.getTotalOfValues(values);
  }

  /** Starts again with one empty sector for each value. */
  createElements(): void {
    this.renderState = this.createInitialRenderState();
    const sectors = (this.values ?? []).map(({ color }) => {
      this.renderState.colors.push(color);
      this.renderState.angles.push(0);
      const sector = createPath();
      sector.setAttribute('fill', color);
      return sector;
    });
    this.valueContainer.replaceChildren(...sectors);
    // One cap for each sector, in the same order, because the tween addresses both by index.
    this.capContainer.replaceChildren(...sectors.map(createPath));
  }

  startValuesTransition(): void {
    this.transition.start(
      this.transitionTime,
      this.getTransitionTween(this.renderState, this.getFinalRenderState()),
    );
  }

  getTransitionTween(from: DonutRenderState, to: DonutRenderState): (progress: number) => void {
    // `from` is the very object that the frames below overwrite. Its start values are kept apart
    // here, or each frame would start from the previous one and the movement would no longer
    // follow the easing.
    const fromAngles = [...from.angles];
    const fromTotal = from.total;
    return (progress) => {
      // Where the sector before ended in this frame. Values 1 and 3 aim at angles of π/2 and 3π/2;
      // coming from zero, at progress 0.5 they are drawn from 0 to π/4 and from π/4 to π, so no
      // gap opens between them.
      let end = 0;
      this.renderState.angles = to.angles.map((toAngle, index) => {
        const angle = interpolate(fromAngles[index] ?? 0, toAngle, progress);
        this.valueContainer.children[index]?.setAttribute('d', this.getArcPath(end, end + angle));
        end += angle;
        this.capContainer.children[index]?.setAttribute('d', this.getArcCapPath(end));
        return angle;
      });
      // The easing passes 0.98 after about 73 % of the time, so the number settles while the
      // sectors still creep to their end.
      this.renderState.total = progress > 0.98 ? to.total : interpolate(fromTotal, to.total, progress);
      this.renderValueText(this.renderState.total);
    };
  }

  getFinalRenderState(): DonutRenderState {
    const values = this.values ?? [];
    // Relies on `this.total` being up to date, which `beforeRender` sees to.
    return {
      colors: values.map(({ color }) => color),
      angles: values.map(({ value }, index) => this.getAngleForValue(value, index, this.total)),
      total: this.total,
    };
  }

  /** Not a number as soon as one of the values isn't: a sum without it would look complete. */
  getTotalOfValues(values: readonly DonutValue[]): number {
    // Filtering comes before adding, so the indexes are still places in `values`, and an excluded
    // entry that isn't a number doesn't spoil the sum.
    return values
      .filter((_, index) => !this.isFiltered(index))
      .reduce((total, { value }) => (typeof value === 'number' ? total + value : Number.NaN), 0);
  }

  getAngleForValue(value: number, index: number, total: number): number {
    // A total of 0 or one that isn't a number gives no finite angle, and the sector is empty. A
    // filtered value also gets 0 but keeps its place, so its sector shrinks away instead of
    // shifting the others.
    const angle = (2 * Math.PI * value) / total;
    return Number.isFinite(angle) && !this.isFiltered(index) ? angle : 0;
  }

  isFiltered(index: number): boolean {
    return this.filters?.includes(index) ?? false;
  }

  hasSimpleArrayChanged(one: readonly unknown[], other: readonly unknown[]): boolean {
    return one.length !== other.length || one.some((item, index) => item !== other[index]);
  }

  createInitialRenderState(): DonutRenderState {
    return { colors: [], angles: [], total: 0 };
  }
}

function createPath(): SVGPathElement {
  // The SVG namespace is needed: a plain `createElement('path')` would make an unknown HTML
  // element that draws nothing.
  return document.createElementNS('http://www.w3.org/2000/svg', 'path');
}
