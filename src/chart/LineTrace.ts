import type { PixelColumns } from './ChartLayout.ts';
import type { Area } from './ChartOptions.ts';
import type { CanvasPoint } from './GestureContext.ts';
import type { SeriesPoints } from './SeriesPoints.ts';

export interface TraceOptions {
  strokeWidth: number;
  /** Dash and gap lengths; empty for a solid line. */
  strokePattern: readonly number[];
  /** Each value holds until the next sample. */
  step: boolean;
  /** The line goes on across rows without a value. */
  bridge: boolean;
}

/** With more rows in one of the screen's pixel columns, a line is a blur from its lowest to its highest value. */
const CROWDED = 4;
/** How far lines are drawn beyond the plot area, where the clip hides their ends. */
const MARGIN = 20;

/**
 * Draws one line through any number of samples. Where they crowd a pixel column, it gets an upright bar from the lowest
 * to the highest of them: no spike is lost, and bars one pixel wide are the cheapest lines that a canvas has.
 */
export class LineTrace {
  /** Where samples were drawn; of a crowded column only the lowest and the highest. */
  readonly samples: CanvasPoint[] = [];
  /** The samples between two gaps, which no line reaches. */
  readonly lonePoints: CanvasPoint[] = [];
  private readonly tops: Float64Array;
  private readonly bottoms: Float64Array;
  /** The last sample. */
  private x = 0;
  private y = 0;
  private step = false;
  /** The line goes on from the last sample. */
  private isOpen = false;
  private isLone = false;
  /** The canvas path ends at the last sample. */
  private isPenDown = false;

  constructor(
    private readonly context: CanvasRenderingContext2D,
    private readonly area: Area,
    private readonly columns: PixelColumns,
  ) {
    const count = columns.starts.length - 1;
    this.tops = new Float64Array(count).fill(Number.POSITIVE_INFINITY);
    this.bottoms = new Float64Array(count).fill(Number.NEGATIVE_INFINITY);
  }

  draw(points: SeriesPoints, { strokeWidth, strokePattern, step, bridge }: TraceOptions): void {
    const { context } = this;
    const { starts } = this.columns;
    const { start, end } = points.samples;
    this.step = step;

    context.beginPath();
    this.drawRows(points, start, Math.min(starts[0] as number, end), bridge);
    let barColumn = -2;
    for (let column = 0; column < starts.length - 1; column++) {
      const from = Math.max(starts[column] as number, start);
      const to = Math.min(starts[column + 1] as number, end);
      if (to - from <= CROWDED) this.drawRows(points, from, to, bridge);
      else if (this.drawCrowd(points, from, to, bridge, column, barColumn === column - 1)) barColumn = column;
    }
    this.drawRows(points, Math.max(starts.at(-1) as number, start), end, bridge);
    this.endLine();

    context.lineWidth = strokeWidth;
    context.setLineDash(strokePattern as number[]);
    context.stroke();
    this.drawBars(strokeWidth);
  }

  private drawRows(points: SeriesPoints, from: number, to: number, bridge: boolean): void {
    const { values, absent, start } = points.samples;
    for (let row = from; row < to; row++) {
      if (!Number.isNaN(values[row])) this.lineTo(points.canvasx(row - start), points.canvasy(row - start));
      else if (!(bridge && absent[row])) this.endLine();
    }
  }

