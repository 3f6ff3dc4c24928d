import { CanvasRenderer } from '#chart/CanvasRenderer.ts';
import type { ChartLayout } from '#chart/ChartLayout.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { TrazelExtended } from './TrazelExtended.ts';

/** Draws the traces, each in a band of its own while the value axes are stacked. */
export class TrazelCanvasRendererExtended extends CanvasRenderer {
  constructor(
    protected readonly _dataModel: DataModel,
    chart: TrazelExtended,
    canvas: HTMLCanvasElement,
    context: CanvasRenderingContext2D,
    layout: ChartLayout,
  ) {
    super(chart, canvas, context, layout);
  }

  /** Keeps drawing to one of so many equal bands, counted from the top. */
  clipSeries(seriesIndex: number, seriesCount: number): void {
    const { x, y, w, h } = this.area;
    const height = h / seriesCount;
    this.clipTo(x - 0.5, y + seriesIndex * height + 1, w + 1, height - 2);
  }

  private _renderLineChartStacked(seriesName?: string, context = this.context): void {
    this.plot('plotter', seriesName, context, (seriesIndex, draw) => {
      this.clipSeries(seriesIndex, this.layout.points.length);
      draw();
      this.unclip();
    });
  }

  protected override renderLines(seriesName: string | undefined, context: CanvasRenderingContext2D): void {
    if (this._dataModel.axes.isStackedYAxis) this._renderLineChartStacked(seriesName, context);
    else super.renderLines(seriesName, context);
  }
}
