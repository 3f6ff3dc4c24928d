import type { Range } from '#chart/ChartOptions.ts';
import type { LimitsTrendDataModel } from '#limitstrend/models/LimitsTrendDataModel.ts';
import type { LimitsTrendLogger } from '#limitstrend/models/LimitsTrendLogger.ts';
import { chartOf } from '#trend/extras/chartOf.ts';

/** What part of the value range a zoom shows, in percent from its low end. */
export interface ZoomedRangeDetails {
  zoomedMinPerc: number;
  zoomedMaxPerc: number;
}

/** How far from its end, in percent, a range that was moved by calculation may lie and still count as there. */
const TOLERANCE = 0.001;

/** Tells where a zoomed value range lies within the whole one, and moves it. */
export class LimitsTrendScrollbarViewModel {
  constructor(
    protected readonly _dataModel: LimitsTrendDataModel,
    protected readonly _logger: LimitsTrendLogger,
  ) {}

  /** In pixels; 0 is no scrollbar. */
  get verticalScrollbarWidth(): number {
    return this._dataModel.limitsTrendTrendLayout.verticalScrollbarWidth;
  }

  /** What part the first visible plot shows of its range; null for the whole. */
  getRangeDetails(): ZoomedRangeDetails | null {
    const { multiScale, traces } = this._dataModel;
    const axisInfo = multiScale ? traces.firstVisible?.yAxisInfo : traces.singleYAxisInfo;
    const [low, high] = axisInfo?.getDefaultVisibleRange() ?? [];
    const [min, max] = axisInfo?.getCurrentVisibleRange() ?? [];
    if (low == null || high == null || min == null || max == null) return null;
    const zoomedMinPerc = (100 * (min - low)) / (high - low);
    const zoomedMaxPerc = (100 * (max - low)) / (high - low);
    const size = zoomedMaxPerc - zoomedMinPerc;
    const isPart = zoomedMinPerc > -TOLERANCE && zoomedMaxPerc < 100 + TOLERANCE && size < 100 - TOLERANCE;
    return isPart && size > 0 ? { zoomedMinPerc, zoomedMaxPerc } : null;
  }

  /** Every scale shows as much as before, from the same relative place down. */
  setZoomedPan(topPerc: number): void {
    const chart = chartOf(this._dataModel);
    chart.endAnimation();
    // The operator may still hold the scrollbar after the zoom has been reset.
    if (!chart.isZoomed('y')) return;
    const windows = chart.yRanges;
    for (const { axisInfo, index } of chart.axisInfos()) {
      const [low, high] = axisInfo.getDefaultVisibleRange();
      const [min, max] = windows[index] as Range;
      if (low == null || high == null) continue;
      const start = Math.max(low, high - (topPerc / 100) * (high - low) - (max - min));
      windows[index] = [start, start + max - min];
    }
    chart.zoomY(windows);
  }
}