  /** Gives the column its bar, unless it holds fewer than two numbers; tells whether it did. */
  private drawCrowd(
    points: SeriesPoints,
    from: number,
    to: number,
    bridge: boolean,
    column: number,
    isAfterBar: boolean,
  ): boolean {
    const { values, absent, start } = points.samples;
    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    for (let row = from; row < to; row++) {
      const value = values[row] as number;
      if (value < low) low = value;
      if (value > high) high = value;
    }
    // Gaps inside the column are too small to see; those at its ends part it from its neighbours.
    let first = from;
    for (; first < to && Number.isNaN(values[first]); first++) {
      if (!(bridge && absent[first])) this.endLine();
    }
    let last = to - 1;
    let isParted = false;
    for (; last > first && Number.isNaN(values[last]); last--) isParted ||= !(bridge && absent[last]);

    const isBar = first < last;
    if (isBar) {
      const y = points.canvasy(first - start);
      const joins = this.isOpen && isAfterBar;
      if (!joins) this.lineTo(points.canvasx(first - start), y);
      const ends = [low, high].map((value) => this.area.y + points.axis.toFraction(value) * this.area.h);
      // A bar reaches to where the one before it ended, so that there is no hole between them.
      this.tops[column] = Math.min(...ends, joins ? this.y : y);
      this.bottoms[column] = Math.max(...ends, joins ? this.y : y);
      this.x = points.canvasx(last - start);
      this.y = points.canvasy(last - start);
      for (const end of ends) this.samples.push({ x: this.x, y: end });
      this.isOpen = true;
      this.isLone = false;
      this.isPenDown = false;
    } else if (first < to) {
      this.lineTo(points.canvasx(first - start), points.canvasy(first - start));
    }
    if (isParted) this.endLine();
    return isBar;
  }

  private lineTo(x: number, y: number): void {
    if (this.isOpen) {
      if (this.step) {
        this.drawSegment(this.x, this.y, x, this.y);
        this.drawSegment(x, this.y, x, y);
      } else {
        this.drawSegment(this.x, this.y, x, y);
      }
    }
    this.isLone = !this.isOpen;
    this.isOpen = true;
    this.x = x;
    this.y = y;
    this.samples.push({ x, y });
  }

  private endLine(): void {
    if (this.isLone) this.lonePoints.push({ x: this.x, y: this.y });
    this.isOpen = false;
    this.isLone = false;
    this.isPenDown = false;
  }

  /** Draws what is near the plot area: dashes along a line to a far sample would take seconds. */
  private drawSegment(x0: number, y0: number, x1: number, y1: number): void {
    const { x, y, w, h } = this.area;
    let from = 0;
    let to = 1;
    const cut = (start: number, length: number, low: number, high: number) => {
      if (length === 0) {
        if (start < low || start > high) to = -1;
        return;
      }
      const [near, far] = length > 0 ? [low, high] : [high, low];
      from = Math.max(from, (near - start) / length);
      to = Math.min(to, (far - start) / length);
    };
    cut(x0, x1 - x0, x - MARGIN, x + w + MARGIN);
    cut(y0, y1 - y0, y - MARGIN, y + h + MARGIN);
    if (from < to) {
      if (from > 0 || !this.isPenDown) this.context.moveTo(x0 + (x1 - x0) * from, y0 + (y1 - y0) * from);
      this.context.lineTo(x0 + (x1 - x0) * to, y0 + (y1 - y0) * to);
    }
    this.isPenDown = from < to && to === 1;
  }

  private drawBars(strokeWidth: number): void {
    const { context, tops, bottoms } = this;
    const { ratio, first } = this.columns;
    // A line several pixels wide spreads each bar over as many columns.
    const width = Math.max(1, Math.round(strokeWidth * ratio));
    const before = width >> 1;
    context.beginPath();
    for (let column = 0; column < tops.length; column++) {
      let top = Number.POSITIVE_INFINITY;
      let bottom = Number.NEGATIVE_INFINITY;
      for (let near = column - before; near < column - before + width; near++) {
        top = Math.min(top, tops[near] ?? top);
        bottom = Math.max(bottom, bottoms[near] ?? bottom);
      }
      if (top > bottom) continue;
      const x = (first + column + 0.5) / ratio;
      context.moveTo(x, top - strokeWidth / 2);
      context.lineTo(x, bottom + strokeWidth / 2);
    }
    context.lineWidth = 1 / ratio;
    context.setLineDash([]);
    context.stroke();
  }
}
