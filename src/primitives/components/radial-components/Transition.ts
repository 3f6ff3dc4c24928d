const STEEPNESS = 10;

/** Slow, fast, slow again: 0 at 0, 1 at 1. */
export function easeInOut(time: number): number {
  if (time <= 0 || time >= 1) return time <= 0 ? 0 : 1;
  return time < 0.5 ? 2 ** (STEEPNESS * (2 * time - 1)) / 2 : 1 - 2 ** (STEEPNESS * (1 - 2 * time)) / 2;
}

/** What a transition from one number to the next shows on its way. A number that can't be left or reached is skipped. */
export function interpolate(from: number, to: number, progress: number): number {
  return Number.isFinite(to - from) ? from + (to - from) * progress : to;
}

/** Draws frame by frame, with a progress that ends at exactly 1. A new start takes the place of what runs. */
export class Transition {
  private frame = 0;

  start(milliseconds: number, draw: (progress: number) => void): void {
    this.stop();
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
      draw(1);
      return;
    }
    const begin = performance.now();
    const next = (now: number) => {
      const time = (now - begin) / milliseconds;
      if (time < 1) this.frame = requestAnimationFrame(next);
      draw(easeInOut(time));
    };
    this.frame = requestAnimationFrame(next);
  }

  stop(): void {
    cancelAnimationFrame(this.frame);
  }
}
