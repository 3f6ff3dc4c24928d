/*
 * Builds a limits trend's models without a page: a plain object takes the place of the element,
 * and a chart double that of the chart. The plant is attached to the object, the bridge joins the
 * object to the model, and the factory then joins the model to the chart.
 */
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { LimitsTrendDataObjectHelper } from '#limitstrend/bridge/LimitsTrendDataObjectHelper.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import { LimitsTrendDataModelFactory } from '#limitstrend/models/LimitsTrendDataModelFactory.ts';
import { LimitsTrendLoggerDouble } from './limitsTrendFixture.ts';
import { plainFormatter, TrendChartDouble } from './TrendChartDouble.ts';
import type { TrendDataObjectDouble } from './TrendDataObjectDouble.ts';

/** The models of a limits trend on a chart double, wired to a plant in the order in which the element does it. */
export function createConnectedTrend(plant: Pick<TrendDataObjectDouble, 'attach'> | null): {
  model: LimitsTrendDataModel;
  chart: TrendChartDouble;
  bridge: LimitsTrendDataObjectHelper;
  logger: LimitsTrendLoggerDouble;
  element: object;
} {
  const logger = new LimitsTrendLoggerDouble();
  const factory = new LimitsTrendDataModelFactory(logger, SorvikTsLocalisation.instance, null);
  const model = factory.createDataModels();
  const bridge = new LimitsTrendDataObjectHelper(logger);
  const chart = new TrendChartDouble();
  const element = {};
  // Has to precede the bridge's initialisation, which gets the same object. With a null plant the
  // object stays without a binding.
  plant?.attach(element);
  // Registered before the bridge and the models are initialised, so configuration that arrives
  // during those calls isn't missed.
  model.addSignalListener('configurationDataReceived', () => model.start());
  bridge.initialize(model, element);
  factory.initializeDataModels(model, chart, plainFormatter);
  return { model, chart, bridge, logger, element };
}
