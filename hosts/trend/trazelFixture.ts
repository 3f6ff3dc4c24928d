/*
 * Builds the trend's real chart on real models in a small page element, either bare or filled with
 * rows. `createTrazel` stops before the start so that a test can still change the models;
 * `drawTrazel` goes on to reserve traces, start and load the data.
 */
import type { ChartOptions } from '#chart/ChartOptions.ts';
import type { ChartDataRows } from '#chart/DataTable.ts';
import { linePlotter } from '#chart/linePlotter.ts';
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { TrazelCanvasRendererExtended } from '#trend/extras/TrazelCanvasRendererExtended.ts';
import { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import { TrazelsCustomDataHandler } from '#trend/extras/TrazelsCustomDataHandler.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import { DataModelFactory } from '#trend/models/DataModelFactory.ts';
import { createChartElement } from './chartFixture.ts';
import { LoggerDouble } from './LoggerDouble.ts';
import { plainFormatter } from './TrendChartDouble.ts';

/** The trend's chart of 200 by 100 pixels on real models, not started yet. */
export function createTrazel(options: ChartOptions = {}): { model: DataModel; chart: TrazelExtended } {
  const localisation = SorvikTsLocalisation.instance;
  const factory = new DataModelFactory(new LoggerDouble(), localisation, null);
  const model = factory.createDataModels();
  // The chart needs the model to be built, and the factory needs the chart to finish the model,
  // hence the two steps. Options come last and may replace the plotter or the data handler.
  const chart = new TrazelExtended(
    model,
    TrazelCanvasRendererExtended,
    localisation,
    createChartElement(),
    null,
    { labels: [], plotter: [linePlotter], dataHandler: TrazelsCustomDataHandler, ...options },
  );
  factory.initializeDataModels(model, chart, plainFormatter);
  // The same size as the element from `createChartElement`; the two must change together.
  model.traceCanvas.setSize(200, 100);
  model.traceCanvas.animatedZooms = false;
  return { model, chart };
}

/** The same, started with a trace for each column of some rows. */
export function drawTrazel(rows: ChartDataRows, options: ChartOptions = {}): ReturnType<typeof createTrazel> {
  const trend = createTrazel(options);
  // One trace for each column after the time, reserved before the start and the first data.
  trend.model.traces.reserve((rows[0]?.length ?? 1) - 1);
  trend.model.start();
  trend.model.updateData(rows);
  return trend;
}
