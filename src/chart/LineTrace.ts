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
  /** Marks are wanted on all samples, not only on those that no line reaches. */
  markAll: boolean;
}

/** With more rows in one of the screen's pixel columns, a line is a blur from its lowest to its highest value. */
const CROWDED = 4;
/** How far lines are drawn beyond the plot area, where the clip hides their ends. */
const MARGIN = 20;

/**
 * Draws one line through any number of samples, column by column of the screen's pixels. A few samples in a column are joined
 * as they are; a crowd becomes an upright bar from its lowest to its highest value:
 *
 *     few   •                  crowded     │
 *            ╲    •──•                    ││ │
 *             •──╱                       ││ ││
 *
 * No spike is lost, a bar reaches to where the one before it ended, and bars one pixel wide are the cheapest lines that a
 * canvas has. The joined samples are one canvas path, which is dashed as the line is; the bars are a second, solid one.
 */
export class LineTrace {
  /** Where samples want a mark; of a crowded column the lowest and the highest. */
  readonly marks: CanvasPoint[] = [];
  /** The last sample; after a bar its row stands in for its place, which is seldom needed. */
  private x = 0;
  private y = 0;
  private lastRow = -1;
  /** The line goes on from the last sample. */
  private isOpen = false;
  /** No line has reached the last sample. */
  private isLone = false;
  /** The canvas path ends at the last sample. */
  private isPenDown = false;

  constructor(
    private readonly context: CanvasRenderingContext2D,
    private readonly points: SeriesPoints,
    private readonly area: Area,
    private readonly columns: PixelColumns,
    private readonly options: TraceOptions,
  ) {}

  draw(): void {
    const { context } = this;
    const { strokeWidth, strokePattern } = this.options;
    const { starts, lows, highs } = this.columns;
    const { start, end } = this.points.samples;
    // A column without a bar has no value between the two.
    lows.fill(Number.POSITIVE_INFINITY);
    highs.fill(Number.NEGATIVE_INFINITY);

    context.beginPath();
    // Beside the columns lie the samples from which the line enters the plot area.
    this.drawRows(start, Math.min(starts[0] as number, end));
    let barColumn = -2;
    for (let column = 0; column < starts.length - 1; column++) {
      const from = Math.max(starts[column] as number, start);
      const to = Math.min(starts[column + 1] as number, end);
      if (to - from <= CROWDED) this.drawRows(from, to);
      else if (this.drawCrowd(from, to, column, barColumn === column - 1)) barColumn = column;
    }
    this.drawRows(Math.max(starts.at(-1) as number, start), end);
    this.endLine();

    context.lineWidth = strokeWidth;
    context.setLineDash(strokePattern as number[]);
    context.stroke();
    if (barColumn >= 0) this.drawBars();
  }

  private drawRows(from: number, to: number): void {
    const { values, start } = this.points.samples;
    for (let row = from; row < to; row++) {
      if (!Number.isNaN(values[row])) {
        this.lineTo(this.points.canvasx(row - start), this.points.canvasy(row - start));
      } else if (this.isGap(row)) {
        this.endLineAt(row);
      }
    }
  }

  /** Gives the column its bar, unless it holds fewer than two numbers; tells whether it did. */
  private drawCrowd(from: number, to: number, column: number, isAfterBar: boolean): boolean {
    const { points } = this;
    const { values, start } = points.samples;
    // Gaps inside the column are too small to see; those at its ends part it from its neighbours.
    let first = from;
    for (; first < to && Number.isNaN(values[first]); first++) if (this.isGap(first)) this.endLineAt(first);
    let last = to - 1;
    let isParted = false;
    for (; last > first && Number.isNaN(values[last]); last--) isParted ||= this.isGap(last);

    const isBar = first < last;
    if (isBar) {
      const joins = isAfterBar && this.isOpen;
      if (!joins) this.lineTo(points.canvasx(first - start), points.canvasy(first - start));
      // A bar reaches to where the one before it ended, so that there is no hole between them.
      let low = values[joins ? this.lastRow : first] as number;
      let high = low;
      // The one loop that meets every sample.
      for (let row = first; row <= last; row++) {
        const value = values[row] as number;
        if (value < low) low = value;
        if (value > high) high = value;
      }
      this.columns.lows[column] = low;
      this.columns.highs[column] = high;
      this.lastRow = last;
      this.isOpen = true;
      this.isLone = false;
      this.isPenDown = false;
      if (this.options.markAll) {
        const x = points.canvasx(last - start);
        this.marks.push({ x, y: this.points.placeOf(low) }, { x, y: this.points.placeOf(high) });
      }
    } else if (first < to) {
      this.lineTo(points.canvasx(first - start), points.canvasy(first - start));
    }
    if (isParted) this.endLine();
    return isBar;
  }

