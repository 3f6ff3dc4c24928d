import { ColorBreakpoint } from './ColorBreakpoint.ts';

/** Colours by value, read from a format such as `0:red,10-20:amber,:grey`; the first rule that fits wins. */
export class ColorBreakpoints {
  readonly breakpoints: readonly ColorBreakpoint[];

  constructor(format: string | null) {
    this.breakpoints = format?.split(',').map((piece) => new ColorBreakpoint(piece)) ?? [];
  }

  getColor(value: unknown): string | null {
    return this.breakpoints.find((breakpoint) => breakpoint.isMatch(value))?.color ?? null;
  }
}
