import type { Range } from './ChartOptions.ts';

/** A time window and a value window for each axis; null stands for a direction that stays. */
export interface ZoomView {
  x: Range | null;
  y: readonly Range[] | null;
}

const DURATION = 200;

/** Moves a view from one place to another over several frames. */
export class ZoomAnimation {
  private frame = 0;

  constructor(
    from: ZoomView,
    readonly to: ZoomView,
    private readonly show: (view: ZoomView) => void,
    /** Runs once, at the end of the animation. */
    private readonly done: (isReplaced: boolean) => void,
  ) {
    const begin = performance.now();
    const step = (now: number) => {
      const left = 1 - (now - begin) / DURATION;
      if (left > 0) {
        this.frame = requestAnimationFrame(step);
        show(mixViews(to, from, Math.min(left, 1) ** 3));
      } else {
        this.end(false);
      }
    };
    this.frame = requestAnimationFrame(step);
  }

  /** Shows what it leads to, early if need be; true means that another zoom begins. */
  end(isReplaced: boolean): void {
    cancelAnimationFrame(this.frame);
    this.show(this.to);
    this.done(isReplaced);
  }
}

function mixViews(a: ZoomView, b: ZoomView, share: number): ZoomView {
  const mix = (range: Range, other: Range = range): Range => [
    range[0] + (other[0] - range[0]) * share,
    range[1] + (other[1] - range[1]) * share,
  ];
  return { x: a.x && mix(a.x, b.x ?? a.x), y: a.y?.map((range, axis) => mix(range, b.y?.[axis])) ?? null };
}