  private isGap(row: number): boolean {
    return !(this.options.bridge && this.points.samples.absent[row]);
  }

  /** A value that holds until the next sample also holds until one without a number. */
  private endLineAt(gap: number): void {
    if (this.options.step && this.isOpen) {
      this.findPlace();
      const x = this.points.canvasx(gap - this.points.samples.start);
      this.drawSegment(this.x, this.y, x, this.y);
      // Too short a line would not be seen.
      this.isLone &&= x - this.x < 1;
    }
    this.endLine();
  }

  private findPlace(): void {
    if (this.lastRow < 0) return;
    this.x = this.points.canvasx(this.lastRow - this.points.samples.start);
    this.y = this.points.canvasy(this.lastRow - this.points.samples.start);
    this.lastRow = -1;
  }

  private lineTo(x: number, y: number): void {
    this.findPlace();
    if (this.isOpen) {
      const cornerX = this.options.step ? x : this.x;
      this.drawSegment(this.x, this.y, cornerX, this.y);
      this.drawSegment(cornerX, this.y, x, y);
    }
    this.isLone = !this.isOpen;
    this.isOpen = true;
    this.x = x;
    this.y = y;
    if (this.options.markAll) this.marks.push({ x, y });
  }

  private endLine(): void {
    if (this.isLone && !this.options.markAll) this.marks.push({ x: this.x, y: this.y });
    this.lastRow = -1;
    this.isOpen = false;
    this.isLone = false;
    this.isPenDown = false;
  }

  /** Draws what is near the plot area: dashes along the way to a far sample would take seconds. */
  private drawSegment(x0: number, y0: number, x1: number, y1: number): void {
    const { x, y, w, h } = this.area;
    const [left, right, top, bottom] = [x - MARGIN, x + w + MARGIN, y - MARGIN, y + h + MARGIN];
    const [dx, dy] = [x1 - x0, y1 - y0];
    let from = 0;
    let to = 1;
    if (x0 < left || x0 > right || x1 < left || x1 > right) {
      const [a, b] = [(left - x0) / dx, (right - x0) / dx];
      from = Math.max(from, Math.min(a, b));
      to = Math.min(to, Math.max(a, b));
    }
    if (y0 < top || y0 > bottom || y1 < top || y1 > bottom) {
      const [a, b] = [(top - y0) / dy, (bottom - y0) / dy];
      from = Math.max(from, Math.min(a, b));
      to = Math.min(to, Math.max(a, b));
    }
    this.isPenDown &&= from === 0;
    if (from < to) {
      if (!this.isPenDown) this.context.moveTo(x0 + dx * from, y0 + dy * from);
      this.context.lineTo(x0 + dx * to, y0 + dy * to);
    }
    this.isPenDown = from < to && to === 1;
  }

  private drawBars(): void {
    const { context, points } = this;
    const { strokeWidth, strokePattern } = this.options;
    const { ratio, first, lows, highs } = this.columns;
    // A line several pixels wide spreads each bar over as many columns.
    const width = Math.max(1, Math.round(strokeWidth * ratio));
    const before = width >> 1;
    context.beginPath();
    for (let column = 0; column < lows.length; column++) {
      let low = lows[column] as number;
      let high = highs[column] as number;
      for (let near = Math.max(0, column - before); width > 1 && near < column - before + width; near++) {
        if ((lows[near] as number) < low) low = lows[near] as number;
        if ((highs[near] as number) > high) high = highs[near] as number;
      }
      if (low > high) continue;
      const end = points.placeOf(low);
      const other = points.placeOf(high);
      const top = Math.min(end, other);
      const bottom = Math.max(end, other);
      const x = (first + column + 0.5) / ratio;
      // A calm line keeps its dashes; whatever stands out is drawn.
      if (bottom - top <= strokeWidth && isDashGap(strokePattern, x)) continue;
      context.moveTo(x, top - strokeWidth / 2);
      context.lineTo(x, bottom + strokeWidth / 2);
    }
    context.lineWidth = 1 / ratio;
    context.setLineDash([]);
    context.stroke();
  }
}

function isDashGap(pattern: readonly number[], x: number): boolean {
  let rest = x % pattern.reduce((sum, length) => sum + length, 0);
  for (const [index, length] of pattern.entries()) {
    rest -= length;
    if (rest < 0) return index % 2 === 1;
  }
  return false;
}
