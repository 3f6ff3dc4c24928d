import type { Chart } from './Chart.ts';
import type { Area } from './ChartOptions.ts';
import type { SeriesPoints } from './SeriesPoints.ts';
import type { ValueAxis } from './ValueAxis.ts';

/** Draws one series, or something that belongs to it. */
export type Plotter = (context: PlotterContext) => void;

export interface PlotterContext {
  points: SeriesPoints;
  /** The series' label. */
  setName: string;
  drawingContext: CanvasRenderingContext2D;
  color: string;
  strokeWidth: number;
  trazel: Chart;
  axis: ValueAxis;
  plotArea: Area;
  /** Place among the series that are drawn. */
  seriesIndex: number;
  seriesCount: number;
  /** The one series that is drawn alone. */
  singleSeriesName: string | undefined;
  allSeriesPoints: readonly SeriesPoints[];
}
