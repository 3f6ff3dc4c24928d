/*
 * Puts a real trend element into the page and plays the mouse on it, for tests of plugins.
 * `createTrend` registers the element, gives it a fixed size and scale and fills it with rows;
 * `mouse`, `click` and `drag` then send events to whatever element lies at a point. Because the
 * place sits in the page's corner, page coordinates are also the trend's own pixels.
 */
import { SorvikTsLocalisation } from '#core/localisation/SorvikTsLocalisation.ts';
import { Trend } from '#trend/element/Trend.ts';
import type { TrazelExtended } from '#trend/extras/TrazelExtended.ts';
import type { DataModel } from '#trend/models/DataModel.ts';
import type { ChartDataRows } from '#trend/models/TrendChart.ts';
import type { TrendEventSource } from '#trend/models/TrendEventSource.ts';
import type { TrendPlugin } from '#trend/plugins/TrendPlugin.ts';
import type { TrendViewModelSet } from '#trend/viewmodels/TrendViewModelSet.ts';
import { LoggerDouble } from './LoggerDouble.ts';
import '#trend/styles/trend.css';

/** A trend with hairlines, whose parts a test can reach. */
export class TrendProbe extends Trend {
  get model(): DataModel {
    return this._dataModel;
  }

  get views(): TrendViewModelSet {
    return this._viewModels;
  }

  get chart(): TrazelExtended {
    return this._trendObject as TrazelExtended;
  }

  /**
   * The hairlines come before the inherited plugins.
   */
  override get activeTrazelsPlugins(): TrendPlugin[] {
    return [this._trazelsPlugins.hairlines, ...super.activeTrazelsPlugins];
  }
}

/**
 * Shared by all trends made here; `createTrend` empties it, so its lines belong to the latest one.
 */
export const logger = new LoggerDouble();

/**
 * A trend without axes in the page's corner: 400 by 200 pixels, which are the times 0 to 400,000 and, on each scale, the
 * values 0 to 200.
 */
export function createTrend(
  rows: ChartDataRows,
  events: Promise<TrendEventSource> | null = null,
): TrendProbe {
  logger.lines.length = 0;
  Trend.register(logger, SorvikTsLocalisation.instance, events);
  // A page accepts a custom element's name only once, and a second definition would throw.
  if (!customElements.get('plugin-probe')) customElements.define('plugin-probe', TrendProbe);
  const place = document.createElement('div');
  place.style.cssText = 'position: absolute; left: 0; top: 0; width: 400px; height: 200px';
  document.body.append(place);
  const trend = document.createElement('plugin-probe') as TrendProbe;
  // The element goes into the sized place before it is initialised, so it has its 400 by 200
  // pixels by then.
  place.append(trend);
  trend.initialize();
  const { axes, traces } = trend.model;
  axes.xAxis.visible = false;
  axes.yAxis.visible = false;
  // The first column is the time, so rows of three columns get the traces 0 and 1. Without rows
  // there are none.
  for (let id = 0; id < (rows[0]?.length ?? 1) - 1; id++) traces.add(id);
  trend.dataArray = rows;
  traces.setYAxisScale(0, 200);
  return trend;
}

/** Moves, presses or releases the mouse over whatever lies there. */
export function mouse(type: string, x: number, y: number, init: MouseEventInit = {}): void {
  // Outside the viewport there is no element, and the body gets the event.
  const target = document.elementFromPoint(x, y) ?? document.body;
  target.dispatchEvent(
    new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, ...init }),
  );
}

export function click(x: number, y: number, button = 0): void {
  // `buttons` is a bit mask, unlike `button`: the left one is 1, and any other is taken as the
  // right one, 2. On release none is held, which is the default 0.
  mouse('mousedown', x, y, { button, buttons: button === 0 ? 1 : 2 });
  mouse('mouseup', x, y, { button });
  mouse('click', x, y, { button });
}

export function drag(from: [number, number], ...to: [number, number][]): void {
  mouse('mousedown', ...from, { buttons: 1 });
  for (const point of to) mouse('mousemove', ...point, { buttons: 1 });
  // Releases at the last point, or where it was pressed if there are no moves. No click follows.
  mouse('mouseup', ...(to.at(-1) ?? from));
}
