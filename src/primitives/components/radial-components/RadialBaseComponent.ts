import { arc } from 'd3-shape';
import type { ElementLocalisation, ElementLogger } from '#primitives/components/shared/Environment.ts';
import { Primitive } from '#primitives/components/shared/Primitive.ts';
import { GeometryUtils, type Point } from './GeometryUtils.ts';
import { SVGUtils } from './SVGUtils.ts';
import { Transition } from './Transition.ts';

const FULL_TURN = 2 * Math.PI;
/** Size of a wide figure, in parts of the font size. */
const FIGURE_WIDTH = 0.64;
const FIGURE_HEIGHT = 0.72;
const SMALLEST_TEXT = 12;

/**
 * A ring with a value in its middle and a text under it, which is the element's title. Sizes are in pixels, angles in
 * radians from the top, clockwise.
 */
export abstract class RadialBaseComponent extends Primitive {
  units = '';
  suffix: string | null = '';
  precision: number | null = 0;
  prefixText: string | null = '';

  readonly outerPadding = 10;
  readonly thickness = 6;
  /** In milliseconds. */
  readonly transitionTime = 1000;
  readonly valueTextSize = 48;
  readonly unitsTextSize = 16;
  readonly unitsTextBottomPadding = 10;

  width = 0;
  height = 0;
  outerRadius = 0;
  innerRadius = 0;
  centerPoint: Point | null = null;

  protected readonly transition = new Transition();
  protected graphic!: SVGSVGElement;
  protected centeredGroup!: SVGGElement;
  protected backgroundPath!: SVGPathElement;
  protected valueText!: SVGTextElement;
  protected unitsText!: SVGTextElement;

  private readonly sizeObserver = new ResizeObserver(() => {
    const { clientWidth, clientHeight } = this.graphic;
    if (clientWidth !== this.width || clientHeight !== this.height) this.doRender();
  });

  /** The localisation has no use here: a ring's value is written alike in every language. */
  constructor(logger: ElementLogger, _localisation: ElementLocalisation) {
    super(logger);
  }

  static override get observedAttributes(): string[] {
    return [...super.observedAttributes, 'title'];
  }

  /** Finds the parts of the drawing, once they are there. */
  abstract initialiseElements(): void;

  /** Draws everything for the current size and properties. */
  abstract doRender(): void;

  override attributeChangedCallback(name: string, old: string | null, text: string | null): void {
    super.attributeChangedCallback(name, old, text);
    if (name === 'title') this.requestUpdate();
  }

  override dispose(): void {
    super.dispose();
    this.sizeObserver.disconnect();
    this.transition.stop();
  }

  protected override firstUpdated(): void {
    this.initialiseElements();
  }

  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    this.doRender();
    this.sizeObserver.observe(this.graphic);
  }

  beforeRender(): void {
    this.width = this.graphic.clientWidth;
    this.height = this.graphic.clientHeight;
    this.outerRadius = Math.max(0, Math.min(this.width, this.height) / 2 - this.outerPadding);
    this.innerRadius = Math.max(0, this.outerRadius - this.thickness);
    this.centerPoint = { x: this.width / 2, y: this.height / 2 };
    const { x, y } = this.centerPoint;
    this.centeredGroup.setAttribute('transform', SVGUtils.getTransformTranslationString(x, y));
  }

  /** A text too long for the ring ends in an ellipsis; the element's tip tells it whole. */
  renderUnitsText(): void {
    const offset = (this.outerRadius - this.unitsTextBottomPadding) / 2 + this.valueTextSize / 4;
    this.unitsText.setAttribute('transform', SVGUtils.getTransformString(0, offset, 0, 1, 1));
    const bottom = offset + (FIGURE_HEIGHT * this.unitsTextSize) / 2;
    const room = 2 * Math.sqrt(Math.max(0, this.innerRadius ** 2 - bottom ** 2));
    const length = Math.floor(room / (FIGURE_WIDTH * SMALLEST_TEXT));
    const cutTitle = length > 1 ? `${this.title.slice(0, length - 1)}…` : '';
    this.unitsText.textContent = this.title.length > length ? cutTitle : this.title;
    this.limitFontSize(this.unitsText, this.unitsTextSize, room / (FIGURE_WIDTH * this.title.length));
  }

  /** A text too long for the ring gets smaller. */
  renderValueText(value: number | null): void {
    const text = this.getValueString(value);
    this.valueText.textContent = text;
    const diagonal = Math.hypot(FIGURE_WIDTH * text.length, FIGURE_HEIGHT);
    const room = 2 * (this.innerRadius - this.thickness);
    this.limitFontSize(this.valueText, this.valueTextSize, room / diagonal);
  }

  renderBackgroundArc(): void {
    this.backgroundPath.setAttribute('d', this.getArcPath(0, FULL_TURN));
  }

  /** The sector of the ring between two angles; a full turn or more is the whole ring. */
  getArcPath(fromAngle: number, toAngle: number): string {
    const { innerRadius, outerRadius } = this;
    return arc()({ innerRadius, outerRadius, startAngle: fromAngle, endAngle: toAngle }) ?? '';
  }

  /** The line across the ring at an angle. */
  getArcCapPath(angle: number): string {
    return SVGUtils.getPathString(
      [this.innerRadius, this.outerRadius].map((radius) =>
        GeometryUtils.convertPolarToCartesianCoordinates(radius, angle),
      ),
    );
  }

  getValueString(value: number | null | undefined): string {
    if (value == null) return '';
    const decimals = Math.min(Math.max(this.precision || 0, 0), 100);
    return `${this.prefixText ?? ''}${value.toFixed(decimals)}${this.suffix ?? ''}`;
  }

  protected find<T extends SVGElement>(className: string): T {
    return this.querySelector(`.${className}`) as T;
  }

  /** What the drawing tells who can't see it. */
  protected describe(...facts: (string | null)[]): void {
    this.graphic.setAttribute('aria-label', facts.filter(Boolean).join(' '));
  }

  private limitFontSize(element: SVGTextElement, size: number, limit: number): void {
    element.style.fontSize = limit < size ? `${Math.max(SMALLEST_TEXT, limit)}px` : '';
  }
}
