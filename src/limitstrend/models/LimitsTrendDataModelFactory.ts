import type { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { AnnotationCollectionData } from '#trend/models/AnnotationCollectionData.ts';
import { AxisCollectionData } from '#trend/models/AxisCollectionData.ts';
import type { AxisFormatter } from '#trend/models/AxisFormatter.ts';
import { DataModelFactory } from '#trend/models/DataModelFactory.ts';
import { EventCollectionData } from '#trend/models/EventCollectionData.ts';
import { EventDetailCollectionData } from '#trend/models/EventDetailCollectionData.ts';
import type { TrendChart } from '#trend/models/TrendChart.ts';
import type { TrendEventSource } from '#trend/models/TrendEventSource.ts';
import { LimitsTrendAlarmData } from './LimitsTrendAlarmData.ts';
import { LimitsTrendDataCache } from './LimitsTrendDataCache.ts';
import { LimitsTrendDataModel } from './LimitsTrendDataModel.ts';
import { LimitsTrendHairlineCollectionData } from './LimitsTrendHairlineCollectionData.ts';
import { LimitsTrendLegendData } from './LimitsTrendLegendData.ts';
import type { LimitsTrendLogger } from './LimitsTrendLogger.ts';
import { LimitsTrendSessionConfigData } from './LimitsTrendSessionConfigData.ts';
import { LimitsTrendTimeData } from './LimitsTrendTimeData.ts';
import { LimitsTrendTraceCanvasData } from './LimitsTrendTraceCanvasData.ts';
import { LimitsTrendTraceCollectionData } from './LimitsTrendTraceCollectionData.ts';
import { LimitsTrendTrendLayoutData } from './LimitsTrendTrendLayoutData.ts';

/** Makes the set of models of one limits trend, which never has events. */
export class LimitsTrendDataModelFactory extends DataModelFactory {
  declare readonly logger: LimitsTrendLogger;

  constructor(
    logger: LimitsTrendLogger,
    localisation: SorvikTsLocalisation,
    eventSourcePromise: Promise<TrendEventSource> | null,
  ) {
    super(logger, localisation, eventSourcePromise);
  }

  override createDataModels(): LimitsTrendDataModel {
    const { logger, localisation } = this;
    return new LimitsTrendDataModel(
      new LimitsTrendDataCache(logger),
      new LimitsTrendTraceCanvasData(logger),
      new LimitsTrendTraceCollectionData(logger),
      new AxisCollectionData(logger),
      new LimitsTrendHairlineCollectionData(logger),
      new AnnotationCollectionData(logger, localisation),
      new EventDetailCollectionData(logger),
      new LimitsTrendLegendData(logger),
      new LimitsTrendTimeData(logger),
      new LimitsTrendTrendLayoutData(logger),
      new EventCollectionData(logger, null),
      new LimitsTrendAlarmData(logger),
      new LimitsTrendSessionConfigData(logger),
      logger,
      localisation,
    );
  }

  /** The cache listens to the other models, so it comes after them. */
  override initializeDataModels(
    dataModel: LimitsTrendDataModel,
    chart: TrendChart,
    formatter: AxisFormatter,
  ): void {
    super.initializeDataModels(dataModel, chart, formatter);
    dataModel.dataCache.initialize(dataModel);
    dataModel.alarmData.initialize(dataModel);
  }
}
