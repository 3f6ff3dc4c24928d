/*
 * Shows a value as the filled part of a ring by laying an arc-shaped mask over a coloured square.
 * A draw measures, places the fixed parts, the state and the target marker, then starts a
 * transition whose frames move the mask, the cap and the number together. Frames record their
 * value in `currentDisplayedValue`, where the next transition starts, so a change on the way
 * doesn't jump. Value and target share the same conversion to a limited angle.
 */
import { html, unsafeCSS } from 'lit';
import { GeometryUtils } from '#primitives/components/radial-components/GeometryUtils.ts';
import { RadialBaseComponent } from '#primitives/components/radial-components/RadialBaseComponent.ts';
import { SVGUtils } from '#primitives/components/radial-components/SVGUtils.ts';
import { interpolate } from '#primitives/components/radial-components/Transition.ts';
import { CustomElement } from '#primitives/components/shared/CustomElement.ts';
import { Environment } from '#primitives/components/shared/Environment.ts';
import styles from './RadialGaugeElement.css?inline';

const FULL_TURN = 2 * Math.PI;

/** The state of every value below `value`. */
export interface GaugeBreakpoint {
  value: number;
  state: string;
}

/**
 * One value as a ring that fills clockwise between a minimum and a maximum, with a marker for its target.
 * No page of this repository uses it.
 */
export class RadialGaugeElement extends RadialBaseComponent {
  static override properties = {
    units: { type: String },
    gaugeValue: { type: Number },
    minimum: { type: Number },
    maximum: { type: Number },
    target: { type: Number },
    breakpoints: { type: Array },
  };

  static override styles = unsafeCSS(styles);

  /**
   * Shared by all gauges and only counted up, so an id isn't given out twice, even after a gauge
   * is gone.
   */
  private static maskCount = 0;

  gaugeValue: number | null = 0;
  minimum = 0;
  maximum = 100;
  target: number | null = 85;
  breakpoints: GaugeBreakpoint[] | null = [
    { value: 33.3, state: 'urgent' },
    { value: 66.6, state: 'warning' },
    { value: 100, state: 'normal' },
  ];

  /** The value that is drawn now; during a transition it lies on the way to `value`. */
  currentDisplayedValue = 0;

  private readonly maskId = RadialGaugeElement.generateMaskId();
  /**
   * The arc inside the mask; the coloured layer shows just where this path is filled.
   */
  private maskPath!: SVGPathElement;
  private valueLayer!: SVGGElement;
  private valueCap!: SVGPathElement;
  private indicator!: SVGGElement;

  constructor() {
    super(Environment.logger, Environment.localisation);
  }

  static register(): void {
    CustomElement.registerCustomElement('zk-radialgauge', RadialGaugeElement);
  }

  /** Each gauge's mask has an id of its own, since the drawing finds it by that id in the whole page. */
  static generateMaskId(): string {
    RadialGaugeElement.maskCount += 1;
    return `radial-gauge-mask-${RadialGaugeElement.maskCount}`;
  }

  /**
   * The rectangles form a square of one unit around the centre, which is scaled to the ring's size
   * later. The mask has no id here; it gets one when the elements are initialised.
   */
  protected override render() {
    return html`<svg role="img">
      <defs>
        <linearGradient id="grad1" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#fff" stop-opacity="0" />
          <stop offset="1" stop-color="#fff" stop-opacity="0.2" />
        </linearGradient>
        <linearGradient id="grad2" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#fff" stop-opacity="0.4" />
          <stop offset="1" stop-color="#fff" stop-opacity="0.2" />
        </linearGradient>
      </defs>
      <g class="radial-centered-elements">
        <mask class="radial-gauge-value-mask"><path class="value-mask-path" fill="#fff" /></mask>
        <path class="radial-gauge-background" />
        <g class="radial-gauge-value-parent">
          <g class="radial-gauge-value">
            <rect class="color-element" x="-0.5" y="-0.5" width="1" height="1" />
            <rect class="gradient-left" x="-0.5" y="-0.5" width="0.5" height="1" fill="url(#grad2)" />
            <rect class="gradient-right" x="0" y="-0.5" width="0.5" height="1" fill="url(#grad1)" />
          </g>
        </g>
        <path class="radial-gauge-value-cap" />
        <g class="radial-gauge-indicator">
          <line class="radial-gauge-indicator-line" y1="-8" y2="15" />
          <path class="radial-gauge-indicator-triangle" d="M-5.5 -8L5.5 -8L0 0Z" />
        </g>
        <text class="radial-gauge-value-text" dy="0.35em"></text>
        <text class="radial-gauge-units-text" dy="0.35em"></text>
      </g>
    </svg>`;
  }

