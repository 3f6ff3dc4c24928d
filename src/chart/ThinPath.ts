/**
 * A canvas path for far more points than the screen has pixel columns: of the points in one column it keeps the first, the
 * highest, the lowest and the last.
 */
export class ThinPath {
  private column = Number.NaN;
  private x = 0;
  private top = 0;
  private bottom = 0;
  private last = 0;

  constructor(
    private readonly context: CanvasRenderingContext2D,
    /** Screen pixels in a page pixel. */
    private readonly pixelRatio: number,
  ) {}

  moveTo(x: number, y: number): void {
    this.end();
    this.context.moveTo(x, y);
  }

  lineTo(x: number, y: number): void {
    const column = Math.floor(x * this.pixelRatio);
    if (column !== this.column) {
      this.end();
      this.context.lineTo(x, y);
      this.column = column;
      this.top = y;
      this.bottom = y;
    }
    this.top = Math.min(this.top, y);
    this.bottom = Math.max(this.bottom, y);
    this.x = x;
    this.last = y;
  }

  /** Draws what the last column keeps back; call it after the last point. */
  end(): void {
    if (Number.isNaN(this.column)) return;
    for (const y of [this.top, this.bottom, this.last]) this.context.lineTo(this.x, y);
    this.column = Number.NaN;
  }
}
