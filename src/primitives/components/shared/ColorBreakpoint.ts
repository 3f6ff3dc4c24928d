export const ColorBreakpointType = { Unknown: 0, Discrete: 1, Continuous: 2 } as const;
export type ColorBreakpointType = (typeof ColorBreakpointType)[keyof typeof ColorBreakpointType];

/** What a value is compared with; undefined where the rule leaves it out. */
type Bound = number | string | null | undefined;

/** One rule of a colour format, such as `3:green`, `10-20:amber` or `"on":#00ff00`. */
export class ColorBreakpoint {
  readonly type: ColorBreakpointType = ColorBreakpointType.Unknown;
  readonly constant: Bound;
  readonly lowerBound: Bound;
  readonly upperBound: Bound;
  readonly color: string = '';

  constructor(piece: string) {
    const [rule = '', color, ...excess] = piece.split(':');
    const bounds = rule.split('-');
    if (color === undefined || excess.length > 0 || bounds.length > 2) return;
    this.color = unquote(color.trim()) ?? color.trim();
    if (bounds.length === 1) {
      this.type = ColorBreakpointType.Discrete;
      this.constant = readBound(rule);
    } else {
      this.type = ColorBreakpointType.Continuous;
      [this.lowerBound, this.upperBound] = bounds.map(readBound);
    }
  }

  getColorIfMatch(value: unknown): string | null {
    return this.isMatch(value) ? this.color : null;
  }

  isMatch(value: unknown): boolean {
    switch (this.type) {
      case ColorBreakpointType.Discrete:
        return this.constant === undefined || value === this.constant;
      case ColorBreakpointType.Continuous:
        return (
          (this.lowerBound === undefined || isAtMost(this.lowerBound, value)) &&
          (this.upperBound === undefined || isAtMost(value, this.upperBound))
        );
      default:
        return false;
    }
  }
}

function readBound(text: string): Bound {
  const bound = text.trim();
  if (bound === '') return undefined;
  if (bound === 'null') return null;
  return unquote(bound) ?? Number.parseFloat(bound);
}

function unquote(text: string): string | undefined {
  return /^"(.*)"$/s.exec(text)?.[1];
}

/** Two texts compare as texts, anything else as numbers. */
function isAtMost(low: unknown, high: unknown): boolean {
  return typeof low === 'string' && typeof high === 'string' ? low <= high : Number(low) <= Number(high);
}