  override initialiseElements(): void {
    this.graphic = this.querySelector('svg') as SVGSVGElement;
    this.centeredGroup = this.find('radial-centered-elements');
    this.backgroundPath = this.find('radial-gauge-background');
    this.valueText = this.find('radial-gauge-value-text');
    this.unitsText = this.find('radial-gauge-units-text');
    this.maskPath = this.find('value-mask-path');
    this.valueLayer = this.find('radial-gauge-value');
    this.valueCap = this.find('radial-gauge-value-cap');
    this.indicator = this.find('radial-gauge-indicator');
    // The mask's id and the reference to it have to be set alike; with differing ids the arc would
    // no longer cut the coloured layer.
    this.find('radial-gauge-value-mask').id = this.maskId;
    this.find('radial-gauge-value-parent').setAttribute('mask', `url(#${this.maskId})`);
  }

  /**
   * `beforeRender` goes first because the arcs, the marker and the scale below depend on the radii
   * it measures.
   */
  override doRender(): void {
    this.beforeRender();
    this.renderBackgroundArc();
    this.renderUnitsText();
    this.renderState();
    this.renderIndicator();
    this.startValueTransition();
  }

  renderState(): void {
    // State and description follow the new value at once, while the ring is still on its way
    // there.
    const state = this.getBreakpointState(this.gaugeValue);
    if (state == null) this.valueLayer.removeAttribute('data-radial-gauge-state');
    else this.valueLayer.setAttribute('data-radial-gauge-state', state);
    this.describe(this.getValueString(this.gaugeValue), this.title, state);
  }

  renderIndicator(): void {
    // Set in both directions, so the marker comes back when a target follows a null one.
    this.indicator.style.visibility = this.target == null ? 'hidden' : 'visible';
    if (this.target == null) return;
    // With the default limits a target of 85 lies at 1.7π, or 306 degrees: about 0.81 radii left
    // of the centre and 0.59 above it.
    const angle = this.getDrawnAngle(this.target);
    const { x, y } = GeometryUtils.convertPolarToCartesianCoordinates(this.outerRadius, angle);
    const place = SVGUtils.getTransformTranslationString(x, y);
    const direction = SVGUtils.getTransformRotateString((angle * 360) / FULL_TURN);
    // The marker is turned about its own origin, the tip of its triangle, and then moved. The tip
    // therefore touches the outer edge and points to the centre.
    this.indicator.setAttribute('transform', `${place} ${direction}`);
  }

  startValueTransition(): void {
    // The layer is one unit wide, so scaling it by the diameter makes it just cover the ring.
    const diameter = 2 * this.outerRadius;
    this.valueLayer.setAttribute('transform', SVGUtils.getTransformScaleString(diameter, diameter));
    this.transition.start(
      this.transitionTime,
      this.getTransitionTween(this.currentDisplayedValue, this.gaugeValue),
    );
  }

  /**
   * A null value empties the ring towards 0, but its text disappears with the first frame. From 0
   * to 25 with the default limits, progress 0.5 shows 12.5 and fills the ring up to π/4.
   */
  getTransitionTween(fromValue: number, toValue: number | null): (progress: number) => void {
    return (progress) => {
      const value = interpolate(fromValue, toValue ?? 0, progress);
      this.currentDisplayedValue = value;
      const angle = this.getDrawnAngle(value);
      this.maskPath.setAttribute('d', this.getArcPath(0, angle));
      this.valueCap.setAttribute('d', this.getArcCapPath(angle));
      // Near the end the text takes the target value itself, so the slow last part of the easing
      // doesn't hold back the final number.
      this.renderValueText(toValue == null || progress > 0.98 ? toValue : value);
    };
  }

  getBreakpointState(value: number | null): string | null {
    // The first larger breakpoint wins, so the list has to be in ascending order. The comparison
    // is strict: with the defaults 33.3 is already "warning", and 100 or more has no state. Null
    // is looked up as 0.
    return this.breakpoints?.find((breakpoint) => breakpoint.value > (value ?? 0))?.state ?? null;
  }

  getAngleForValue(value: number): number {
    // Not limited here: between 0 and 100, 25 gives π/2, 150 gives 3π and -25 gives -π/2.
    return ((value - this.minimum) / (this.maximum - this.minimum)) * FULL_TURN;
  }

  /** At most one turn, so that nothing beyond the limits looks like a value between them. */
  private getDrawnAngle(value: number): number {
    const angle = this.getAngleForValue(value);
    // Equal limits divide by zero. A value on them gives NaN and is drawn as 0; any other gives an
    // infinite angle, which is cut to a full turn. Values under the minimum keep a negative angle
    // and fill the ring anticlockwise.
    return Number.isNaN(angle) ? 0 : Math.min(Math.max(angle, -FULL_TURN), FULL_TURN);
  }
}
