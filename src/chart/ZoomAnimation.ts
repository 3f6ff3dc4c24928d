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
    show: (view: ZoomView) => void,
    /** Runs once, at the end of the animation. */
    private readonly done: (isReplaced: boolean) => void,
  ) {
    const begin = performance.now();
    const step = (now: number) => {
      const left = Math.max(0, 1 - (now - begin) / DURATION);
      if (left > 0) {
        this.frame = requestAnimationFrame(step);
        show(mixViews(to, from, Math.min(left, 1) ** 3));
      } else {
        show(to);
        done(false);
      }
    };
    this.frame = requestAnimationFrame(step);
  }

  /** Ends it early; true means that another zoom begins. */
  end(isReplaced: boolean): void {
    cancelAnimationFrame(this.frame);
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
