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
   * Changes the whole time window or, with `y`, the plots' scales, out of a zoom if need be: a zoom hides new scales, and in
   * one the trend asks for no samples of another window. Changes take effect in their order.
   */
  unzoomToChange(change: () => void, axis: ChartAxis = 'x'): void {
    if (this.isZoomed(axis) || this.zooming) this.resetZoom(change);
    else change();
  }
}
