import { SorvikUtils } from '#core/utils/SorvikUtils.ts';
import { TraceCanvasData } from '#trend/models/TraceCanvasData.ts';
import type { ChartAxis } from '#trend/models/TrendChart.ts';
import type { TrendLogger } from '#trend/models/TrendLogger.ts';

/** The plot; on a touch panel a drag pans it, elsewhere it draws a zoom rectangle. */
export class LimitsTrendTraceCanvasData extends TraceCanvasData {
  constructor(logger: TrendLogger) {
    super(logger);
    this.panMode = SorvikUtils.onOTP();
  }

  /**
   * Changes the whole time window or, with `y`, the plots' scales, out of a zoom if need be: a zoom keeps its values whatever
   * the scales are, and in one the trend asks for no samples of another window.
   */
  unzoomToChange(change: () => void, axis: ChartAxis = 'x'): void {
    if (this.isZoomed(axis)) this.resetZoom(change);
    else change();
  }
}
