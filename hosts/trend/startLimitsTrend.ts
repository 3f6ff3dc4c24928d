import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { LimitsTrend } from '#limitstrend/element/LimitsTrend.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import { LimitsTrendLoggerDouble } from './limitsTrendFixture.ts';
import { TrendDataObjectDouble } from './TrendDataObjectDouble.ts';
import '#core/styles/theme.css';
import '#limitstrend/styles/limitstrend.css';
import '#trend/styles/trend.css';

export interface StartedTrend {
  trend: LimitsTrend;
  chart: TrazelExtended;
  plant: TrendDataObjectDouble;
  logger: LimitsTrendLoggerDouble;
  /** Takes the trend out of the page. */
  remove(): void;
}

interface TrendOptions {
  width?: number;
  height?: number;
  /** The custom properties, which the element reads from `data-trendproperties`. */
  properties?: object;
  systemTrend?: boolean;
  settings?: Partial<TrendDataObjectDouble['settings']>;
  /** Changes the plant before the trend hears of it. */
  prepare?(plant: TrendDataObjectDouble): void;
}

/** A limits trend in the page, fed by a plant, with its first data on the screen. */
export async function startLimitsTrend(options: TrendOptions = {}): Promise<StartedTrend> {
  const { width = 600, height = 300, properties = {}, systemTrend = false, settings, prepare } = options;
  const logger = new LimitsTrendLoggerDouble();
  LimitsTrend.register(logger, SorvikTsLocalisation.instance);
  const place = document.createElement('div');
  place.style.cssText = `position: absolute; left: 0; top: 0; width: ${width}px; height: ${height}px`;
  document.body.append(place);

  const trend = document.createElement('zk-limits-trend') as LimitsTrend;
  trend.dataset.trendproperties = JSON.stringify(properties);
  trend.dataset.systemTrend = String(systemTrend);
  const plant = new TrendDataObjectDouble();
  Object.assign(plant.settings, settings);
  prepare?.(plant);
  plant.attach(trend);
  place.append(trend);
  trend.initialize();
  await new Promise<void>((resolve) => {
    trend.limitsTrendDataModel.addSignalListener('firstDataRendered', () => resolve());
  });
  return {
    trend,
    chart: trend.limitsTrendDataModel.trazel as TrazelExtended,
    plant,
    logger,
    remove: () => {
      trend.dispose();
      place.remove();
    },
  };
}
