import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { AnnotationCollectionData } from './AnnotationCollectionData.ts';
import { AxisCollectionData } from './AxisCollectionData.ts';
import type { AxisFormatter } from './AxisFormatter.ts';
import { DataModel } from './DataModel.ts';
import { EventCollectionData } from './EventCollectionData.ts';
import { EventDetailCollectionData } from './EventDetailCollectionData.ts';
import { HairlineCollectionData } from './HairlineCollectionData.ts';
import { LegendData } from './LegendData.ts';
import { TimeData } from './TimeData.ts';
import { TraceCanvasData } from './TraceCanvasData.ts';
import { TraceCollectionData } from './TraceCollectionData.ts';
import type { TrendChart } from './TrendChart.ts';
import type { TrendEventSource } from './TrendEventSource.ts';
import { TrendLayoutData } from './TrendLayoutData.ts';
import type { TrendLogger } from './TrendLogger.ts';

/** Makes the set of models of one trend. */
export class DataModelFactory {
  constructor(
    readonly logger: TrendLogger,
    readonly localisation: SorvikTsLocalisation,
    readonly eventSourcePromise: Promise<TrendEventSource> | null,
  ) {}

  createDataModels(): DataModel {
    const { logger, localisation } = this;
    return new DataModel(
      new TraceCanvasData(logger),
      new TraceCollectionData(logger),
      new AxisCollectionData(logger),
      new HairlineCollectionData(logger),
      new AnnotationCollectionData(logger, localisation),
      new EventDetailCollectionData(logger),
      new LegendData(logger),
      new TimeData(logger),
      new TrendLayoutData(logger),
      new EventCollectionData(logger, this.eventSourcePromise),
      logger,
      localisation,
    );
  }

  /** The parts listen to one another, so this order is also the order in which they react. */
  initializeDataModels(dataModel: DataModel, trazel: TrendChart, formatter: AxisFormatter): void {
    dataModel.initialize(trazel);
    dataModel.traceCanvas.initialize(dataModel);
    dataModel.axes.initialize(dataModel, formatter);
    dataModel.traces.initialize(dataModel);
    dataModel.hairlines.initialize(dataModel);
    dataModel.annotations.initialize(dataModel);
    dataModel.events.initialize(dataModel);
    dataModel.eventDetails.initialize(dataModel);
    dataModel.legend.initialize(dataModel);
    dataModel.timeData.initialize(dataModel);
    dataModel.trendLayout.initialize(dataModel);
  }
}
