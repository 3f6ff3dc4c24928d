import type { Chart } from './Chart.ts';
import type { ChartLayout } from './ChartLayout.ts';
import type { Area } from './ChartOptions.ts';
import type { Plotter } from './PlotterContext.ts';

/** Puts the chart's series on its canvas; each full redraw makes a new one. */
export class CanvasRenderer {
  constructor(
    readonly chart: Chart,
    readonly canvas: HTMLCanvasElement,
    readonly context: CanvasRenderingContext2D,
    readonly layout: ChartLayout,
  ) {}

  get area(): Area {
    return this.layout.plotArea;
  }

  render(): void {
    const { chart, context } = this;
    context.clearRect(0, 0, chart.width, chart.height);
    this.updatePoints();
    chart.option('underlay')?.(context, this.area, chart);
    this._renderLineChart();
  }

  /** Finds the series' samples in view and their places; runs before anything is drawn. */
  updatePoints(): void {
    this.layout.points = this.chart.pointsInView();
  }

  /** Draws all series, or a single one on a context of its own. */
  private _renderLineChart(seriesName?: string, context = this.context): void {
    this.clip();
    this._preRenderLineChart(seriesName, context);
    this.unclip();
    this.chart.fireEvent('preRender', { canvas: this.canvas, drawingContext: this.context });
    this.renderLines(seriesName, context);
  }

  private _preRenderLineChart(seriesName?: string, context = this.context): void {
    this.plot('prePlotter', seriesName, context);
  }

  /** Keeps drawing to the plot area and half a pixel around it. */
  clip(): void {
    const { x, y, w, h } = this.area;
    this.clipTo(x - 0.5, y - 0.5, w + 1, h + 1);
  }

  unclip(): void {
    this.chart.interactiveContext.restore();
    this.context.restore();
  }

  protected renderLines(seriesName: string | undefined, context: CanvasRenderingContext2D): void {
    this.clip();
    this.plot('plotter', seriesName, context);
    this.unclip();
  }

  protected clipTo(x: number, y: number, w: number, h: number): void {
    for (const context of [this.chart.interactiveContext, this.context]) {
      context.save();
      context.beginPath();
      context.rect(x, y, w, h);
      context.clip();
    }
  }

  /**
   * Each of the chart's plotters draws all series before the next one begins. A series with a plotter of its own is
   * drawn by that one alone, in the last turn.
   */
  protected plot(
    option: 'plotter' | 'prePlotter',
    singleSeriesName: string | undefined,
    context: CanvasRenderingContext2D,
    drawSeries: (seriesIndex: number, draw: () => void) => void = (_index, draw) => draw(),
  ): void {
    const { chart, layout } = this;
    const chartWide = chart.option(option) ?? [];
    const plotters = [chartWide].flat() as Plotter[];
    for (const [turn, chartPlotter] of plotters.entries()) {
      for (const [seriesIndex, points] of layout.points.entries()) {
        const setName = points.name;
        if (singleSeriesName != null && setName !== singleSeriesName) continue;
        const own = chart.seriesOption(option, setName);
        const isSpecial = own !== chartWide;
        if (isSpecial && turn < plotters.length - 1) continue;
        const color = chart.seriesOption('color', setName) ?? '';
        const strokeWidth = chart.seriesOption('strokeWidth', setName) ?? 0;
        drawSeries(seriesIndex, () => {
          context.save();
          context.strokeStyle = color;
          context.lineWidth = strokeWidth;
          (isSpecial ? (own as Plotter) : chartPlotter)({
            points,
            setName,
            drawingContext: context,
            color,
            strokeWidth,
            trazel: chart,
            axis: points.axis,
            plotArea: this.area,
            seriesIndex,
            seriesCount: layout.points.length,
            singleSeriesName,
            allSeriesPoints: layout.points,
          });
          context.restore();
        });
      }
    }
  }
}
